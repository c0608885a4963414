/*
 * Runs `streamConsoleReply` against a mocked `fetch` that answers with handwritten event streams.
 * Fake timers let the gradual showing of text and the limit on silence pass without real waiting.
 * `ask` takes one request to its end and gives the reply or the failure together with the callback
 * mocks; the test of silence moves the clock and feeds the stream by itself.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { CONSOLE_IDLE_TIMEOUT_MS, streamConsoleReply } from "./consoleReplyStream";

const fetchMock = vi.fn<typeof fetch>();

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("fetch", fetchMock);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  // Unstubbing gives back the global `fetch`, but the mock outlives each test, so its calls and
  // answers are cleared here.
  fetchMock.mockReset();
});

/**
 * Ends in a single line break, so an event name stays in force after it until a test adds an empty
 * line.
 */
const data = (event: unknown) => `data: ${JSON.stringify(event)}\n`;
const say = (text: string) => data({ delta: { text } });

async function ask(answer: Response) {
  fetchMock.mockResolvedValue(answer);
  const heard = { text: vi.fn(), tool: vi.fn(), directive: vi.fn() };
  const request = { messages: [{ role: "user" as const, content: "What waits for me?" }], stream: true, tools: true };
  // A failure becomes a value at once, since the promise may reject while the timers run and
  // nobody awaits it yet.
  const asked = streamConsoleReply("/api", request, heard.text, heard.tool, heard.directive).then(
    (reply) => ({ reply, failure: undefined }),
    (failure: Error) => ({ reply: undefined, failure: failure.message }),
  );
  // Faked time stands still by itself, so awaiting `asked` before this could hang on text that is
  // still being shown.
  await vi.runAllTimersAsync();
  return { ...(await asked), ...heard };
}

it("reads everything that a record carries, and only what stands at a line's beginning", async () => {
  const openNotes = { type: "open_panel", open_panel: { panel_id: "notes" } };
  // The bare "\r\n" ends the first event name, but the line of blanks doesn't end the second, so
  // `inline_card` still counts as a directive. The indented line, the broken one and `null` add no
  // text, and "[DONE]" shuts out what follows.
  const stream = [
    "event: ui_directive\r\n",
    data(openNotes),
    "\r\n",
    data({ ui_directive: { type: "progress" }, delta: { text: "Two " } }),
    data({ type: "open_panel", payload: { panel_id: "deals" } }),
    // Without a panel it is no directive.
    data({ type: "open_panel", tool: { name: "market_comps" }, approval: { run_id: "R1" } }),
    "event: ui_directive\n",
    "   \n",
    data({ type: "inline_card" }),
    "\n",
    ` ${say("indented ")}`,
    "data: {broken\n",
    "data: null\n",
    data({ text: "not a delta" }),
    say("papers."),
    "data: [DONE]\n",
    say("too late"),
  ].join("");
  const { reply, text, tool, directive } = await ask(new Response(stream));
  expect(reply).toBe("Two papers.");
  expect(text.mock.lastCall).toEqual([reply]);
  expect(tool.mock.calls).toEqual([[{ name: "market_comps" }], [{ run_id: "R1" }]]);
  expect(directive.mock.calls).toEqual([
    [openNotes],
    [{ type: "progress" }],
    [{ type: "open_panel", payload: { panel_id: "deals" } }],
    [{ type: "inline_card" }],
  ]);
});

// In order: an empty reply that is no failure, a refused status, a missing body, an error that
// outweighs the words after it, and an error without a message, which gets the general one.
it.each([
  ["", () => new Response("data: [DONE]\n")],
  ["stream failed", () => new Response("", { status: 503 })],
  ["stream failed", () => new Response(null)],
  ["Busy.", () => new Response(data({ error: { message: "Busy." } }) + say("More words"))],
  ["The House line is unavailable.", () => new Response(data({ error: {} }))],
])("ends with %j: %#", async (expected, answer) => {
  const { reply, failure } = await ask(answer());
  expect(failure ?? reply).toBe(expected);
});

it("shows what came before a failure, and nothing more after a lost connection", async () => {
  const told = await ask(new Response(say("Half a reply") + data({ error: { message: "Busy." } })));
  expect(told.text.mock.lastCall).toEqual(["Half a reply"]);

  let isBroken = false;
  const body = new ReadableStream<Uint8Array>({
    pull: (controller) => {
      // The first pull delivers words and the next one breaks the connection.
      if (isBroken) controller.error(new Error("gone"));
      else controller.enqueue(new TextEncoder().encode(say("One two three four five six")));
      isBroken = true;
    },
  });
  const lost = await ask(new Response(body));
  expect(lost.failure).toBe("gone");
  // A lost connection abandons the pacer after its first word, whereas an error sent within the
  // stream lets it show everything received.
  expect(lost.text.mock.lastCall).toEqual(["One"]);
});

it("tells once of a House that has fallen silent, not of one that is slow", async () => {
  let controller: ReadableStreamDefaultController<Uint8Array> | undefined;
  const body = new ReadableStream<Uint8Array>({
    start: (given) => {
      controller = given;
    },
  });
  fetchMock.mockResolvedValue(new Response(body));
  const onTimeout = vi.fn();
  const reply = streamConsoleReply("", { messages: [] }, vi.fn(), vi.fn(), vi.fn(), { onTimeout });
  // Three pauses of 179 seconds exceed the limit of 180 together, but each chunk starts the count
  // again.
  for (const piece of ["One ", "two ", "three"]) {
    await vi.advanceTimersByTimeAsync(CONSOLE_IDLE_TIMEOUT_MS - 1000);
    controller?.enqueue(new TextEncoder().encode(say(piece)));
    await vi.advanceTimersByTimeAsync(0);
  }
  expect(onTimeout).not.toHaveBeenCalled();
  // Three limits of silence give one call, because only a new chunk sets the timer again.
  await vi.advanceTimersByTimeAsync(3 * CONSOLE_IDLE_TIMEOUT_MS);
  expect(onTimeout).toHaveBeenCalledOnce();
  // The timeout merely reports: the stream is still read, and the reply comes in full.
  controller?.close();
  await vi.runAllTimersAsync();
  expect(await reply).toBe("One two three");
});
