/*
 * Runs the effects in a browser on a drawn camera picture and reads the colours back from a video
 * that plays the output track. An interval keeps painting the shared camera canvas, and begin
 * wires its captured track to the effects and to that video. Tests steer by assigning config or
 * person, which are read anew while everything runs, and then wait for the expected colours. The
 * segmenter is a fake in most tests, while the last one loads the model itself.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { makeContext } from "./framePainter";
import { standInSegmenter } from "./standInSegmenter";
import { createVideoEffects, type VideoEffectsConfig, type VideoEffectsHandle } from "./videoEffects";

// With spy the module keeps its own code until standInSegmenter replaces the opener, so the last
// test can run the runtime itself.
vi.mock(import("./segmenterRuntime"), { spy: true });

const WIDTH = 160;
const HEIGHT = 90;

let config: VideoEffectsConfig;
let effects: VideoEffectsHandle;
let shown: HTMLVideoElement;
const camera = makeContext(WIDTH, HEIGHT);
let filming = 0;

const halves = (context: CanvasRenderingContext2D, x: number, top: string, bottom: string) => {
  for (const [y, colour] of [top, bottom].entries()) {
    // The index picks the half: 0 * 90 / 2 starts at row 0, 1 * 90 / 2 at row 45.
    context.fillStyle = colour;
    context.fillRect(x, (y * HEIGHT) / 2, WIDTH, HEIGHT / 2);
  }
};

let person: [top: string, bottom: string];

/** On the left the person, on the right a blue room. */
function film(): void {
  // This fills the whole width, and the blue painted next covers the right half again, so the two
  // can't change places.
  halves(camera, 0, ...person);
  halves(camera, WIDTH / 2, "#0000f0", "#0000f0");
}

beforeEach(() => {
  config = { mode: "none", dim: 0 };
  person = ["#f00000", "#00f000"];
  film();
  // A captured canvas gives a new frame only after it has been painted, so the same picture is
  // painted again and again.
  filming = window.setInterval(film, 30);
});
afterEach(() => {
  // After a test that stopped by itself, or one where begin threw, this is a handle that has
  // already ended; stopping it again does nothing.
  effects?.stop();
  shown?.remove();
  clearInterval(filming);
  vi.restoreAllMocks();
  // The opener has to lose its fake implementation, or the last test would get the fake too.
  vi.resetAllMocks();
});

function begin(more: Partial<Parameters<typeof createVideoEffects>[0]> = {}): MediaStreamTrack {
  const sourceTrack = camera.canvas.captureStream(30).getVideoTracks()[0] as MediaStreamTrack;
  // The closure reads the variable at each call, so a test changes the effect by assigning config,
  // without beginning again.
  effects = createVideoEffects({ sourceTrack, getConfig: () => config, ...more });
  shown = document.createElement("video");
  Object.assign(shown, { muted: true, srcObject: new MediaStream([effects.outputTrack]) });
  document.body.append(shown);
  void shown.play();
  return sourceTrack;
}

/** The colour that others see there, red, green and blue from none to half to full: 0 to 2. */
function colourAt(x: number, y: number): string {
  const frame = makeContext(WIDTH, HEIGHT);
  frame.drawImage(shown, 0, 0, WIDTH, HEIGHT);
  const { data } = frame.getImageData(x * WIDTH, y * HEIGHT, 1, 1);
  // A value of 240 gives 240 / 120 = 2, and at half the brightness 120 / 120 = 1. Everything from
  // 60 to 179 counts as 1, which leaves room for small shifts of colour on the way through the
  // video.
  return Array.from(data.slice(0, 3), (value) => Math.round(value / 120)).join("");
}

/** The person above and below, then what is behind them above and below. */
const expectSeen = (...colours: string[]) =>
  vi.waitFor(() => {
    // With a width of 160 the columns are 32 and 128, each 48 pixels from the line between person
    // and room, so a soft edge doesn't reach them.
    const seen = [0.2, 0.8].flatMap((x) => [0.2, 0.8].map((y) => colourAt(x, y)));
    expect(seen).toEqual(colours);
  });

const FILMED = ["200", "020", "002", "002"];

