import { setTimeout as wait } from "node:timers/promises";
import type { Locator, Page } from "@playwright/test";

/*
 * What a member's hands do. They keep their own pace, whether or not the page keeps up: hands that wait for the page
 * would never meet its pauses.
 */

const KEY_MS = 80;
const CLICK_MS = 300;

async function atPace(everyMs: number, act: (at: number) => Promise<unknown>, isOver: (at: number) => boolean) {
  const started = performance.now();
  const acts: Promise<unknown>[] = [];
  for (let at = 0; !isOver(at); at += 1) {
    acts.push(act(at));
    await wait(started + acts.length * everyMs - performance.now());
  }
  await Promise.all(acts);
}

/** A flag for a loop that must not ask the page. */
function flagFor(end: Promise<unknown>): () => boolean {
  let isOver = false;
  const over = () => {
    isOver = true;
  };
  end.then(over, over);
  return () => isOver;
}

/** Puts the cursor into the conversation's field. Looking for it by its role would make the browser lay out everything. */
export const reachForField = (page: Page) => page.locator("main textarea").focus();

/**
 * Presses the first button with these words, a moment after what was done before. Looking for it makes the browser lay
 * out what it has left for later, by its role even every row of a long list; the last answer must not wait for that.
 */
export async function pressFirst(view: Page | Locator, words: string | RegExp): Promise<void> {
  await wait(CLICK_MS);
  await view.locator("button", { hasText: words }).first().click();
}

/** Types a text where the cursor is. */
export const typeText = (page: Page, text: string) =>
  atPace(
    KEY_MS,
    (at) => page.keyboard.press(text[at] ?? ""),
    (at) => at === text.length,
  );

/** Types on until something has come to its end. */
export function typeUntil(page: Page, end: Promise<unknown>): Promise<void> {
  const text = "and more ";
  return atPace(KEY_MS, (at) => page.keyboard.press(text[at % text.length] ?? ""), flagFor(end));
}

/** Clicks on elements in turn until something has come to its end. They are looked for once, and must stay in their places. */
export async function clickUntil(page: Page, end: Promise<unknown>, targets: Locator[]): Promise<void> {
  const boxes = await Promise.all(targets.map((target) => target.boundingBox()));
  const places = boxes.map((box) => (box ? [box.x + box.width / 2, box.y + box.height / 2] : [0, 0]));
  const click = async (at: number) => {
    const [x = 0, y = 0] = places[at % places.length] ?? [];
    await page.mouse.click(x, y);
  };
  await atPace(CLICK_MS, click, flagFor(end));
}
