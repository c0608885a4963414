import { createRoot } from "react-dom/client";
import "../../src/ui/styles/look.css";
import { GateApp } from "../../src/gate/GateApp";
import { readGateAddress } from "../../src/gate/gateAddress";
import { stripAuthParamsFromCurrentUrl } from "../../src/session/identity/signInAddress";
import { copyWithoutLook } from "../../src/shell/copiedWords";
import { countDoublePressOnce } from "../../src/shell/doublePress";
import { pressOnceWhileHeld } from "../../src/shell/heldKeys";
import { installDesktopExternalLinkBridge } from "../../src/shell/links/desktopLinkBridge";
import { registerPwaServiceWorker } from "../../src/shell/services/pageServices";
import { refuseStrayDrops } from "../../src/shell/strayDrops";
import { keepTextsWithinReach } from "../../src/shell/translatedTexts";

/** Starts the gate. A confirmation link counts once, so its token leaves the address before anything is shown. */
function startGate(): void {
  installDesktopExternalLinkBridge();
  refuseStrayDrops();
  pressOnceWhileHeld();
  countDoublePressOnce();
  keepTextsWithinReach();
  copyWithoutLook();
  const address = readGateAddress();
  stripAuthParamsFromCurrentUrl(window, ["confirm_request"]);
  registerPwaServiceWorker();

  const root = document.getElementById("root");
  if (root) createRoot(root).render(<GateApp address={address} />);
}

startGate();
