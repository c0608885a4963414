/*
 * Shows step-by-step dialogs for installing the portal by hand. InstallGuides picks one by the
 * kind of guide; each of these supplies its own title, steps and buttons to Guide, which gives
 * them a common frame. The two phone guides also ask resolveMobileStoreLinks for store addresses
 * and put links above the steps when there are some. The only state is the short-lived notice that
 * a link was copied; opening and closing belong to the caller, through `onClose`.
 */
import { type ReactNode, useEffect, useState } from "react";
import { resolveMobileStoreLinks } from "../../shell/services/mobileStoreLinks";
import { Dialog } from "../dialogs/Dialog";
import { copyText } from "../files/copyText";
import { HiddenText } from "../primitives/HiddenText";
import { PortalButton } from "../primitives/PortalButton";
import { SignGlyph, type SignName } from "../primitives/SignGlyph";
import { SpacedLabel } from "../primitives/SpacedLabel";
import styles from "./InstallGuides.module.css";
import type { InstallGuide } from "./useInstallPrompt";

interface GuideProps {
  onClose: () => void;
}

/** A sign as it stands on the browser's own button. */
function Key({ sign, name }: { sign: SignName; name: string }) {
  return (
    <kbd className={styles.key}>
      <SignGlyph sign={sign} size={10} />
      <HiddenText>{name}</HiddenText>
    </kbd>
  );
}

/**
 * The common frame: optional store links, numbered steps, then the buttons passed as children.
 * `stores` is tested for truth, so a caller without links must pass null or leave it out; an empty
 * fragment would count as links and bring up the dividing line with nothing above it.
 */
function Guide({
  title,
  sheet = false,
  stores,
  steps,
  onClose,
  children,
}: GuideProps & { title: string; sheet?: boolean; stores?: ReactNode; steps: ReactNode[]; children: ReactNode }) {
  return (
    <Dialog label={title} placement={sheet ? "sheet" : "centre"} width={440} onClose={onClose}>
      <div className={styles.guide}>
        {stores ? (
          <>
            {stores}
            <div className={styles.or}>
              <SpacedLabel>OR ADD WEB TERMINAL TO HOME SCREEN</SpacedLabel>
            </div>
          </>
        ) : null}
        <ol className={styles.steps}>
          {steps.map((step, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the steps never change their places
            <li key={at}>
              <span>{step}</span>
            </li>
          ))}
        </ol>
        <div className={styles.buttons}>{children}</div>
      </div>
    </Dialog>
  );
}

function StoreLink({
  href,
  line,
  download = false,
  children,
}: {
  href: string;
  line: string;
  download?: boolean;
  children: string;
}) {
  // Opens in a new tab, so the portal stays where it is, and `noopener` gives that tab no hold on
  // this window. A false `download` becomes undefined, which leaves the attribute out and makes
  // this a plain link.
  return (
    <a className={styles.store} href={href} target="_blank" rel="noopener noreferrer" download={download || undefined}>
      <strong>
        <SignGlyph sign="house" /> {children}
      </strong>
      <small>{line}</small>
    </a>
  );
}

/**
 * Has two forms, because the steps differ by browser: in Safari the member can add the portal at
 * once, while elsewhere the link must first be carried over to Safari. The store link, if there is
 * one, stands above either.
 */
function IosGuide({ safari, onClose }: GuideProps & { safari: boolean }) {
  const { iosAppStoreUrl } = resolveMobileStoreLinks();
  const [copied, setCopied] = useState(false);
  // Takes the notice back after three seconds, and the cleanup stops the timer if the dialog
  // closes sooner. A second press while the notice stands changes no state and so doesn't prolong
  // it: copied at 0 s and again at 2 s, it still goes at 3 s.
  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(false), 3000);
    return () => clearTimeout(timer);
  }, [copied]);
  const copyLink = () => {
    // Copies the full current address, query included, so Safari opens the same place. The notice
    // waits for the copy to succeed; a rejected one is swallowed by the empty handler and leaves
    // the button's words as they were.
    copyText(window.location.href).then(
      () => setCopied(true),
      () => {},
    );
  };

  // Null without an address, which also makes Guide drop its dividing line.
  const stores = iosAppStoreUrl ? (
    <StoreLink href={iosAppStoreUrl} line="Official iOS App · FaceID Vault & Live Call Continuity">
      DOWNLOAD ON THE APP STORE
    </StoreLink>
  ) : null;
  // Made once here because both forms below show the same two signs within their steps.
  const share = <Key sign="arrowUp" name="Share" />;
  const add = <Key sign="plusBox" name="Add" />;
  // The copy button isn't needed in this form, so its single button just closes the dialog.
  if (safari) {
    return (
      <Guide
        sheet
        title="INSTALL PRIVATE TERMINAL"
        stores={stores}
        onClose={onClose}
        steps={[
          <>
            Tap the Safari <b>Share</b> button {share} in the bottom navigation bar.
          </>,
          <>
            Scroll down, tap <b>‘Add to Home Screen’</b> {add} and confirm <b>‘Add’</b>.
          </>,
          <>
            Launch <b>Zorv Qent</b> directly from your Home Screen with a completely fullscreen, address-bar-free
            display.
          </>,
        ]}
      >
        <PortalButton primary full onClick={onClose}>
          GOT IT
        </PortalButton>
      </Guide>
    );
  }
  // The main button copies and leaves the dialog open, so that the remaining steps can still be
  // read; closing is left to the second button.
  return (
    <Guide
      sheet
      title="OPEN IN SAFARI TO INSTALL"
      stores={stores}
      onClose={onClose}
      steps={[
        <>
          Apple iOS requires <b>Safari</b> to add Web applications to your Home Screen. You are browsing in another app.
        </>,
        <>
          Tap your browser menu or share sheet and select <b>‘Open in Safari’</b>, or copy the portal link below.
        </>,
        <>
          In Safari, tap the Share button {share} and select <b>‘Add to Home Screen’</b> {add}.
        </>,
      ]}
    >
      <PortalButton primary full onClick={copyLink}>
        {copied ? (
          <span>
            <SignGlyph sign="check" /> LINK COPIED — PASTE IN SAFARI
          </span>
        ) : (
          "COPY PORTAL LINK FOR SAFARI"
        )}
      </PortalButton>
      <PortalButton full onClick={onClose}>
        DONE
      </PortalButton>
    </Guide>
  );
}

