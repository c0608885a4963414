/*
 * Draws a toggle that takes the member's own microphone out of the live transcription or puts it
 * back, without stopping it for the others. Its state is read from the call, and a click asks for
 * the opposite.
 */
import { WordButton } from "../../../ui/primitives/WordButton";
import { type CallSession, useCall } from "../session/callState";
import { optOutOfTranscription } from "./liveTranscription";

/** Keeps the member's own words out of the transcript, while there is one. */
export function OptOutButton({ call, className }: { call: CallSession; className?: string }) {
  const { running, optedOut } = useCall(call, (state) => state.transcription);
  // Hidden while nothing is transcribed; the choice itself stays in the call's state.
  if (!running) return null;
  return (
    <WordButton
      quiet
      className={className}
      aria-pressed={optedOut}
      title="Exclude only your microphone from live transcription"
      onClick={() => optOutOfTranscription(call, !optedOut)}
    >
      {optedOut ? "MIC OPTED OUT" : "OPT OUT MIC"}
    </WordButton>
  );
}
