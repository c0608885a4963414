/*
 * Warns a member that somebody else records, and turns their choice into a consent request and a
 * change of the call's state. Agreeing and hiding both go through one answer, which also puts the
 * banner away; leaving is handed to the caller.
 */
import { useFocusBack } from "../../../ui/focus/useFocusBack";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { WordButton } from "../../../ui/primitives/WordButton";
import { toggleCamera, toggleMicrophone } from "../media/callMedia";
import styles from "../screen/CallPanel.module.css";
import { type CallSession, useCall } from "../session/callState";
import { postMeetingConsent } from "./meetingConsent";

interface RecordingBannerProps {
  call: CallSession;
  onLeave: () => void;
}

/** Somebody records: the member agrees, goes out of sight and hearing, or leaves. */
export function RecordingBanner({ call, onLeave }: RecordingBannerProps) {
  const remote = useCall(call, (state) => state.remoteRecording);
  const isOwn = useCall(call, (state) => state.recording === "on");
  // A member who records isn't asked about their own recording, and an answered one stays hidden
  // through acked.
  const isShown = !isOwn && remote.active && !remote.acked;
  useFocusBack(isShown);
  if (!isShown) return null;
  // One answer covers both recording and AI consent. The state is read afresh so that acked is
  // added to the newest remoteRecording, not to the one last drawn.
  const answer = (consents: boolean) => {
    postMeetingConsent(call, consents, consents);
    call.change({ remoteRecording: { ...call.state.get().remoteRecording, acked: true } });
  };
  const hide = () => {
    // The two calls are toggles, so each runs only for what is still on: with muted true and
    // camOff false, only the camera is switched. Otherwise this button could open a closed
    // microphone.
    const { muted, camOff } = call.state.get();
    if (!muted) toggleMicrophone(call);
    if (!camOff) void toggleCamera(call);
    answer(false);
  };
  return (
    <section aria-label="Recording" role="alert" className={styles.banner}>
      <p>
        ● {remote.by || "The host"} started recording this consultation. Continuing shares active audio/video unless
        muted.
      </p>
      <div className={styles.row}>
        <PortalButton small onClick={() => answer(true)}>
          I CONSENT & CONTINUE
        </PortalButton>
        <WordButton onClick={hide}>MUTE & CAM OFF</WordButton>
        <WordButton quiet onClick={onLeave}>
          LEAVE CALL
        </WordButton>
      </div>
    </section>
  );
}
