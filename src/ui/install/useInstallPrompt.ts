/*
 * Decides whether the portal offers its installation and carries it out. The browser's offer
 * arrives as an event, is kept outside React as well as in state, and is used up by a press on the
 * button; where there is no offer, or it fails, a guide opens instead. The bar is hidden by either
 * of two facts: the app is installed, or the member dismissed it. Other code can take part through
 * two house events, one announcing a kept offer and one standing for a press.
 */
import { useEffect, useState } from "react";
import { tabStorage } from "../../shell/browserStorage";
import { checkIsIOS, checkIsIOSSafari, checkIsMobile, checkIsWindows } from "../../shell/deviceTests";
import { checkIsStandalone } from "../../shell/displayMode";
import { type InstallPrompt, keepInstallPrompt, keptInstallPrompt } from "../../shell/installPrompt";
import { registerPwaServiceWorker } from "../../shell/services/pageServices";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { useSingleAction } from "../timing/useSingleAction";

const INSTALL_DISMISSED_KEY = "zq_install_dismissed";

export type InstallGuide = "ios" | "android" | "desktop";

function wasDismissed(): boolean {
  // `?install=1` in the address overrides an earlier dismissal. It is read only for the first
  // state, so dismissing still works on such a page.
  if (new URLSearchParams(window.location.search).get("install") === "1") return false;
  return tabStorage.read(INSTALL_DISMISSED_KEY) === "1";
}

/** Whether to offer the installation, and what its button does on this device. */
export function useInstallPrompt(forceDesktop: boolean) {
  const [installed, setInstalled] = useState(checkIsStandalone);
  const [mobile, setMobile] = useState(checkIsMobile);
  const [dismissed, setDismissed] = useState(wasDismissed);
  // Passed as a function, so it runs at mount and picks up an offer that came before this hook was
  // listening.
  const [prompt, setPrompt] = useState<InstallPrompt | null>(keptInstallPrompt);
  const [guide, setGuide] = useState<InstallGuide | null>(null);
  // An offer can be shown only once; a second press would look like a failure of it.
  const [runOnce] = useSingleAction();

  useEffect(() => {
    registerPwaServiceWorker();
    const onResize = () => {
      setMobile(checkIsMobile());
      setInstalled(checkIsStandalone());
    };
    const onOffer = (event: InstallPrompt) => {
      // Holds back the browser's own install notice, so the offer waits for a press here.
      event.preventDefault();
      keepInstallPrompt(event);
      setPrompt(event);
    };
    const onInstalled = () => {
      keepInstallPrompt(null);
      setPrompt(null);
      setInstalled(true);
    };
    window.addEventListener("resize", onResize);
    window.addEventListener("beforeinstallprompt", onOffer);
    window.addEventListener("appinstalled", onInstalled);
    return () => {
      window.removeEventListener("resize", onResize);
      window.removeEventListener("beforeinstallprompt", onOffer);
      window.removeEventListener("appinstalled", onInstalled);
    };
  }, []);

  const install = async () => {
    // State follows only resizes, so the device is asked again at the press. `forceDesktop` rules
    // out both phone paths, even on a phone.
    const phone = !forceDesktop && (mobile || checkIsMobile());
    // Comes before the look for an offer: iOS gets its guide in any case.
    if (phone && checkIsIOS()) {
      setGuide("ios");
      return;
    }
    const otherwise = phone ? "android" : "desktop";
    const offer = prompt ?? keptInstallPrompt();
    if (!offer) {
      setGuide(otherwise);
      return;
    }
    try {
      await offer.prompt();
      const { outcome } = await offer.userChoice;
      // A declined offer leaves the bar standing and opens no guide.
      if (outcome !== "accepted") return;
      keepInstallPrompt(null);
      setPrompt(null);
      setInstalled(true);
    } catch (failure) {
      console.warn(phone ? "[ZazaDude] install prompt error:" : "[ZazaDude] desktop install error:", failure);
      // A failed offer still gives the press an answer: the guide for the same device.
      setGuide(otherwise);
    }
  };

  // Falls back to the offer already in state if the keeper has none.
  useHouseEvent("zq-install-prompt-ready", () => setPrompt((kept) => keptInstallPrompt() ?? kept));
  useHouseEvent("zq-trigger-install-click", () => {
    // Needed even though the press comes from elsewhere: the guide is rendered with the bar, and
    // would stay unseen while that is dismissed. The stored mark remains, so a later mount can
    // hide the bar again.
    setDismissed(false);
    void runOnce(install);
  });

  const dismiss = () => {
    setDismissed(true);
    tabStorage.write(INSTALL_DISMISSED_KEY, "1");
  };

  return {
    shown: !installed && !dismissed,
    phoneLayout: mobile && !forceDesktop,
    windows: checkIsWindows(),
    safari: checkIsIOSSafari(),
    guide,
    closeGuide: () => setGuide(null),
    install: () => void runOnce(install),
    dismiss,
  };
}