function AndroidGuide({ onClose }: GuideProps) {
  const { androidPlayStoreUrl, androidDirectApkUrl } = resolveMobileStoreLinks();
  // The outer test looks redundant beside the inner ones but isn't: a fragment holding two nulls
  // is still truthy, and Guide would then show its dividing line without links. With only one of
  // the addresses set, the fragment holds just that link.
  const stores =
    androidPlayStoreUrl || androidDirectApkUrl ? (
      <>
        {androidPlayStoreUrl ? (
          <StoreLink href={androidPlayStoreUrl} line="Official Android App · Biometrics & Live Continuity">
            GET IT ON GOOGLE PLAY
          </StoreLink>
        ) : null}
        {androidDirectApkUrl ? (
          <StoreLink download href={androidDirectApkUrl} line="Direct Signed Package · Standalone Installation">
            DOWNLOAD VERIFIED ANDROID APK
          </StoreLink>
        ) : null}
      </>
    ) : null;
  // The steps don't depend on the links above them: they describe the browser's own menu, which
  // serves when no install offer could be used.
  return (
    <Guide
      sheet
      title="INSTALL ANDROID TERMINAL"
      stores={stores}
      onClose={onClose}
      steps={[
        <>
          In <b>Google Chrome</b> or Edge, tap the <b>browser menu</b> <Key sign="dotsUp" name="Menu" /> in the
          top-right corner.
        </>,
        <>
          Select <b>‘Install app’</b> or <b>‘Add to Home screen’</b>.
        </>,
        "Zorv Qent will install directly to your device as a standalone fullscreen application.",
      ]}
    >
      <PortalButton primary full onClick={onClose}>
        UNDERSTOOD
      </PortalButton>
    </Guide>
  );
}

/**
 * Passes neither `stores` nor `sheet`, so the dialog stands in the centre and begins directly with
 * the steps.
 */
function DesktopGuide({ onClose }: GuideProps) {
  return (
    <Guide
      title="INSTALL DESKTOP TERMINAL"
      onClose={onClose}
      steps={[
        <>
          In <b>Microsoft Edge</b> or <b>Google Chrome</b>, click the <b>Install Icon</b>{" "}
          <Key sign="plusBox" name="Install" /> or <Key sign="arrowDown" name="Install" /> on the right side of the URL
          address bar.
        </>,
        <>
          Alternatively, open the browser menu <Key sign="dots" name="Menu" /> and select{" "}
          <b>‘Apps &gt; Install Zorv Qent’</b>.
        </>,
        <>
          Zorv Qent will install directly to your <b>Windows Taskbar</b> and Start Menu as an isolated, standalone
          terminal window with <b>zero SmartScreen warnings</b>.
        </>,
      ]}
    >
      <PortalButton primary full onClick={onClose}>
        UNDERSTOOD
      </PortalButton>
    </Guide>
  );
}

/** How to install the portal by hand where the browser makes no offer of its own. */
export function InstallGuides({ guide, safari, onClose }: GuideProps & { guide: InstallGuide; safari: boolean }) {
  // `safari` matters to the iOS guide alone. The last return takes whatever is neither "ios" nor
  // "android", so a new member of InstallGuide would show the desktop steps until it gets a branch
  // of its own.
  if (guide === "ios") return <IosGuide safari={safari} onClose={onClose} />;
  if (guide === "android") return <AndroidGuide onClose={onClose} />;
  return <DesktopGuide onClose={onClose} />;
}
