import { ConfirmBox } from "../../../ui/ConfirmBox";
import { type CallSession, useCall } from "../session/callState";
import { startCallRecording } from "./callRecording";

/** Asks before a recording begins, for everybody learns of it. */
export function RecordingNotice({ call }: { call: CallSession }) {
  const isAsking = useCall(call, (state) => state.recording === "asking");
  if (!isAsking) return null;
  return (
    <ConfirmBox
      confirmLabel="NOTIFY & START RECORDING"
      cancelLabel="CANCEL"
      onConfirm={() => startCallRecording(call)}
      onCancel={() => call.change({ recording: "off" })}
    >
      UAE Privacy Notice: Starting a recording notifies every participant with a live ● REC banner and logs audit
      consent.
    </ConfirmBox>
  );
}
