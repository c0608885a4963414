import { PortalButton } from "../../../ui/primitives/PortalButton";
import { WordButton } from "../../../ui/primitives/WordButton";
import styles from "../screen/CallPanel.module.css";
import { type CallSession, useCall } from "../session/callState";
import { startCallRecording } from "./callRecording";

/** Asks before a recording begins, for everybody learns of it. */
export function RecordingNotice({ call }: { call: CallSession }) {
  const isAsking = useCall(call, (state) => state.recording === "asking");
  if (!isAsking) return null;
  return (
    <section aria-label="Recording" className={styles.banner}>
      <p>
        UAE Privacy Notice: Starting a recording notifies every participant with a live ● REC banner and logs audit
        consent.
      </p>
      <div className={styles.row}>
        <PortalButton small autoFocus onClick={() => startCallRecording(call)}>
          NOTIFY & START RECORDING
        </PortalButton>
        <WordButton quiet onClick={() => call.change({ recording: "off" })}>
          CANCEL
        </WordButton>
      </div>
    </section>
  );
}
