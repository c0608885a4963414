import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { standInHouse } from "../../session/standInHouse";
import { type CorpStreamOptions, corpStream } from "./corpStream";

const HOUSE = "https://house.example";
const MESSAGES = [{ role: "user" as const, content: "We need a trading desk" }];

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const say = (text: string) => `data: ${JSON.stringify({ delta: { text } })}\n`;

/** A body that delivers the given text, then ends or breaks off. */
function bodyOf(text: string, { breaksOff = false } = {}) {
  // The first pull hands over the whole text as one chunk and the next one closes or errors, so a
  // break comes after the text has been delivered, not instead of it.
  const waiting = [new TextEncoder().encode(text)];
  return new ReadableStream<Uint8Array>({
    pull(controller) {
      const chunk = waiting.shift();
      if (chunk) controller.enqueue(chunk);
      else if (breaksOff) controller.error(new Error("connection lost"));
      else controller.close();
    },
  });
}

async function ask(answer: () => Response, options?: CorpStreamOptions) {
  standInHouse({ "POST /ai/stream": answer });
  const shown: string[] = [];
  const reply = corpStream(HOUSE, MESSAGES, "Be brief.", (text) => shown.push(text), options);
  // The clock has to run before the reply is awaited: awaiting first would leave the pacer waiting
  // for timers that nobody moves.
  await vi.runAllTimersAsync();
  return { reply: await reply, shown };
}

it("takes the reply's text alone, also after its end mark, and tells what the Desk is doing", async () => {
  // Text counts only inside a delta, so "never" must not show up. The broken line is skipped and
  // the end mark doesn't stop the reading: "A desk " and "for metals." still join up.
  const stream = [
    "event: ui_directive\n",
    'data: {"ui_directive":{"type":"open_panel"},"text":"never"}\n\n',
    'data: {"meta":{"activity":"Reading the catalog"}}\n',
    say("A desk "),
    "data: {broken\n",
    "data: [DONE]\n",
    say("for metals."),
  ].join("");
  const onMeta = vi.fn();
  const { reply, shown } = await ask(() => new Response(bodyOf(stream)), { onMeta });
  expect(reply).toBe("A desk for metals.");
  expect(shown.at(-1)).toBe(reply);
  // Each call gets the whole text so far, not the newly added piece, hence the check for a prefix.
  expect(shown.every((text) => reply.startsWith(text))).toBe(true);
  expect(onMeta.mock.calls).toEqual([["Reading the catalog"]]);
});

it.each([
  ["a refusal", () => new Response("No", { status: 500 })],
  ["a reply without a body", () => new Response(null)],
  ["a reply that only instructs the page", () => new Response(bodyOf('event: ui_directive\ndata: {"type":"a"}\n'))],
  [
    "a lost connection",
    () => {
      throw new TypeError("Failed to fetch");
    },
  ],
])("answers nothing for %s", async (_failure, answer) => {
  expect(await ask(answer)).toEqual({ reply: "", shown: [] });
});

it("reveals nothing more of a reply that broke off or was stopped", async () => {
  // 1,500 characters arrive in one event and the break follows at once, so the pacer is abandoned
  // with hardly anything revealed.
  const long = "word ".repeat(300);
  const broken = await ask(() => new Response(bodyOf(say(long), { breaksOff: true })));
  expect(broken.reply).toBe("");
  expect(broken.shown.length).toBeLessThan(3);

  const stop = new AbortController();
  standInHouse({ "POST /ai/stream": () => new Response(bodyOf(say(long))) });
  const onText = vi.fn();
  const reply = corpStream(HOUSE, MESSAGES, "", onText, { signal: stop.signal });
  await vi.advanceTimersByTimeAsync(100);
  stop.abort();
  // The number is copied at the moment of the stop, as the list of calls itself would grow with
  // any later one.
  const { length } = onText.mock.calls;
  await vi.runAllTimersAsync();
  expect(await reply).toBe("");
  expect(onText).toHaveBeenCalledTimes(length);
});

it("sends the same request however its token and surface are given", async () => {
  // Replies without text leave nothing to pace, so these calls can be awaited without moving the
  // clock.
  const sent = vi.fn(async (_address: string, _request: RequestInit) => new Response(bodyOf("")));
  vi.stubGlobal("fetch", sent);
  const onText = () => {};
  await corpStream(HOUSE, MESSAGES, "", onText, "desk-corporate", { token: "officer" });
  await corpStream(HOUSE, "officer", MESSAGES, "", onText, { surface: "desk-corporate" });
  // An empty token before the messages gives way to the one in the options, and without a surface
  // "corporate" is sent.
  await corpStream(HOUSE, "", MESSAGES, "", onText, { token: "officer", context: { desk: 7 } });
  const requests = sent.mock.calls.map(([address, { headers, body }]) => ({
    address,
    headers,
    body: JSON.parse(String(body)),
  }));
  expect(requests[0]).toEqual({
    address: "https://house.example/ai/stream",
    headers: { "Content-Type": "application/json", Authorization: "Bearer officer" },
    body: { messages: MESSAGES, system: "", surface: "desk-corporate" },
  });
  expect(requests[1]).toEqual(requests[0]);
  expect(requests[2]).toMatchObject({
    headers: { Authorization: "Bearer officer" },
    body: { surface: "corporate", context: { desk: 7 } },
  });
});
