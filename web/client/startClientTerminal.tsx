import { createRoot } from "react-dom/client";
import "../../src/ui/styles/look.css";
import "../../src/listings/atStart";
import "../../src/messaging/atStart";
import { CallPlace } from "../../src/meetings/launch/CallPlace";
import { PortalSessionGate } from "../../src/session/access/PortalSessionGate";
import { installSeatSwitchGuard } from "../../src/session/seatSwitchGuard";
import { adoptTokenFromUrlFragment } from "../../src/session/tokenHandover";
import { tabStorage } from "../../src/shell/browserStorage";
import { copyWithoutLook } from "../../src/shell/copiedWords";
import { isFramedPage } from "../../src/shell/displayMode";
import { countDoublePressOnce } from "../../src/shell/doublePress";
import { pressOnceWhileHeld } from "../../src/shell/heldKeys";
import { installDesktopExternalLinkBridge } from "../../src/shell/links/desktopLinkBridge";
import { registerPwaServiceWorker } from "../../src/shell/services/pageServices";
import { BUILD_VERSION } from "../../src/shell/startup/buildVersion";
import { CHUNK_RELOADED_KEY, installChunkReloadGuard } from "../../src/shell/startup/chunkReloadGuard";
import { reloadPage } from "../../src/shell/startup/reloadPage";
import { refuseStrayDrops } from "../../src/shell/strayDrops";
import { keepTextsWithinReach } from "../../src/shell/translatedTexts";
import "../../src/ui/files/openFile";
import { InstallAppBanner } from "../../src/ui/install/InstallAppBanner";
import { lazyView } from "../../src/ui/lazy/lazyView";
import { ModuleErrorBoundary } from "../../src/ui/lazy/ModuleErrorBoundary";
import { askAhead, isMeetingPage } from "./askAhead";

const TerminalApp = lazyView(async () => (await import("../../src/portal/TerminalApp")).TerminalApp);
const MeetPage = lazyView(async () => (await import("../../src/meetings/launch/MeetPage")).MeetPage);

const CLIENT_VERSION_KEY = "zq_client_version";

/** Reloads a tab that last ran another build, once for each new build. Answers whether it does. */
function reloadTabOfOtherBuild(): boolean {
  const last = tabStorage.read(CLIENT_VERSION_KEY);
  if (last === BUILD_VERSION) return false;
  const marked = tabStorage.write(CLIENT_VERSION_KEY, BUILD_VERSION);
  if (!last || !marked) return false;
  tabStorage.remove(CHUNK_RELOADED_KEY);
  reloadPage();
  return true;
}

/** Starts the Client Terminal. The order matters: the handed-over session must be stored before anything reads it. */
export function startClientTerminal(): void {
  // A session that a link or another portal hands over comes once: the page that stays must be the one to take it.
  if (reloadTabOfOtherBuild()) return;
  adoptTokenFromUrlFragment();
  installChunkReloadGuard();
  registerPwaServiceWorker();
  installDesktopExternalLinkBridge();
  installSeatSwitchGuard();
  refuseStrayDrops();
  pressOnceWhileHeld();
  countDoublePressOnce();
  keepTextsWithinReach();
  copyWithoutLook();
  // For a session that was handed over just now.
  askAhead();

  const root = document.getElementById("root");
  if (!root) return;
  const isMeeting = isMeetingPage();
  const page = <ModuleErrorBoundary>{isMeeting ? <MeetPage /> : <TerminalApp />}</ModuleErrorBoundary>;
  createRoot(root).render(
    <>
      {isMeeting ? page : <PortalSessionGate>{page}</PortalSessionGate>}
      <CallPlace />
      {/* A room that the terminal itself frames is no page to install. */}
      {isMeeting && isFramedPage() ? null : <InstallAppBanner portalName="ZORV QENT · CLIENT TERMINAL" />}
    </>,
  );
}

startClientTerminal();
