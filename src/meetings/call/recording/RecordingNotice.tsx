/*
 * Asks the member to confirm before their recording starts, driven by the call's recording state.
 * It shows while that state is "asking": confirming hands over to startCallRecording, and
 * cancelling sets it back to "off", which closes the box.
 */
import { QuestionBox } from "../../../ui/dialogs/ConfirmBox";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { type CallSession, useCall, useIsOver } from "../session/callState";
import { startCallRecording } from "./callRecording";

/** Asks before a recording begins, for everybody learns of it. */
export function RecordingNotice({ call }: { call: CallSession }) {
  const isAsking = useCall(call, (state) => state.recording === "asking");
  const isOver = useIsOver(call);
  // A call that is over takes the question away, even if the state still says "asking".
  if (!isAsking || isOver) return null;
  const cancel = () => call.change({ recording: "off" });
  return (
    <QuestionBox
      onCancel={cancel}
      choices={(first) => (
        <>
          <PortalButton small onClick={() => startCallRecording(call)}>
            NOTIFY & START RECORDING
          </PortalButton>
          <PortalButton ref={first} small onClick={cancel}>
            CANCEL
          </PortalButton>
        </>
      )}
    >
      UAE Privacy Notice: Starting a recording notifies every participant with a live ● REC banner and logs audit
      consent.
    </QuestionBox>
  );
}
