import type { TouchEvent } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { liveValue } from "../../shell/liveValue";
import type { Recording, VoiceRecorder } from "../sending/voiceNotes";
import { voiceGestures } from "./voiceGestures";

let now = 0;
beforeEach(() => {
  now = 10_000;
  vi.spyOn(performance, "now").mockImplementation(() => now);
});

/** A recorder whose microphone is there at once, and what became of its note. */
function standInRecorder() {
  const recording = liveValue<Recording | undefined>(undefined);
  const ended: string[] = [];
  const end = (how: string) => {
    // An ending is noted only while something is recorded, so a second one in the same press adds
    // nothing.
    if (recording.get()) ended.push(how);
    recording.set(undefined);
  };
  const recorder: VoiceRecorder = {
    recording,
    toggleVoiceRecording: () => {
      if (recording.get()) end("sent");
      else recording.set({ seconds: 0, levels: [], isLocked: false, isHeld: false, slide: 0 });
    },
    cancelVoiceRecording: () => end("cancelled"),
    leaveVoiceRecording: () => end("left"),
    hold: (held) => {
      const before = recording.get();
      // Releasing calls hold({ slide: 0 }) even after a cancel; without this check the ended
      // recording would come back as a fragment.
      if (before) recording.set({ ...before, ...held });
    },
  };
  return { recorder, ended };
}

const at = (x: number, y = 0) => ({ touches: [{ clientX: x, clientY: y }] }) as unknown as TouchEvent;

test.each([
  ["a tap goes on without the finger", 100, [], [], true],
  ["a hold sends as it ends", 300, [], ["sent"], false],
  ["a slide to the left cancels", 900, [at(-40), at(-80)], ["cancelled"], false],
  ["a slide up locks, and letting go leaves it running", 900, [at(0, -60)], [], true],
] as const)("%s", (_what, held, moves, ended, isRunning) => {
  const { recorder, ended: became } = standInRecorder();
  const { button } = voiceGestures(recorder);
  button.onTouchStart(at(0));
  now += held;
  for (const move of moves) button.onTouchMove(move);
  button.onTouchEnd();
  // The browser's click after the touch is the same press.
  now += 50;
  button.onClick();
  // A recording that outlives its press has been locked, so isLocked stands for running here; an
  // ended one gives undefined, hence false.
  expect([became, recorder.recording.get()?.isLocked ?? false]).toEqual([ended, isRunning]);

  now += 1000;
  if (!isRunning) return;
  button.onTouchStart(at(0));
  button.onTouchEnd();
  expect(became).toEqual(["sent"]);
});

test("a finger that is taken away leaves what was said to the member", () => {
  const { recorder, ended } = standInRecorder();
  const { button } = voiceGestures(recorder);
  button.onTouchStart(at(0));
  now += 900;
  button.onTouchCancel();
  expect(ended).toEqual(["left"]);
});
