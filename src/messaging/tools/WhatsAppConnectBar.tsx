/*
 * Offers to link a WhatsApp number, walks the member through it and shows the linked number with a
 * way to disconnect. The House's status decides which strip is drawn; a connect link held in state
 * adds the panel with the code. While that panel is open the status is asked for repeatedly, and a
 * verified status clears the link and so closes the panel.
 */
import { useState } from "react";
import { useAction } from "../../session/actions/useAction";
import { useLoaded } from "../../session/loading/useLoaded";
import { safeExternalUrl } from "../../shell/links/externalAddress";
import { useIntoView } from "../../ui/focus/useIntoView";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { ExternalLink } from "../../ui/primitives/ExternalLink";
import { WordButton } from "../../ui/primitives/WordButton";
import { asWritten } from "../../ui/styles/asWritten";
import { classNames } from "../../ui/styles/classNames";
import { useEvery } from "../../ui/timing/useEvery";
import styles from "./strips.module.css";
import {
  askWhatsAppConnectLink,
  disconnectWhatsApp,
  readWhatsAppStatus,
  type WhatsAppConnectLink,
} from "./toolRequests";

/**
 * Five seconds between two looks at the status.
 */
const CHECK_MS = 5000;
/**
 * Only a picture that starts like this is drawn; a PNG data address, for one, is left out and the
 * code and buttons remain.
 */
const QR_START = "data:image/svg+xml;base64,";

interface VerifyPanelProps {
  link: WhatsAppConnectLink;
  /** Looks whether the number is linked by now. */
  check: () => Promise<unknown>;
  /**
   * The pressed check, whose failure is told to the member, unlike `check`, which the timer calls
   * directly.
   */
  onCheck: () => void;
  onClose: () => void;
}

function VerifyPanel({ link, check, onCheck, onClose }: VerifyPanelProps) {
  // The repeated look belongs to this panel and not to the bar, so that it goes with a link that
  // is still waiting.
  useEvery(CHECK_MS, check);
  const { qr_svg_data_uri: picture, short_code, address } = link;
  const panel = useIntoView<HTMLDivElement>(true);
  return (
    <div ref={panel} className={styles.verify} data-testid="whatsapp-verify-panel">
      {picture.startsWith(QR_START) ? (
        <img src={picture} width={148} height={148} alt="Scan QR code to connect WhatsApp" />
      ) : null}
      <div className={styles.steps}>
        <p>
          Verification Code: <strong {...asWritten()}>{short_code}</strong>
        </p>
        <p className={styles.note}>
          Scan with your phone camera or tap Open in WhatsApp, then send the pre-filled message.
        </p>
        <div className={styles.ways}>
          {safeExternalUrl(address) ? <ExternalLink href={address}>Open in WhatsApp</ExternalLink> : null}
          <WordButton onClick={onCheck}>Check Status</WordButton>
          <WordButton quiet onClick={onClose}>
            Close
          </WordButton>
        </div>
      </div>
    </div>
  );
}

function WhatsAppLink() {
  // Set from the moment a connect link arrives until the number is verified, the panel is closed
  // or the number is disconnected.
  const [link, setLink] = useState<WhatsAppConnectLink>();
  // Serves the first load, reloads and both kinds of check. Each of them therefore drops the link
  // as soon as the number is verified.
  const look = async (signal?: AbortSignal) => {
    const now = await readWhatsAppStatus(signal);
    if (now.verified) setLink(undefined);
    return now;
  };
  // The key is fixed because the status is the member's own and depends on no conversation.
  const { answer: status, error, reload, setAnswer } = useLoaded("whatsapp", look);
  const { run, busy, told } = useAction();
  // Stores the status only after a successful look. If the look fails, the promise rejects before
  // `setAnswer`, and the last known status stays with the panel still open.
  const check = async () => setAnswer(await look());

  // Nobody knows how things stand; a number that is being linked is asked about again.
  if (!status?.enabled || !status.can_connect || (error && !link)) return null;

  const connect = () =>
    run(async () => {
      // A refused request never reaches `setLink`, so the strip keeps its connect button for
      // another try.
      setLink(await askWhatsAppConnectLink());
      return undefined;
    }, "Failed to generate connect link");
  const disconnect = () =>
    run(async () => {
      // Has to come first: when the House refuses, neither of the next steps runs and the number
      // is still shown as connected.
      await disconnectWhatsApp();
      // The panel is drawn for any link without a verified status, so one left here would reopen
      // it after the reload.
      setLink(undefined);
      // Reads the status again, which turns the strip back into the offer.
      await reload();
      return undefined;
    }, "Failed to disconnect");

  return (
    <>
      {status.verified ? (
        <div className={styles.strip} data-testid="whatsapp-connect-bar-verified">
          <span className={classNames(styles.caption, styles.connected)}>WHATSAPP CONNECTED</span>
          <span className={styles.note}>{status.linked || "Verified Link"}</span>
          <span className={classNames(styles.note, styles.about)}>
            · Documents sent on WhatsApp can be filed directly to your Vault.
          </span>
          <WordButton quiet disabled={busy} onClick={disconnect}>
            {busy ? "Disconnecting…" : "Disconnect"}
          </WordButton>
        </div>
      ) : (
        <div className={styles.strip} data-testid="whatsapp-connect-bar">
          <span className={styles.caption}>WHATSAPP</span>
          <span className={classNames(styles.note, styles.about)}>
            Prefer WhatsApp? Connect your WhatsApp to message the House and file documents directly to your Vault.
          </span>
          {link ? null : (
            <WordButton disabled={busy} onClick={connect}>
              {busy ? "Connecting…" : "Connect WhatsApp"}
            </WordButton>
          )}
        </div>
      )}
      {link && !status.verified ? (
        <VerifyPanel
          link={link}
          check={check}
          onCheck={() =>
            run(async () => {
              // Run as an action so that a failed look ends in the error strip.
              await check();
              return undefined;
            }, "The House could not say how the link stands.")
          }
          onClose={() => setLink(undefined)}
        />
      ) : null}
      {told.error ? (
        <div className={styles.error}>
          <ErrorStrip>{told.error}</ErrorStrip>
        </div>
      ) : null}
    </>
  );
}

/** Links the member's WhatsApp to their conversation with the House, where it offers that. */
export function WhatsAppConnectBar({ isHouseRoom }: { isHouseRoom: boolean }) {
  // The choice is made out here so that no status is asked for in other rooms. Leaving the House's
  // room also drops the inner state, and coming back loads afresh.
  return isHouseRoom ? <WhatsAppLink /> : null;
}
