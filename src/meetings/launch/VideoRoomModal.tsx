import { useEffect, useEffectEvent } from "react";
import { openCall, showFramedRoom } from "./openCall";

interface VideoRoomModalProps {
  isOpen: boolean;
  roomName: string;
  /** The room's join token, where the caller has it. */
  token?: string;
  userName?: string;
  title?: string;
  /** The call has ended. */
  onClose: () => void;
}

/** Shows a scheduled call as the page's one call while it is open; where another call runs, that one comes forward. */
export function VideoRoomModal({
  isOpen,
  roomName,
  token = "",
  userName = "",
  title = "",
  onClose,
}: VideoRoomModalProps) {
  const close = useEffectEvent(onClose);
  const show = useEffectEvent(() => showFramedRoom({ roomName, token, userName, title }));
  useEffect(() => {
    if (!isOpen || !roomName) return;
    if (!show()) return close();
    // The call goes on when this view has gone.
    return openCall.subscribe(() => {
      if (openCall.get()?.room?.roomName !== roomName) close();
    });
  }, [isOpen, roomName]);
  return null;
}
