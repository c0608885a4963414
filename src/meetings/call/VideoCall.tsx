import { useEffect, useEffectEvent, useRef, useState } from "react";
import { UNREPEATABLE } from "../../shell/startup/unrepeatable";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { DialogLine } from "../../ui/dialogs/DialogLine";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { WordButton } from "../../ui/primitives/WordButton";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { LOCAL_SCREEN_ID } from "./callRecords";
import { enumerateCallDevices, toggleMicrophone } from "./media/callMedia";
import { CallScreen } from "./screen/CallScreen";
import { markOpenCall } from "./session/callMarker";
import { startCall } from "./session/callSession";
import { type CallSession, useCall, useIsOver } from "./session/callState";
import { giveUpCall, leaveCall } from "./session/endCall";
import { RemoteAudioSink } from "./tiles/RemoteAudioSink";
import styles from "./VideoCall.module.css";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** The page, or the one that frames it, wants its call to end; the detail is to be called once it has. */
    "zorv:leave-call": () => void;
  }
}

interface VideoCallProps {
  roomId: string;
  /** The room's join token. */
  token: string;
  /** By what name the others know the member. */
  userName: string;
  meetingTitle?: string;
  /** What "COPY INVITE" copies. */
  joinUrl?: string;
  minimized?: boolean;
  initialAudioOnly?: boolean;
  onMinimize?: () => void;
  onExpand?: () => void;
  /** The member has left, and reads what couldn't be saved before the view goes. */
  onUnsaved?: () => void;
  /** The member has left. */
  onLeave?: () => void;
  /** How many others there are. */
  onPeerCountChange?: (count: number) => void;
}

/** Everybody's sound, wherever their tiles are. */
function Sound({ call }: { call: CallSession }) {
  const participants = useCall(call, (state) => state.participants);
  const speaker = useCall(call, (state) => state.speaker);
  return [...participants].map(([id, { stream }]) =>
    id === LOCAL_SCREEN_ID ? null : <RemoteAudioSink key={id} stream={stream} speaker={speaker} />,
  );
}

/** The call in a dialog's own line, for its corner is out of reach then. */
function CallLine({ call, onLeave }: { call: CallSession; onLeave: () => void }) {
  const muted = useCall(call, (state) => state.muted);
  const isOver = useIsOver(call);
  const line = useFocusKept<HTMLDivElement>(isOver);
  return (
    <div ref={line} tabIndex={-1} className={styles.line}>
      <span>● {call.wish.title || "LIVE CALL"}</span>
      {!isOver && (
        <WordButton quiet aria-pressed={muted} onClick={() => toggleMicrophone(call)}>
          {muted ? "UNMUTE" : "MUTE"}
        </WordButton>
      )}
      <WordButton className={styles.end} onClick={onLeave}>
        END
      </WordButton>
    </div>
  );
}

function RunningCall({ call, ...props }: VideoCallProps & { call: CallSession }) {
  const { minimized = false, joinUrl, onMinimize, onExpand, onUnsaved, onLeave, onPeerCountChange } = props;
  const others = useCall(call, ({ participants }) => participants.size - (participants.has(LOCAL_SCREEN_ID) ? 1 : 0));
  const tellCount = useEffectEvent((count: number) => onPeerCountChange?.(count));
  useEffect(() => tellCount(others), [others]);

  useEffect(() => {
    const refresh = () => void enumerateCallDevices(call);
    navigator.mediaDevices?.addEventListener("devicechange", refresh);
    return () => navigator.mediaDevices?.removeEventListener("devicechange", refresh);
  }, [call]);

  // A second press must not cut short what is still being saved.
  const [leaveOnce] = useSingleAction();
  const waiting = useRef<(() => void)[]>([]);
  const leave = (then?: () => void) => {
    if (then) waiting.current.push(then);
    void leaveOnce(async () => {
      if (!(await leaveCall(call))) {
        onExpand?.();
        onUnsaved?.();
        return;
      }
      onLeave?.();
      for (const next of waiting.current) next();
    });
  };
  useHouseEvent("zorv:leave-call", leave);
  return (
    <div className={styles.call} {...UNREPEATABLE}>
      <Sound call={call} />
      <DialogLine>
        <CallLine call={call} onLeave={() => leave()} />
      </DialogLine>
      <CallScreen
        call={call}
        minimized={minimized}
        joinUrl={joinUrl}
        onMinimize={onMinimize}
        onExpand={onExpand}
        onLeave={() => leave()}
      />
    </div>
  );
}

/** A video call. It runs as long as this view stays, whatever its size. */
export function VideoCall(props: VideoCallProps) {
  const { roomId, token } = props;
  const [call, setCall] = useState<CallSession>();
  const begin = useEffectEvent(() =>
    startCall({
      roomId,
      token,
      userName: props.userName,
      title: props.meetingTitle,
      initialAudioOnly: props.initialAudioOnly,
    }),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: another room is another call
  useEffect(() => {
    const own = begin();
    const unmark = markOpenCall();
    setCall(own);
    return () => {
      unmark();
      giveUpCall(own);
    };
  }, [roomId, token]);
  return call ? <RunningCall {...props} call={call} /> : null;
}