function photo(): string {
  const context = makeContext(WIDTH, HEIGHT);
  halves(context, 0, "#f0f000", "#00f0f0");
  return context.canvas.toDataURL();
}

test.each([
  ["the GPU", "webgl2"],
  ["a plain canvas", "canvas2d"],
])("with %s the person stays while what is behind them changes, and nothing is left afterwards", async (_, backend) => {
  const made = standInSegmenter();
  const contexts = vi.spyOn(HTMLCanvasElement.prototype, "getContext");
  const statuses: string[] = [];
  // This has to be set before begin, because the painter is chosen once, when the effects are
  // created.
  config.forceCanvas2d = backend === "canvas2d";
  const sourceTrack = begin({ onStatus: (status) => statuses.push(status) });
  await expectSeen(...FILMED);
  // As long as no effect is chosen, no segmenter is opened.
  expect(made).toEqual([]);

  config = { mode: "backdrop", dim: 0 };
  await expectSeen("200", "020", "000", "000");
  config = { mode: "custom", dim: 0, customSrc: photo() };
  await expectSeen("200", "020", "220", "022");
  config = { ...config, dim: 0.5 };
  // Dimming takes in the person as well as the photograph: 240 * 0.5 = 120, which reads as 1.
  await expectSeen("100", "010", "110", "011");
  config = { mode: "blur", dim: 0 };
  // The room is one flat blue, which stays the same when blurred, so the filmed colours are
  // expected again.
  await expectSeen(...FILMED);
  // This address holds no picture. The effect goes on without one, and black is expected behind
  // the person.
  config = { mode: "custom", dim: 0, customSrc: "data:image/png,none" };
  await expectSeen("200", "020", "000", "000");
  // One loading serves all the modes that were chosen in turn.
  expect(statuses).toEqual(["loading", "ready"]);
  expect((effects.outputTrack as MediaStreamTrack & { __zqFxMetrics(): object }).__zqFxMetrics()).toMatchObject({
    backend,
    hasMask: true,
  });

  effects.stop();
  shown.remove();
  // The output track ends with the effects, while the source track belongs to the caller and goes
  // on.
  expect([effects.outputTrack.readyState, sourceTrack.readyState]).toEqual(["ended", "live"]);
  expect(made).toEqual([expect.objectContaining({ isClosed: true })]);
  expect(document.querySelector("video")).toBeNull();
  // The spy has kept what each getContext call returned, which gives access to GPU contexts that
  // the handle doesn't offer.
  const gpus = contexts.mock.results.flatMap(({ value }) => (value instanceof WebGL2RenderingContext ? [value] : []));
  await vi.waitFor(() => expect(gpus.filter((gpu) => !gpu.isContextLost())).toEqual([]));
});

test("a member isn't sent as noise: where a canvas doesn't give what it shows, there are no effects", () => {
  vi.spyOn(CanvasRenderingContext2D.prototype, "getImageData").mockReturnValue(new ImageData(8, 8));
  expect(() => begin()).toThrow("This browser can't send a drawn picture");
});

test("until it is known where the person is, the camera's own picture goes out", async () => {
  // The promise runs its function at once, so finish is already the resolver when the test calls
  // it.
  let finish = () => {};
  const loading = new Promise<void>((done) => {
    finish = done;
  });
  standInSegmenter({ initialize: () => loading });
  config = { mode: "backdrop", dim: 0 };
  begin();
  await expectSeen(...FILMED);
  expect(effects.status()).toBe("loading");
  finish();
  await expectSeen("200", "020", "000", "000");
});

test("without the model the camera's own picture goes out, dimmed as asked, until a retry finds it", async () => {
  standInSegmenter();
  // Loading fails at the fetch, although the opener is a fake that would succeed.
  const site = vi.spyOn(window, "fetch").mockImplementation(async () => new Response(null, { status: 404 }));
  const onError = vi.fn();
  config = { mode: "penthouse-day", dim: 0.5 };
  begin({ onError });
  await vi.waitFor(() => expect(effects.status()).toBe("failed"));
  expect(onError).toHaveBeenCalledOnce();
  await expectSeen("100", "010", "001", "001");

  // The fetch must work again before the retry, or that would fail in the same way.
  site.mockRestore();
  effects.retry();
  config = { mode: "backdrop", dim: 0 };
  await expectSeen("200", "020", "000", "000");
});

