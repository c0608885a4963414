/*
 * Runs the voice recorder against the browser's real microphone calls and checks what becomes of a
 * recording that something else interrupts. Each test starts a recording, waits for its first full
 * second, then breaks it off from outside and watches `onNote` and the live `recording` value. The
 * opened streams are collected so that a test can look at their tracks or end them.
 */
import { afterEach, expect, test, vi } from "vitest";
import { beginSpeaking, endSpeaking } from "../../meetings/capture/speaking";
import { createVoiceRecorder } from "./voiceNotes";

/** Every microphone that is opened from now on. */
function openedMicrophones(): MediaStream[] {
  // Bound before the spy takes its place; otherwise the mock would call itself.
  const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
  const microphones: MediaStream[] = [];
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockImplementation(async (wish) => {
    const microphone = await open(wish);
    microphones.push(microphone);
    return microphone;
  });
  return microphones;
}

afterEach(() => vi.restoreAllMocks());

test.each([
  ["sends", 1],
  ["cancels", 0],
] as const)(
  "what is said in a call isn't in a note that it interrupts; the member %s what stood before",
  async (decision, sent) => {
    const microphones = openedMicrophones();
    const endDictation = vi.fn();
    beginSpeaking(endDictation);
    const onNote = vi.fn();
    const recorder = createVoiceRecorder({ onNote, onRefused: () => {} });
    recorder.toggleVoiceRecording();
    expect(endDictation).toHaveBeenCalled();
    await vi.waitFor(() => expect(recorder.recording.get()?.seconds).toBeGreaterThan(0));

    endSpeaking();
    // The recorder's stop handler ends the tracks and, in the same run, decides whether to hand
    // the note over, so the next check sees its decision.
    await vi.waitFor(() => expect(microphones[0]?.getTracks()[0]?.readyState).toBe("ended"));
    expect([onNote.mock.calls.length, recorder.recording.get()?.isHeld]).toEqual([0, true]);
    if (decision === "sends") recorder.toggleVoiceRecording();
    else recorder.cancelVoiceRecording();
    await vi.waitFor(() => expect(recorder.recording.get()).toBeUndefined());
    expect(onNote).toHaveBeenCalledTimes(sent);
  },
);

test("a note whose microphone is taken away isn't sent by itself, nor lost", async () => {
  const microphones = openedMicrophones();
  const onNote = vi.fn();
  const recorder = createVoiceRecorder({ onNote, onRefused: () => {} });
  recorder.toggleVoiceRecording();
  await vi.waitFor(() => expect(recorder.recording.get()?.seconds).toBeGreaterThan(0));
  // Once all its tracks have ended, a MediaRecorder stops by itself; the ending is still "unsent",
  // hence the `false` below.
  for (const track of microphones[0]?.getTracks() ?? []) track.stop();
  await vi.waitFor(() => expect(onNote).toHaveBeenCalledExactlyOnceWith(expect.any(File), expect.any(Number), false));
  expect(recorder.recording.get()).toBeUndefined();
});
