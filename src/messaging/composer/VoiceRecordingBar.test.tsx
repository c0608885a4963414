/*
 * Renders the recording bar in a browser inside a box 290 pixels wide and measures where its last
 * button ends. Layout has to be real here, as only the styles can make the hint give way.
 */
import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { liveValue } from "../../shell/liveValue";
import type { Recording, VoiceRecorder } from "../sending/voiceNotes";
import { VoiceRecordingBar } from "./VoiceRecordingBar";
import { voiceGestures } from "./voiceGestures";

test("on a narrow phone the hint gives way, and “Send” stays in sight", async () => {
  const levels = Array<number>(16).fill(0.5);
  const nothing = () => {};
  // The recording is neither locked nor held, so the hint and the live mark are both rendered and
  // compete for the width.
  const recorder: VoiceRecorder = {
    recording: liveValue<Recording | undefined>({ seconds: 2, levels, isLocked: false, isHeld: false, slide: 0 }),
    toggleVoiceRecording: nothing,
    cancelVoiceRecording: nothing,
    leaveVoiceRecording: nothing,
    hold: nothing,
  };
  const screen = await render(
    <div data-testid="composer" style={{ display: "grid", width: 290 }}>
      <VoiceRecordingBar recorder={recorder} gestures={voiceGestures(recorder).bar} />
    </div>,
  );
  const rightOf = (id: string) => screen.getByTestId(id).element().getBoundingClientRect().right;
  // A right edge beyond the box would mean that “Send” is pushed out.
  expect(rightOf("voice-record-send")).toBeLessThanOrEqual(rightOf("composer"));
});
