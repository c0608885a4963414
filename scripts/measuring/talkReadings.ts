import type { Browser, Page } from "@playwright/test";
import { frameRate, scrollUp, slowestAnswer, timeUntil } from "./pageTimings";
import { longTalk, type Reading, readyToWrite, terminal, typeMessage } from "./reading";
import { desk, sessionOf, TERMINAL } from "./visits";

/** A thousand exchanges in the conversation that the terminal opens with. */
export async function writeLongTalk(browser: Browser): Promise<void> {
  const { origins } = await sessionOf(browser, longTalk.accessCode ?? "");
  const kept = origins.flatMap(({ localStorage }) => localStorage).find(({ name }) => name === "hpdc_larxr");
  const headers = { "Content-Type": "application/json", Authorization: `Bearer ${kept?.value}` };
  const surface = "client-concierge";
  const workspace = `${TERMINAL}api/workspace`;
  const { conv_id } = await (await fetch(`${workspace}/chat-threads/current?surface=${surface}`, { headers })).json();
  const answer = "The villa looks out on the park and is vacant on transfer. ".repeat(5);
  for (let at = 1; at <= 1000; at += 1) {
    const exchange = { surface, conv_id, user_text: `Question ${at}`, assistant_text: `Answer ${at}. ${answer}` };
    await fetch(`${workspace}/chat-log`, { method: "POST", headers, body: JSON.stringify(exchange) });
  }
}

export const newestMessage = (page: Page) => page.getByText("Answer 1000.").waitFor();
export const oldestMessage = (page: Page) =>
  page.getByText("Question 1", { exact: true }).waitFor({ state: "attached" });

/** Asks for a reply of twenty thousand letters; answers whether it is still coming in. */
export async function streamLongReply(page: Page): Promise<() => Promise<boolean>> {
  const text = "A sentence of ordinary length about a quiet villa. ".repeat(400);
  await desk("/concierge/next", { text, pace_ms: 1, pieces: [40] });
  await typeMessage(page, "Tell me everything\n");
  // Looking for a role would make the browser lay out every message.
  const stop = page.locator("main button[aria-label=Stop]");
  await stop.waitFor();
  return () => stop.isVisible();
}

/** The conversation: one very long reply as it comes in, and two thousand messages. */
export const talkReadings: Reading[] = [
  {
    what: "A reply of 20,000 letters: slowest key until its end",
    budget: "≤ 100 ms",
    from: terminal,
    take: async (page) => {
      await readyToWrite(page);
      const isUnderWay = await streamLongReply(page);
      return slowestAnswer(page, async () => {
        while (await isUnderWay()) await typeMessage(page, "and more ");
      });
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
    take: (page) => timeUntil(page, "[role=log]", "Answer 1. "),
  },
  {
    what: "2,000 messages: slowest key",
    budget: "≤ 100 ms",
    from: longTalk,
    take: async (page) => {
      await newestMessage(page);
      return slowestAnswer(page, () => typeMessage(page, "I am typing while the older messages arrive"));
    },
  },
  {
    what: "2,000 messages: scroll",
    budget: "≥ 55 frames/s",
    from: longTalk,
    take: async (page) => {
      await oldestMessage(page);
      return frameRate(page, () => scrollUp(page, page.getByRole("log")));
    },
  },
];
