/*
 * Measures how soon the sign-in page and the terminal are there, near and far away, and how many
 * files and kilobytes they fetch. Times come from the page's own clock, which starts with the
 * navigation, so the takes begin without waiting for anything first. Counts and sizes are taken
 * once the page has come to rest.
 */
import type { Page } from "@playwright/test";
import { firstPicture, loadedFiles, timeUntil } from "./pageTimings";
import { gate, type Reading, terminal } from "./reading";
import type { Visit } from "./visits";

/**
 * Tested against the path alone, so a query after the file name doesn't matter.
 */
const SCRIPT = /\.js$/;
const LOOK = /\.(css|woff2?)$/;
/**
 * Returns a take function and loads nothing until that is called. A kind must not have the g flag,
 * because test would then remember its place from one address to the next.
 */
const countOf = (kind: RegExp) => async (page: Page) => (await loadedFiles(page, kind)).length;
/**
 * Adds up compressed bytes and turns them into KB: 153,600 bytes give 150. Without a matching file
 * the sum is 0.
 */
const sizeOf = (kind: RegExp) => async (page: Page) =>
  (await loadedFiles(page, kind)).reduce((sum, size) => sum + size, 0) / 1024;

/** From an empty window to what was said last. */
const untilConversation = (visit: string, from: Partial<Visit> = {}): Reading => ({
  what: `The conversation is there: ${visit}`,
  budget: "ms",
  from: { ...terminal, accessCode: "ZQ-LAYLA-FAMILY", ...from },
  take: (page) => timeUntil(page, "[role=log]", "I am looking for a home by the park"),
});

/** How soon the two pages are there, and what they fetch for it; sizes are compressed. */
export const startReadings: Reading[] = [
  { what: "Sign-in: first picture", budget: "≤ 500 ms", from: gate, take: firstPicture },
  { what: "Sign-in, far away: first picture", budget: "≤ 500 ms", from: { ...gate, isFar: true }, take: firstPicture },
  {
    what: "Sign-in, far away: ready to enter",
    budget: "ms",
    from: { ...gate, isFar: true },
    take: (page) => timeUntil(page, "button", "Enter"),
  },
  { what: "Sign-in: script files", budget: "≤ 10 files", from: gate, take: countOf(SCRIPT) },
  { what: "Sign-in: script", budget: "≤ 150 KB", from: gate, take: sizeOf(SCRIPT) },
  { what: "Sign-in: styles and fonts", budget: "KB", from: gate, take: sizeOf(LOOK) },
  { what: "Terminal: first picture", budget: "≤ 500 ms", from: terminal, take: firstPicture },
  {
    what: "Terminal, far away: first picture",
    budget: "≤ 500 ms",
    from: { ...terminal, isFar: true },
    take: firstPicture,
  },
  {
    what: "Terminal, far away: ready to write",
    budget: "ms",
    from: { ...terminal, isFar: true },
    // The same mark that readyToWrite waits for, but here the time at which it appears is
    // returned.
    take: (page) => timeUntil(page, "main[aria-busy=false]"),
  },
  untilConversation("first visit"),
  untilConversation("far away", { isFar: true }),
  untilConversation("second visit", { isSecond: true }),
  untilConversation("second visit, far away", { isSecond: true, isFar: true }),
  { what: "Terminal: script files", budget: "≤ 10 files", from: terminal, take: countOf(SCRIPT) },
  { what: "Terminal: script", budget: "≤ 350 KB", from: terminal, take: sizeOf(SCRIPT) },
  { what: "Terminal: styles and fonts", budget: "KB", from: terminal, take: sizeOf(LOOK) },
];
