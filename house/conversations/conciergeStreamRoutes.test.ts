/*
 * Checks the concierge's stream end to end: a reply is ordered at the desk, then asked for over
 * HTTP as a signed-in member. The helpers read the raw bytes and put the spoken text together
 * again from the events. One test covers a reply that arrives whole, the other one that breaks off
 * or stalls.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { openTestHouse, type TestHouse } from "../testHouse";

let house: TestHouse;
let address: string;
let token: string;
// Each test gets its own house, so replies ordered in one can't answer another. Port 0 lets the
// system choose a free port.
beforeEach(async () => {
  house = await openTestHouse();
  address = await house.app.listen({ port: 0, host: "127.0.0.1" });
  token = await house.signIn("ZQ-LAYLA-FAMILY");
});
afterEach(() => house.close());

const order = async (payload: object) =>
  expect((await house.desk.inject({ method: "POST", url: "/concierge/next", payload })).statusCode).toBe(200);

const ask = (words: string, signal?: AbortSignal) =>
  fetch(`${address}/api/ai/stream`, {
    method: "POST",
    signal,
    headers: { authorization: `Bearer ${token}`, "content-type": "application/json" },
    body: JSON.stringify({ messages: [{ role: "user", content: words }] }),
  });

/** Reads until the stream ends or breaks. */
async function received(reply: Response) {
  // Bytes are joined before they are decoded, since a chunk may end inside a character such as “
  // or 🏝.
  const chunks: Buffer[] = [];
  try {
    for await (const chunk of reply.body ?? []) chunks.push(Buffer.from(chunk));
    return { text: Buffer.concat(chunks).toString(), chunks, broken: false };
  } catch {
    return { text: Buffer.concat(chunks).toString(), chunks, broken: true };
  }
}

/**
 * Takes only whole lines with a JSON object: "[DONE]" and a line that was cut off don't match, and
 * events without a delta add nothing.
 */
const said = (stream: string) =>
  Array.from(stream.matchAll(/^data: (\{.*\})$/gm), ([, json = ""]) => JSON.parse(json).delta?.text ?? "").join("");

test("the concierge says exactly what it was told, once, whatever the pieces", async () => {
  const text = 'Ja — “vier” 🏝 Villen.\n\n§NEXT§ {"questions": ["And the prices there?"]}';
  await order({ text, pieces: [1, 20, 3], chunk_bytes: 7, pace_ms: 0, events: [{ meta: { activity: "Reading" } }] });
  const { text: stream } = await received(await ask("Which villas?"));
  expect(said(stream)).toBe(text);
  expect(stream).toMatch(/^data: \{"meta":\{"activity":"Reading"\}\}\n\n/);
  expect(stream.endsWith("data: [DONE]\n\n")).toBe(true);
  // An order without text lets the House compose the answer, which shows that the first text was
  // used up.
  await order({ pace_ms: 0 });
  expect(said((await received(await ask("Which villas?"))).text)).not.toContain("vier");
});

test("a reply breaks off in the middle of a chunk, or stalls until the page gives up", async () => {
  await order({ text: "Four villas stand by the sea.", break_after: 12, pace_ms: 0 });
  const broken = await received(await ask("Which villas?"));
  expect(broken.broken).toBe(true);
  expect(said(broken.text)).toBe("Four villas ");
  // No line break at the end means that the stream was cut inside an event, not between two.
  expect(broken.text.endsWith("\n")).toBe(false);

  await order({ text: "Four villas stand by the sea.", stall_after: 12, pace_ms: 0 });
  const leaving = new AbortController();
  const stalled = await ask("Which villas?", leaving.signal);
  const reader = stalled.body?.pipeThrough(new TextDecoderStream()).getReader();
  let stream = "";
  // Reads on until all twelve characters of "Four villas " are there, so that the abort meets a
  // stream that has stalled.
  while (said(stream).length < 12) stream += (await reader?.read())?.value ?? "";
  leaving.abort();
  expect(said(stream)).toBe("Four villas ");
  await expect(reader?.read()).rejects.toThrow();
});
