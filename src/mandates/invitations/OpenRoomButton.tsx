import { PortalButton } from "../../ui/primitives/PortalButton";
import { openDealRoom } from "../../workspace/openRequests";
import { terminalHasView } from "../../workspace/panels/pageViews";

interface OpenRoomButtonProps {
  roomId?: string;
  /** It is what its view leads to. */
  isNext?: boolean;
  /** Closes the view that it stands in. */
  onLeave?: () => void;
}

/** Leads to the transaction room that an invitation has become. */
export function OpenRoomButton({ roomId, isNext, onLeave }: OpenRoomButtonProps) {
  if (!roomId || !terminalHasView("deals")) return null;
  return (
    <PortalButton
      small
      primary={isNext}
      onClick={() => {
        onLeave?.();
        openDealRoom(roomId);
      }}
    >
      Open Deal Room →
    </PortalButton>
  );
}
