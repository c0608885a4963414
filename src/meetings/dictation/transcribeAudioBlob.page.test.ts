/*
 * Puts recordings through `transcribeAudioBlob` with the House's answer stood in. The answers
 * cover split, broken and empty streams, errors within a stream and a failing status, and a
 * stubbed `fetch` that never answers tells a timeout from a call-off.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { standInHouse } from "../../session/standInHouse";
import { transcribeAudioBlob } from "./transcribeAudioBlob";

beforeEach(() => {
  vi.spyOn(console, "error").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const recording = new Blob(["speech"], { type: "audio/webm;codecs=opus" });
const answer = (body: BodyInit, status = 200) =>
  standInHouse({ "POST /ai/stream": () => new Response(body, { status }) });

/** A reply in pieces that cut through lines and letters. */
function inPieces(text: string, size: number) {
  // The cuts are made in bytes: "–" takes three in UTF-8 and each Arabic letter two, so a piece of
  // 5 can end inside a letter.
  const bytes = new TextEncoder().encode(text);
  return new ReadableStream({
    start(controller) {
      for (let at = 0; at < bytes.length; at += size) controller.enqueue(bytes.slice(at, at + size));
      controller.close();
    },
  });
}

test("the recording's words are added to the text", async () => {
  // A delta may be a record with `text` or a bare string. The broken line is passed over, and
  // "[DONE]" doesn't end the reading: "ld" after it still completes "world".
  const lines = [
    "event: delta",
    'data: {"delta":{"text":"wor"}}',
    "data: {broken",
    "data: [DONE]",
    'data: {"delta":"ld – مرحبا "}',
    "",
  ];
  const sent = answer(inPieces(lines.join("\n"), 5));
  let text = "  Hello ";
  const result = await transcribeAudioBlob(recording, (update) => {
    text = typeof update === "string" ? update : update(text);
  });
  expect(result).toEqual({ ok: true, transcript: "world – مرحبا" });
  expect(text).toBe("Hello world – مرحبا");
  expect(sent[0]?.body).toMatchObject({
    purpose: "transcribe",
    stream: true,
    tools: false,
    messages: [
      {
        role: "user",
        content: [
          { type: "text" },
          { type: "audio", source: { type: "base64", media_type: "audio/webm", data: btoa("speech") } },
        ],
      },
    ],
  });
});

test("a recording without words leaves the text alone", async () => {
  answer("data: [DONE]\n");
  const setText = vi.fn();
  expect(await transcribeAudioBlob(new Blob(["hum"]), setText)).toEqual({ ok: false, transcript: "" });
  expect(setText).not.toHaveBeenCalled();
});

// An error counts even after words: "Hel" is dropped and the call rejects. An error without a
// message gets the general sentence.
test.each([
  ['data: {"delta":{"text":"Hel"}}\ndata: {"error":{"message":"Too noisy."}}\n', 200, "Too noisy."],
  ['data: {"error":true}\n', 200, "Transcription failed"],
  ["", 503, "The House could not complete that request (503)."],
])("the answer %j fails", async (body, status, message) => {
  answer(body, status);
  await expect(transcribeAudioBlob(recording)).rejects.toThrow(message);
});

test("only the member calls it off; an answer that takes too long is a failure", async () => {
  vi.stubGlobal("fetch", async (_address: string, { signal }: RequestInit) => {
    // A signal that is already aborted fires no further event, so without this check the promise
    // would hang.
    signal?.throwIfAborted();
    return new Promise((_resolve, reject) => signal?.addEventListener("abort", () => reject(signal.reason)));
  });
  // No caller's signal is given here, so the abort at 20 ms can only be the time limit, and it
  // rejects.
  await expect(transcribeAudioBlob(recording, undefined, { timeoutMs: 20 })).rejects.toThrow();
  const calledOff = new AbortController();
  const asked = transcribeAudioBlob(recording, undefined, { signal: calledOff.signal });
  setTimeout(() => calledOff.abort(), 20);
  expect(await asked).toEqual({ ok: false, aborted: true, transcript: "" });
});
