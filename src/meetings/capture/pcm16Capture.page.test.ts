/*
 * Runs the capture against the browser's fake microphone, through the audio worklet and through
 * the fallback in the page. The helpers collect tracks, frames and reports, so that each test can
 * check both what was heard and whether the microphone was released. The later tests make the
 * opening fail, call it off or break the audio graph.
 */
import { afterEach, expect, test, vi } from "vitest";
import { canUsePcm16Capture } from "./audioResources";
import { type CaptureTelemetry, type Pcm16CaptureHandle, startPcm16Capture } from "./pcm16Capture";

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/** Remembers the microphone's track, to see whether it was let go. */
function watchMicrophone() {
  const tracks: MediaStreamTrack[] = [];
  // Taken before the spy replaces it, or the mock would call itself; bound, because the browser's
  // method needs its own `this`.
  const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockImplementation(async (wanted) => {
    const stream = await open(wanted);
    tracks.push(...stream.getTracks());
    return stream;
  });
  return tracks;
}

/**
 * Returns only once something louder than the threshold was heard, so frames and levels exist when
 * a test goes on.
 */
async function hearSome(options = {}) {
  const frames: ArrayBuffer[] = [];
  const reports: CaptureTelemetry[] = [];
  const capture = await startPcm16Capture({
    ...options,
    onPcmFrame: (frame) => frames.push(frame),
    onTelemetry: (report) => reports.push(report),
  });
  // The fake microphone beeps once a second.
  await vi.waitFor(() => expect(capture.getStats().peakRms).toBeGreaterThan(0.01));
  return { capture, frames, reports };
}

function expectSound({ frames, reports }: Awaited<ReturnType<typeof hearSome>>) {
  // Each frame is 640 samples of two bytes. This holds only before a stop, whose last frame may be
  // shorter.
  expect(new Set(frames.map((frame) => frame.byteLength))).toEqual(new Set([1280]));
  expect(reports.at(-1)?.bars).toHaveLength(24);
}

/**
 * Counts the frames first and waits 150 ms, so a graph that still ran would show up as additional
 * ones.
 */
async function expectSilence(capture: Pcm16CaptureHandle, frames: ArrayBuffer[]) {
  const heard = frames.length;
  expect(capture.isStopped()).toBe(true);
  expect(capture.getStream()).toBeUndefined();
  await new Promise((resolve) => setTimeout(resolve, 150));
  expect(frames).toHaveLength(heard);
}

test("the microphone comes as frames from the audio thread until it is stopped", async () => {
  const tracks = watchMicrophone();
  expect(canUsePcm16Capture()).toBe(true);
  const onTrackEnded = vi.fn();
  const heard = await hearSome({ onTrackEnded });
  expect(heard.capture.mode).toBe("worklet");
  expectSound(heard);

  heard.capture.stop();
  // Stopping twice must be harmless.
  heard.capture.stop();
  await expectSilence(heard.capture, heard.frames);
  expect(tracks.map(({ readyState }) => readyState)).toEqual(["ended"]);
  // An end that the caller brought about isn't reported as a lost microphone.
  expect(onTrackEnded).not.toHaveBeenCalled();
});

test("without audio worklets the page does the same work itself", async () => {
  // The class is hidden, not the microphone, so the capture has to take its other way.
  vi.stubGlobal("AudioWorkletNode", undefined);
  const heard = await hearSome();
  expect(heard.capture.mode).toBe("script_processor");
  expectSound(heard);
  heard.capture.stop({ flushTail: true });
  // Read right after `stop`: in the page the tail is delivered at once, with no message to wait
  // for. It may be a partial frame.
  expect(heard.frames.at(-1)?.byteLength).toBeLessThanOrEqual(1280);
  await expectSilence(heard.capture, heard.frames);
});

test("a microphone that is pulled out ends the capture and says so once", async () => {
  const tracks = watchMicrophone();
  const onTrackEnded = vi.fn();
  const { capture, frames } = await hearSome({ onTrackEnded });
  // Sent by hand, because a track that is stopped by script fires no `ended` event.
  tracks[0]?.dispatchEvent(new Event("ended"));
  await expectSilence(capture, frames);
  // A stop after the loss must not report it a second time.
  capture.stop();
  expect(onTrackEnded).toHaveBeenCalledOnce();
});

test.each([
  ["NotAllowedError", "mic_denied", "Microphone access was denied."],
  ["NotFoundError", "mic_error", "Microphone could not be opened."],
])("a microphone that fails with %s is told as %s", async (name, code, message) => {
  // The second argument is the exception's name, which is what tells a refusal from other failures
  // here.
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockRejectedValue(new DOMException("", name));
  await expect(startPcm16Capture()).rejects.toMatchObject({ code, message });
});

test("a start that is called off lets go of the microphone that opens meanwhile", async () => {
  const tracks = watchMicrophone();
  const calledOff = new AbortController();
  // Not awaited, so that the abort comes while the microphone is still opening. One ended track in
  // the list shows that it did open and was then let go.
  const started = startPcm16Capture({ signal: calledOff.signal });
  calledOff.abort();
  await expect(started).rejects.toMatchObject({ code: "aborted", message: "Microphone capture cancelled." });
  expect(tracks.map(({ readyState }) => readyState)).toEqual(["ended"]);
});

test.each([true, false])(
  "a microphone that can't feed the capture is handed over only if wanted: %s",
  async (wanted) => {
    const tracks = watchMicrophone();
    // The microphone opens normally and only joining it to the audio graph fails, so there is a
    // live stream to hand over or drop.
    vi.spyOn(AudioContext.prototype, "createMediaStreamSource").mockImplementation(() => {
      throw new Error("Another sample rate.");
    });
    const failure = await startPcm16Capture({ keepStreamOnIncompatible: wanted }).catch((reason) => reason);
    expect(failure).toMatchObject({ code: "stream_incompatible", message: "Another sample rate." });
    // If wanted, the error carries the stream with its track still live, and the receiver now has
    // to stop it. Otherwise it has no stream at all.
    expect(failure.stream?.getTracks().map((track: MediaStreamTrack) => track.readyState)).toEqual(
      wanted ? ["live"] : undefined,
    );
    // Nobody else ends a track that was handed over, so the test does; stopping one twice does
    // nothing.
    for (const track of [...tracks, ...(failure.stream?.getTracks() ?? [])]) track.stop();
  },
);
