/*
 * Records painted canvases in a real browser page and reads pixels of the finished part back. The
 * first test changes what the streams hold while the recording goes on, plays the part to its end
 * and samples one pixel in each half of the picture. The second makes canvas reads come back blank
 * and expects the recorder to report a failure.
 */
import { afterEach, expect, test, vi } from "vitest";
import { startMeetingRecorder } from "./meetingRecorder";

afterEach(() => vi.restoreAllMocks());

/** A camera of one colour, as long as the test paints it. */
function colouredStream(colour: string) {
  const canvas = document.createElement("canvas");
  canvas.width = 320;
  canvas.height = 180;
  const context = canvas.getContext("2d") as CanvasRenderingContext2D;
  const paint = () => {
    context.fillStyle = colour;
    context.fillRect(0, 0, 320, 180);
  };
  paint();
  // A captured canvas gives a new frame only when it is painted, so the colour is painted again
  // and again even though it never changes.
  const timer = setInterval(paint, 50);
  return { stream: canvas.captureStream(20), end: () => clearInterval(timer) };
}

async function colourAt(part: Blob, x: number): Promise<readonly number[]> {
  const video = document.createElement("video");
  video.muted = true;
  video.src = URL.createObjectURL(part);
  await video.play();
  // What is read is the last frame, which shows the places as they were after the streams had
  // changed.
  const end = new Promise((resolve) => {
    video.onended = resolve;
  });
  await end;
  const canvas = new OffscreenCanvas(video.videoWidth, video.videoHeight);
  const context = canvas.getContext("2d") as OffscreenCanvasRenderingContext2D;
  context.drawImage(video, 0, 0);
  return Array.from(context.getImageData(x, 180, 1, 1).data);
}

test("a recording shows everybody in their place, and follows who comes back", async () => {
  // A page that listens may also play, and so mix, without a press.
  const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
  const cameras = ["#d00000", "#d0d000", "#00b000", "#0000d0"].map(colouredStream);
  const [red, yellow, green, blue] = cameras.map(({ stream }) => stream) as [MediaStream, ...MediaStream[]];
  for (const track of microphone.getAudioTracks()) green?.addTrack(track);
  let streams = [red, green];
  const parts: Blob[] = [];
  const stopped = vi.fn();
  const recorder = startMeetingRecorder({
    getStreams: () => streams,
    onPart: (part) => parts.push(part),
    onStop: stopped,
    onError: (failure) => {
      throw failure;
    },
    onLimit: () => {},
  });
  await new Promise((resolve) => setTimeout(resolve, 3000));
  // One comes back with another picture in the same stream, one with another stream.
  for (const ended of red.getTracks()) {
    // The stream object stays the same and is empty for a while, so the recorder has to start its
    // video again without a new source.
    ended.stop();
    red.removeTrack(ended);
  }
  streams = [red, blue];
  await new Promise((resolve) => setTimeout(resolve, 500));
  for (const track of yellow?.getTracks() ?? []) red.addTrack(track);
  await new Promise((resolve) => setTimeout(resolve, 5000));
  recorder.stop();
  // Eight and a half seconds at these rates stay far below the size of a part, so all of it comes
  // as one at the end.
  await vi.waitFor(() => expect(stopped).toHaveBeenCalledWith(1));
  const [part] = parts;
  if (!part) throw new Error("Nothing was recorded");
  // Two streams make two cells of 640 by 720: 200 lies in the left one, 900 in the right one.
  const [left, right] = [await colourAt(part, 200), await colourAt(part, 900)];
  expect(left[0]).toBeGreaterThan(150);
  // Red alone has no green in it, so this holds only if the yellow picture was taken up.
  expect(left[1]).toBeGreaterThan(150);
  expect(right[2]).toBeGreaterThan(150);
  expect(right[1]).toBeLessThan(80);
  for (const { end } of cameras) end();
  for (const track of microphone.getTracks()) track.stop();
});

test("nobody is recorded as noise: where a canvas doesn't give what it shows, the recording fails at once", () => {
  vi.spyOn(CanvasRenderingContext2D.prototype, "getImageData").mockReturnValue(new ImageData(8, 8));
  const onError = vi.fn();
  // The handle of a failed start can still be stopped.
  startMeetingRecorder({ getStreams: () => [], onPart: () => {}, onStop: () => {}, onError, onLimit: () => {} }).stop();
  expect(onError).toHaveBeenCalledOnce();
});
