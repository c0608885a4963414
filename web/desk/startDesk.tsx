import { createRoot } from "react-dom/client";
import "../../src/ui/styles/look.css";
import "../../src/listings/atStart";
import "../../src/messaging/atStart";
import { CallPlace } from "../../src/meetings/launch/CallPlace";
import { MeetPage } from "../../src/meetings/launch/MeetPage";
import { HouseDesk } from "../../src/portal/houseDesk/HouseDesk";
import { PortalSessionGate } from "../../src/session/access/PortalSessionGate";
import { HOUSE_ROLES } from "../../src/session/houseRoles";
import { adoptTokenFromUrlFragment } from "../../src/session/tokenHandover";
import { copyWithoutLook } from "../../src/shell/copiedWords";
import { countDoublePressOnce } from "../../src/shell/doublePress";
import { pressOnceWhileHeld } from "../../src/shell/heldKeys";
import { refuseStrayDrops } from "../../src/shell/strayDrops";
import { keepTextsWithinReach } from "../../src/shell/translatedTexts";
import { installViewportCalibration } from "../../src/shell/viewport/viewportCalibration";
import { ModuleErrorBoundary } from "../../src/ui/lazy/ModuleErrorBoundary";

// The House's own people work here. The page is served on a developer's machine only.
adoptTokenFromUrlFragment();
refuseStrayDrops();
pressOnceWhileHeld();
countDoublePressOnce();
keepTextsWithinReach();
copyWithoutLook();
installViewportCalibration();
const root = document.getElementById("root");
if (root) {
  const isMeeting = window.location.pathname.startsWith("/meet/");
  createRoot(root).render(
    <>
      {isMeeting ? (
        <ModuleErrorBoundary>
          <MeetPage />
        </ModuleErrorBoundary>
      ) : (
        <PortalSessionGate portal="desk" admits={HOUSE_ROLES}>
          <ModuleErrorBoundary>
            <HouseDesk />
          </ModuleErrorBoundary>
        </PortalSessionGate>
      )}
      <CallPlace />
    </>,
  );
}
