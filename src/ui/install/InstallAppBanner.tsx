/*
 * Renders a bar that offers installation and, when a press calls for it, a dialog with
 * instructions. useInstallPrompt decides whether the bar shows, which layout it takes and what its
 * buttons do; this component turns the answers into words and markup. The bar's measured place
 * comes back through useBannerReserve as a number of pixels, from which an inline style sheet ends
 * the workspace above it. The dialog belongs to the same output as the bar, so it is gone too
 * whenever `shown` is false.
 */
import { type CSSProperties, useRef } from "react";
import { LazyPart } from "../lazy/LazyPart";
import { lazyView } from "../lazy/lazyView";
import { PortalButton } from "../primitives/PortalButton";
import { SignGlyph } from "../primitives/SignGlyph";
import { classNames } from "../styles/classNames";
import { bannerRules, useBannerReserve } from "./bannerReserve";
import styles from "./InstallAppBanner.module.css";
import { useInstallPrompt } from "./useInstallPrompt";

/**
 * The guides' code is fetched when a guide first renders, not together with the bar.
 */
const InstallGuides = lazyView(async () => (await import("./InstallGuides")).InstallGuides);

interface InstallAppBannerProps {
  /** The title on a wide window. */
  portalName?: string;
  /** Replaces the install button's words. */
  label?: string;
  /** Replaces the second line on a wide window. */
  subtext?: string;
  className?: string;
  style?: CSSProperties;
  forceDesktop?: boolean;
}

/** Offers the portal as an app to a member who uses it in a browser tab. */
export function InstallAppBanner({
  portalName = "ZORV QENT",
  label = "",
  subtext = "",
  className,
  style,
  forceDesktop = false,
}: InstallAppBannerProps) {
  const bar = useRef<HTMLElement>(null);
  const { shown, phoneLayout, windows, safari, guide, closeGuide, install, dismiss } = useInstallPrompt(forceDesktop);
  // Must stay above the early return, since hooks have to run in the same order at each render.
  // The ref is empty while nothing shows; the change of `shown` makes the hook measure once the
  // bar is mounted.
  const reserve = useBannerReserve(bar, shown, phoneLayout ? "phone" : "desktop");
  if (!shown) return null;

  // Counts only outside the phone layout, and a `label` from the caller goes before it.
  const desktopLabel = windows ? "INSTALL FOR WINDOWS" : "INSTALL TO DESKTOP";
  return (
    <>
      <style>{bannerRules(reserve)}</style>
      <aside
        ref={bar}
        aria-label="Install the app"
        className={classNames("zq-install-banner", styles.bar, phoneLayout && styles.phone, className)}
        style={style}
      >
        <img
          src="/brand/zq-monogram-512.png"
          srcSet="/brand/zq-monogram-512.png 1x, /brand/zq-monogram-1024.png 2x"
          width={20}
          height={20}
          alt=""
        />
        <div className={styles.words}>
          <div className={styles.title}>{phoneLayout ? "ZORV QENT" : portalName}</div>
          {phoneLayout ? null : <div className={styles.sub}>{subtext || "Open it from your dock or taskbar"}</div>}
        </div>
        <PortalButton small aria-label={label || (phoneLayout ? "INSTALL TO PHONE" : desktopLabel)} onClick={install}>
          <SignGlyph sign="house" /> {label || (phoneLayout ? "INSTALL" : desktopLabel)}
        </PortalButton>
        <button type="button" className={styles.dismiss} aria-label="Dismiss install banner" onClick={dismiss}>
          <SignGlyph sign="close" />
        </button>
      </aside>
      {guide ? (
        <LazyPart dialog={{ label: "Install the app", onClose: closeGuide }}>
          <InstallGuides guide={guide} safari={safari} onClose={closeGuide} />
        </LazyPart>
      ) : null}
    </>
  );
}

/**
 * The same component under a second name: it doesn't force the phone layout, which still follows
 * from the device and `forceDesktop`.
 */
export { InstallAppBanner as InstallPhoneBanner };
