import type { ElementHandle, Locator, Page } from "@playwright/test";

/** The browser tells of its last events a moment later. */
const LATE_NEWS_MS = 500;

/**
 * When the page first showed a word, a picture or its opening mark, in milliseconds. The mark comes 0.2 seconds after the
 * empty page, and browsers don't count it.
 */
export async function firstPicture(page: Page): Promise<number> {
  const shown = await page.waitForFunction(
    () => {
      const [empty = 0, filled = 0] = ["first-paint", "first-contentful-paint"].map(
        (name) => performance.getEntriesByName(name)[0]?.startTime ?? Number.POSITIVE_INFINITY,
      );
      return performance.now() > empty + 200 && Math.min(filled, empty + 200);
    },
    undefined,
    { polling: 50 },
  );
  return Number(await shown.jsonValue());
}

/** Waits until the page has fetched nothing for half a second. Its news come on a stream, so its network is never idle. */
export async function untilAtRest(page: Page): Promise<void> {
  await page.waitForLoadState();
  await page.waitForFunction(
    () => performance.getEntries().every(({ startTime, duration }) => startTime + duration < performance.now() - 500),
    undefined,
    { polling: 100 },
  );
}

/** The files of a kind that the page has asked for by the time it rests, each with its compressed size. */
export async function loadedFiles(page: Page, kind: RegExp): Promise<number[]> {
  await untilAtRest(page);
  const addresses = await page.evaluate(() => performance.getEntriesByType("resource").map(({ name }) => name));
  const files = [...new Set(addresses)].filter((address) => kind.test(new URL(address).pathname));
  return page.evaluate(
    (files) =>
      Promise.all(
        files.map(async (file) => {
          const { body } = await fetch(file);
          return (await new Response(body?.pipeThrough(new CompressionStream("gzip"))).arrayBuffer()).byteLength;
        }),
      ),
    files,
  );
}

/** How long after the address was entered an element is there that has a text, in milliseconds. */
export async function timeUntil(page: Page, selector: string, text = ""): Promise<number> {
  const found = await page.waitForFunction(
    ([selector, text]) =>
      [...document.querySelectorAll(selector)].some((element) => element.textContent?.includes(text)) &&
      performance.now(),
    [selector, text] as const,
    // Playwright's own looks come up to half a second apart.
    { polling: 20 },
  );
  return Number(await found.jsonValue());
}

/** How long after a press something is on screen, in milliseconds: an element with a text. */
export const timeToShow = (button: ElementHandle | null, selector: string, text: string): Promise<number> =>
  (button as ElementHandle<HTMLElement>).evaluate(
    async (element, [selector, text]) => {
      const pressed = performance.now();
      element.click();
      while (![...document.querySelectorAll(selector)].some((found) => found.textContent?.includes(text))) {
        await new Promise(requestAnimationFrame);
      }
      // What is there is drawn before the next picture begins.
      await new Promise(requestAnimationFrame);
      return performance.now() - pressed;
    },
    [selector, text] as const,
  );

/** How long something takes, in milliseconds. */
export async function timeOf(act: () => Promise<unknown>): Promise<number> {
  const started = performance.now();
  await act();
  return performance.now() - started;
}

/** The longest time without a new picture while something goes on; the browser tells of none below 50 milliseconds. */
export async function longestFreeze(page: Page, act: () => Promise<unknown>): Promise<number> {
  await page.evaluate(() => {
    const frames = { longest: 50 };
    Object.assign(window, { frames });
    new PerformanceObserver((seen) => {
      for (const { duration } of seen.getEntries()) frames.longest = Math.max(frames.longest, duration);
    }).observe({ type: "long-animation-frame" });
  });
  await act();
  await page.waitForTimeout(LATE_NEWS_MS);
  return page.evaluate(() => (window as unknown as { frames: { longest: number } }).frames.longest);
}

/** The longest time from a key, click or other input to the next picture, by the browser's own clock. */
export async function slowestAnswer(page: Page, act: () => Promise<unknown>): Promise<number> {
  await page.evaluate(() => {
    const answers = { slowest: 0 };
    Object.assign(window, { answers });
    new PerformanceObserver((events) => {
      for (const { duration } of events.getEntries()) answers.slowest = Math.max(answers.slowest, duration);
    }).observe({ type: "event", durationThreshold: 16 } as PerformanceObserverInit);
  });
  await act();
  await page.waitForTimeout(LATE_NEWS_MS);
  return page.evaluate(() => (window as unknown as { answers: { slowest: number } }).answers.slowest);
}

/** The pictures that the page draws in a second while something goes on. */
export async function frameRate(page: Page, act: () => Promise<unknown>): Promise<number> {
  await page.evaluate(() => {
    const frames = {
      drawn: 0,
      started: performance.now(),
      next() {
        frames.drawn += 1;
        requestAnimationFrame(frames.next);
      },
    };
    requestAnimationFrame(frames.next);
    Object.assign(window, { frames });
  });
  await act();
  return page.evaluate(() => {
    const { frames } = window as unknown as { frames: { drawn: number; started: number } };
    return (frames.drawn * 1000) / (performance.now() - frames.started);
  });
}

/** Scrolls up as a hand on a wheel does, for five seconds. */
export async function scrollUp(page: Page, view: Locator): Promise<void> {
  const { x, y, width, height } = (await view.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Input.synthesizeScrollGesture", {
    x: x + width / 2,
    y: y + height / 2,
    yDistance: 15_000,
    speed: 3_000,
    gestureSourceType: "mouse",
  });
}
