import type { Page } from "@playwright/test";
import { GATE, TERMINAL, type Visit } from "./visits";

/** One line of what `npm run measure` prints. */
export interface Reading {
  what: string;
  /** The unit, after the most or the least that it should be. */
  budget: string;
  /** Where it begins; a reading without a page has none. */
  from?: Visit;
  take: (page: Page) => Promise<number>;
}

export const gate: Visit = { address: GATE };
export const terminal: Visit = { address: TERMINAL, accessCode: "ZQ-DANIEL-CREEK" };
/** Opens on a conversation of two thousand messages. */
export const longTalk: Visit = { address: TERMINAL, accessCode: "ZQ-YUSUF-FAMILY" };
export const readyToWrite = (page: Page) => page.locator("main[aria-busy=false]").waitFor();

/** Sends a message before the measuring begins. */
export async function say(page: Page, text: string, place = "main"): Promise<void> {
  await page.locator(`${place} textarea`).fill(text);
  await page.keyboard.press("Enter");
}
