/*
 * Measures the conversation itself: typing during a very long reply, and showing, typing in and
 * scrolling two thousand messages. writeLongTalk has to fill the conversation of the longTalk
 * visit beforehand, because the waits and readings here look for its numbered questions and
 * answers. Readings differ in what they wait for first: the newest message while older ones may
 * still come, or the oldest once all are there.
 */
import type { Page } from "@playwright/test";
import { reachForField, typeText, typeUntil } from "./hands";
import { frameRate, longestFreeze, scrollUp, slowestAnswer, timeToShow, timeUntil } from "./pageTimings";
import { longTalk, type Reading, readyToWrite, say, terminal } from "./reading";
import { askAs, desk } from "./visits";

/** A thousand exchanges in the conversation that the terminal opens with. */
export async function writeLongTalk(): Promise<void> {
  const ask = await askAs(longTalk.accessCode ?? "");
  const surface = "client-concierge";
  // All exchanges go into the conversation that is current for this surface, so its id is asked
  // for once and sent with each of them.
  const { conv_id } = await ask("GET", `/workspace/chat-threads/current?surface=${surface}`);
  const answer = "The villa looks out on the park and is vacant on transfer. ".repeat(5);
  for (let at = 1; at <= 1000; at += 1) {
    const exchange = { surface, conv_id, user_text: `Question ${at}`, assistant_text: `Answer ${at}. ${answer}` };
    // One after the other, so that the numbers follow the order of writing: "Question 1" is the
    // oldest and "Answer 1000." the newest.
    await ask("POST", "/workspace/chat-log", exchange);
  }
}

export const newestMessage = (page: Page) => page.getByText("Answer 1000.").waitFor();
/**
 * Without "exact", "Question 1" would also match Question 10 and Question 1000.
 */
export const oldestMessage = (page: Page) =>
  page.getByText("Question 1", { exact: true }).waitFor({ state: "attached" });

/** Asks for a reply of twenty thousand letters; its end is the promise in what comes back. */
export async function streamLongReply(page: Page, place = "main"): Promise<{ end: Promise<void> }> {
  const text = "A sentence of ordinary length about a quiet villa. ".repeat(400);
  await desk("/concierge/next", { text, pace_ms: 1, pieces: [40] });
  await say(page, "Tell me everything", place);
  // Looking for a role would make the browser lay out every message.
  const stop = page.locator(`${place} button[aria-label^=Stop]`);
  // The button must have appeared before its end is awaited: a button that isn't there yet counts
  // as hidden, and the promise would settle at once.
  await stop.waitFor();
  // Wrapped in an object because an async function that returns a bare promise waits for it, and
  // the caller would get it only after the reply had ended.
  return { end: stop.waitFor({ state: "hidden" }) };
}

/** The conversation: one very long reply as it comes in, and two thousand messages. */
export const talkReadings: Reading[] = [
  {
    what: "A reply of 20,000 letters: slowest key until its end",
    budget: "≤ 100 ms",
    from: terminal,
    take: async (page) => {
      await readyToWrite(page);
      const { end } = await streamLongReply(page);
      return slowestAnswer(page, () => typeUntil(page, end));
    },
  },
  {
    what: "50,000 digits are sent: longest freeze",
    budget: "ms",
    from: terminal,
    take: async (page) => {
      await readyToWrite(page);
      // Filling the field and sending both count, and the digits form one word without a space.
      return longestFreeze(page, () => say(page, "7".repeat(50_000)));
    },
  },
  {
    what: "2,000 messages: the newest shows",
    budget: "ms",
    from: longTalk,
    take: (page) => timeUntil(page, "[role=log]", "Answer 1000."),
  },
  {
    what: "2,000 messages: all are there",
    budget: "ms",
    from: longTalk,
    // The full stop and the space keep Answer 10 and Answer 1000 from matching, so this finds only
    // the oldest answer.
    take: (page) => timeUntil(page, "[role=log]", "Answer 1. "),
  },
  {
    what: "2,000 messages: slowest key",
    budget: "≤ 100 ms",
    from: longTalk,
    take: async (page) => {
      // Waits for the newest message only; waiting for the oldest would leave nothing to arrive
      // during the typing.
      await newestMessage(page);
      await reachForField(page);
      return slowestAnswer(page, () => typeText(page, "I am typing while the older messages arrive"));
    },
  },
  {
    what: "2,000 messages: back from the account",
    budget: "ms",
    from: longTalk,
    take: async (page) => {
      await oldestMessage(page);
      await page.getByRole("button", { name: "Workspace tools and export options" }).click();
      await page.getByRole("menuitem", { name: "Account", exact: true }).click();
      const back = await page.getByTestId("return-to-chat").elementHandle();
      return timeToShow(back, "[role=log]", "Answer 1000.");
    },
  },
  {
    what: "2,000 messages: scroll",
    budget: "≥ 55 frames/s",
    from: longTalk,
    take: async (page) => {
      await oldestMessage(page);
      // The frames are counted over all of scrollUp, so the moment it needs to find the log's
      // place comes on top of its five seconds.
      return frameRate(page, () => scrollUp(page, page.getByRole("log")));
    },
  },
];
