import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { type AiReplyOptions, streamAiReply } from "./streamAiReply";

const fetchMock = vi.fn<typeof fetch>();
const MESSAGES = [{ role: "user" as const, content: "What sells in the Marina?" }];

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("fetch", fetchMock);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  fetchMock.mockReset();
});

/** A body that delivers the given chunks, then ends, or does what `end` says. */
function bodyOf(
  chunks: (string | Uint8Array)[],
  end = (controller: ReadableStreamDefaultController) => controller.close(),
) {
  const waiting = chunks.map((chunk) => (typeof chunk === "string" ? new TextEncoder().encode(chunk) : chunk));
  return new ReadableStream<Uint8Array>({
    pull(controller) {
      const chunk = waiting.shift();
      if (chunk) controller.enqueue(chunk);
      else end(controller);
    },
  });
}

async function ask(options: AiReplyOptions = {}, system?: string) {
  const shown: string[] = [];
  const outcome = streamAiReply(MESSAGES, (text) => shown.push(text), options, system).then(
    (reply) => ({ reply, failure: null }),
    (failure: Error) => ({ reply: null, failure }),
  );
  await vi.runAllTimersAsync();
  return { ...(await outcome), shown };
}

function say(text: string): string {
  return `data: ${JSON.stringify({ delta: { text } })}\n`;
}

describe("streamAiReply", () => {
  it("sends only what it was given", async () => {
    fetchMock.mockImplementation(async () => new Response(say("Hello.")));
    await ask({ conversationId: "", context: { turnSource: undefined }, surface: "client-concierge" }, "Be brief.");
    await ask({ conversationId: "c1", context: { explicitPanel: true }, system: "Be kind." }, "Be brief.");

    const [first, second] = fetchMock.mock.calls.map(([, request]) => request);
    expect(JSON.parse(String(first?.body))).toEqual({
      messages: MESSAGES,
      system: "Be brief.",
      surface: "client-concierge",
    });
    expect(first?.headers).toEqual({ "Content-Type": "application/json", Authorization: "Bearer " });
    expect(JSON.parse(String(second?.body))).toEqual({
      messages: MESSAGES,
      system: "Be kind.",
      conversation_id: "c1",
      context: { explicitPanel: true },
    });
  });

  it("sends photos in pieces that together are the same request", async () => {
    fetchMock.mockImplementation(async () => new Response("", { status: 503 }));
    // In one of the two, a cut goes through an emoji.
    const messages = ["", "."].map((start) => ({ role: "user" as const, content: `${start}${'🙂"'.repeat(200_000)}` }));
    await streamAiReply(messages, () => {}, {}, "Be brief.").catch(() => {});
    const body = fetchMock.mock.lastCall?.[1]?.body;
    if (!(body instanceof Blob)) throw new Error("It went out as one text.");
    // A difference of so many letters would take minutes to print.
    expect(JSON.stringify(JSON.parse(await body.text())) === JSON.stringify({ messages, system: "Be brief." })).toBe(
      true,
    );
  });

  it("reads the same events however the network cuts them", async () => {
    const stream = [
      ": a comment\r\n",
      "event: ui_directive\n",
      'data: {"type":"open_panel"}\n',
      'data:{"ui_directive":{"type":"progress"},"delta":{"text":"hidden"}}\n',
      "\n",
      'data: {"delta":{"text":"Dubai – "},"tool":{"name":"web_search"}}\r\n',
      'data: {"delta":{"text":""},"text":"never"}\n',
      ' data: {"text":"indented"}\n',
      "data: {broken\n",
      "  event: ui_directive\n",
      'data: {"type":"inline_card"}\n',
      "\n",
      'data: {"text":"مرحبا"}\n',
      "data:[DONE] \n",
      'data: {"text":"too late"}\n',
    ].join("");
    const bytes = new TextEncoder().encode(stream);
    for (const size of [1, 7, bytes.length]) {
      const chunks = Array.from({ length: Math.ceil(bytes.length / size) }, (_, index) =>
        bytes.slice(index * size, (index + 1) * size),
      );
      const onUiDirective = vi.fn();
      const onTool = vi.fn();
      fetchMock.mockResolvedValue(new Response(bodyOf(chunks)));
      const { reply, shown } = await ask({ onUiDirective, onTool });
      expect(reply).toBe("Dubai – مرحبا");
      expect(shown.at(-1)).toBe(reply);
      expect(onUiDirective.mock.calls).toEqual([
        [{ type: "open_panel" }],
        [{ type: "progress" }],
        [{ type: "inline_card" }],
      ]);
      expect(onTool.mock.calls).toEqual([[{ name: "web_search" }]]);
    }
  });

  it("hangs up when the stream says that it is done", async () => {
    const cancel = vi.fn();
    const body = new ReadableStream({
      start: (controller) => controller.enqueue(new TextEncoder().encode(`${say("Hello.")}data: [DONE]\n`)),
      cancel,
    });
    fetchMock.mockResolvedValue(new Response(body));
    expect((await ask()).reply).toBe("Hello.");
    expect(cancel).toHaveBeenCalled();
  });

  it.each([
    [() => new Response("", { status: 401 }), "Session expired — please sign in again."],
    [() => new Response("", { status: 503 }), "stream failed (503)"],
    [() => new Response(null, { status: 200 }), "stream failed (200)"],
    [
      () => new Response('data: {"ui_directive":{"type":"progress"}}\ndata: {"error":{"message":"x"}}\n'),
      "empty stream",
    ],
  ])("fails with a reason: %#", async (answer, message) => {
    fetchMock.mockResolvedValue(answer());
    expect((await ask()).failure?.message).toBe(message);
  });

  it("reveals nothing more once the network has failed", async () => {
    const lost = new TypeError("network error");
    fetchMock.mockResolvedValue(
      new Response(bodyOf([say("one two three four five six")], (controller) => controller.error(lost))),
    );
    const shown: string[] = [];
    await expect(streamAiReply(MESSAGES, (text) => shown.push(text))).rejects.toBe(lost);
    const before = [...shown];
    await vi.runAllTimersAsync();
    expect(before.length).toBeGreaterThan(0);
    expect(shown).toEqual(before);
  });

  it.each(["while the House writes", "after its last word"])("stops at the member's word: %s", async (moment) => {
    const stop = new AbortController();
    const isWriting = moment === "while the House writes";
    fetchMock.mockResolvedValue(
      new Response(
        bodyOf([say("one two three four five six")], (controller) => {
          if (isWriting) stop.signal.addEventListener("abort", () => controller.error(stop.signal.reason));
          else controller.close();
        }),
      ),
    );
    const shown: string[] = [];
    const reply = streamAiReply(MESSAGES, (text) => shown.push(text), stop.signal);
    const outcome = expect(reply).rejects.toMatchObject({ name: "AbortError" });
    await vi.advanceTimersByTimeAsync(30);
    stop.abort("any reason");
    await vi.runAllTimersAsync();
    await outcome;
    expect(shown).toEqual(["one", "one two"]);
  });
});
