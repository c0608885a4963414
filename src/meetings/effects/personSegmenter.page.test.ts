/*
 * Checks when the person segmenter gives up, loads again and closes what it opened. `follow`
 * measures its limits with `performance.now`, so the tests move `time` by hand instead of waiting,
 * and `errors` gathers what `onError` reports.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { makeCanvas } from "./framePainter";
import { createPersonSegmenter } from "./personSegmenter";
import { standInSegmenter } from "./standInSegmenter";

// With `spy`, the module keeps its real behaviour until a test replaces a function.
vi.mock(import("./segmenterRuntime"), { spy: true });

let time = 0;
const errors: string[] = [];
const picture = makeCanvas(8, 8);

beforeEach(() => {
  time = 1000;
  errors.length = 0;
  vi.spyOn(performance, "now").mockImplementation(() => time);
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.resetAllMocks();
});

function start() {
  const segmenter = createPersonSegmenter({
    isMobile: false,
    onMask: () => {},
    onError: ({ message }) => errors.push(message),
  });
  const follow = () => segmenter.follow(() => picture);
  return { segmenter, follow };
}

test("a site without the model is asked three times, then only when the member wants it", async () => {
  const page = () => Promise.resolve(new Response("<!DOCTYPE html><title>The page</title>"));
  const asked = vi.spyOn(window, "fetch").mockImplementation(page);
  const { segmenter, follow } = start();
  for (let load = 1; load <= 3; load += 1) {
    follow();
    await vi.waitFor(() => expect(errors).toHaveLength(load));
    // 3900 ms is still within the pause of 4000 after a failure, so this `follow` loads nothing.
    // The 200 added below end the pause for the next round.
    time += 3900;
    follow();
    expect(segmenter.status()).toBe("failed");
    time += 200;
  }
  // The pause is over here as well, but three loads are the limit until `retry` sets the count
  // back to 0.
  follow();
  expect(asked).toHaveBeenCalledTimes(3);
  expect(new Set(errors)).toEqual(new Set(["background model path served HTML, not the model"]));

  asked.mockImplementation(() => Promise.resolve(new Response(null, { status: 404 })));
  segmenter.retry();
  follow();
  await vi.waitFor(() => expect(errors).toHaveLength(4));
  expect(errors.at(-1)).toBe("background model missing (404 for /segmentation/selfie_segmentation.tflite)");

  asked.mockRestore();
  standInSegmenter();
  segmenter.retry();
  await vi.waitFor(() => {
    // More than the 33.3 ms between pictures at 30 a second, so each attempt may send one.
    time += 40;
    expect(follow()).toBe(true);
  });
  expect(segmenter.status()).toBe("ready");
  segmenter.end();
});

// The step is how far time moves per attempt: 12,100 ms passes the stall limit of 12,000 at once,
// while 40 ms lets pictures go out until the third refusal.
test.each([
  ["answers no picture", () => new Promise<void>(() => {}), 12_100, "no segmented frame arrived"],
  ["refuses each picture", () => Promise.reject(new Error("no memory")), 40, "no memory"],
  ["refuses without a word", () => Promise.reject(), 40, "segmentation rejected"],
])("a segmenter that %s is given up, and closed", async (_, send, step, message) => {
  const made = standInSegmenter({ send });
  const { segmenter, follow } = start();
  await vi.waitFor(() => {
    time += step;
    expect(follow()).toBe(false);
    expect(errors).toEqual([message]);
  });
  expect(segmenter.status()).toBe("failed");
  expect(made).toEqual([expect.objectContaining({ isClosed: true })]);
});

test("one that is no longer wanted when its model has come is closed at once, without a word", async () => {
  let finish = () => {};
  const made = standInSegmenter({ initialize: () => new Promise((done) => (finish = done)) });
  const { segmenter, follow } = start();
  follow();
  await vi.waitFor(() => expect(made).toHaveLength(1));
  // Nothing is current yet, so `end` has nothing to close; `load` must do it when `initialize`
  // resolves.
  segmenter.end();
  finish();
  await vi.waitFor(() => expect(made).toEqual([expect.objectContaining({ isClosed: true })]));
  expect(errors).toEqual([]);
});
