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
/** Every request takes at least so long. */
export const FAR_AWAY = { latency: 100 };

export const readyToWrite = (page: Page) => page.locator("main[aria-busy=false]").waitFor();

export const typeMessage = (page: Page, text: string) =>
  page.getByRole("textbox", { name: "Message" }).pressSequentially(text, { delay: 30 });