test("others see the member move while another tab is in front", async () => {
  standInSegmenter();
  // The callback is never run, as in a tab that is hidden, so drawing has to be driven by
  // something else.
  vi.spyOn(window, "requestAnimationFrame").mockReturnValue(0);
  config = { mode: "backdrop", dim: 0 };
  begin();
  await expectSeen("200", "020", "000", "000");
  // The first colours could come from a single frame; new ones prove that drawing goes on.
  person = ["#f000f0", "#f0f0f0"];
  await expectSeen("202", "222", "000", "000");
});

test("a camera that is off shows nobody, and the room that was chosen stays", async () => {
  let isOff = false;
  let looks = 0;
  standInSegmenter({
    findsNobody: () => {
      // Counts the masks, since the fake asks this once for each picture it is sent.
      looks += 1;
      return isOff;
    },
  });
  const onQualityFallback = vi.fn();
  config = { mode: "backdrop", dim: 0 };
  const sourceTrack = begin({ onQualityFallback });
  await expectSeen("200", "020", "000", "000");
  isOff = true;
  sourceTrack.enabled = false;
  const before = looks;
  // Counting starts after the camera went off. More than fifteen masks without anybody have to
  // pass first, or the check could come too early to mean anything.
  await vi.waitFor(() => expect(looks).toBeGreaterThan(before + 15));
  expect(onQualityFallback).not.toHaveBeenCalledWith("blur-soft", "low-light subject visibility");
});

test("the picture comes back after the GPU was lost", async () => {
  standInSegmenter();
  const contexts = vi.spyOn(HTMLCanvasElement.prototype, "getContext");
  config = { mode: "custom", dim: 0, customSrc: photo() };
  begin();
  await expectSeen("200", "020", "220", "022");
  const gpu = contexts.mock.results.find(({ value }) => value instanceof WebGL2RenderingContext)?.value;
  // Taken before the loss, because a lost context gives out no extensions.
  const loss = gpu.getExtension("WEBGL_lose_context");
  loss.loseContext();
  await vi.waitFor(() => expect(gpu.isContextLost()).toBe(true));
  // A context can only come back once its page has heard of the loss.
  await new Promise((heard) => setTimeout(heard, 50));
  loss.restoreContext();
  // Another background is chosen so that a last frame from before the loss can't pass for a new
  // one.
  config = { mode: "backdrop", dim: 0 };
  await expectSeen("200", "020", "000", "000");
});

test("the model that comes with the site finds a person", async () => {
  // The usual picture would otherwise be painted over the figure drawn here.
  clearInterval(filming);
  const oval = (colour: string, x: number, y: number, wide: number, high: number) => {
    camera.fillStyle = colour;
    camera.beginPath();
    // The end angle of 7 is more than a full turn of about 6.28, so the oval closes.
    camera.ellipse(x, y, wide, high, 0, 0, 7);
    camera.fill();
  };
  filming = window.setInterval(() => {
    halves(camera, 0, "#96c8c8", "#96c8c8");
    // The ovals go from back to front, each covering part of what was painted before it.
    oval("#2b1d14", 80, 34, 16, 20);
    oval("#1e2878", 80, 92, 35, 31);
    oval("#c98f6f", 80, 55, 7, 10);
    oval("#d9a383", 80, 37, 13, 17);
    for (const x of [75, 85]) oval("#222222", x, 35, 2, 1);
    oval("#a04a44", 80, 46, 4, 1);
  }, 30);
  config = { mode: "backdrop", dim: 0 };
  begin();
  await vi.waitFor(() => expect(effects.status()).toBe("ready"), 60_000);
  await vi.waitFor(() => {
    // The wall #96c8c8 would read as "122", so black shows that it was replaced.
    expect([colourAt(0.1, 0.1), colourAt(0.9, 0.5)]).toEqual(["000", "000"]);
    // The face #d9a383 is 217, 163, 131 and reads as "211"; the clothes #1e2878 are 30, 40, 120
    // and read as "001".
    expect([colourAt(0.5, 0.44), colourAt(0.5, 0.9)]).toEqual(["211", "001"]);
  });
  effects.stop();
  expect(document.querySelector("iframe")).toBeNull();
});
