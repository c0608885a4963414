/*
 * Runs dictation end to end against a house opened anew before each test: live over the voice
 * socket, and recorded through the AI stream. connect() signs a socket in and gathers the frames
 * that come back; a test then waits for a type of frame before it compares the list. Orders placed
 * at the Desk are used up in turn, one for an utterance or a recording.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { openTestHouse, type TestHouse } from "../../testHouse";

let house: TestHouse;
let token: string;
beforeEach(async () => {
  house = await openTestHouse();
  token = await house.signIn("ZQ-LAYLA-FAMILY");
});
afterEach(() => house.close());

/** An open socket, and what the House says on it. */
async function connect() {
  const frames: { type: string; text?: string; code?: string }[] = [];
  // The listener is attached in onInit, before the socket is handed over, so that an early frame
  // is not missed.
  const socket = await house.app.injectWS(
    "/api/ws/voice/transcribe",
    {},
    { onInit: (opened) => opened.on("message", (data) => frames.push(JSON.parse(String(data)))) },
  );
  const say = (frame: object) => socket.send(JSON.stringify(frame));
  // Frames arrive in their own time, hence the polling. It also passes at once when a frame of
  // that type came earlier.
  const heard = (type: string) => expect.poll(() => frames.map((frame) => frame.type)).toContain(type);
  say({ type: "auth", protocol_version: 1, token });
  await heard("ready");
  return { socket, frames, say, heard };
}

/** Seconds of a loud tone, or of silence, in frames of 40 ms. */
const sound = (seconds: number, sample = 8000) =>
  Array.from({ length: seconds * 25 }, () => Buffer.from(new Int16Array(640).fill(sample).buffer));

test("words come one by one with the sound, and the rest at the stop", async () => {
  const { socket, frames, say, heard } = await connect();
  say({ type: "start", utterance_id: "u1" });
  for (const frame of [...sound(2, 0), ...sound(1)]) socket.send(frame);
  say({ type: "stop", utterance_id: "u1", discard_late: false });
  await heard("utterance_done");
  // One loud second is 25 frames of 1,280 bytes. At 0.35 seconds a word that makes 2.86 words, so
  // three are begun, each with an interim frame, and the stop settles them as the fourth text. The
  // silence before the first sound doesn't count.
  expect(frames.map(({ text }) => text).filter(Boolean)).toEqual(["I", "I am", "I am looking", "I am looking"]);
});

/** What the House makes of a recording. */
async function transcribe(): Promise<string> {
  const recording = { type: "audio", source: { type: "base64", media_type: "audio/webm", data: "c291bmQ=" } };
  const reply = await house.app.inject({
    method: "POST",
    url: "/api/ai/stream",
    headers: { authorization: `Bearer ${token}` },
    payload: { purpose: "transcribe", messages: [{ role: "user", content: [recording] }] },
  });
  return reply.body;
}

test("the Desk orders the next words, silence or a refusal, live or recorded", async () => {
  const { frames, say, heard } = await connect();
  const orders = [{ text: "Good morning." }, {}, { refuse: "provider_unavailable" }];
  // The orders must be in place before the first start, since hearUtterance takes its order as it
  // begins.
  for (const order of orders) await house.atDesk("/dictation/next", order);
  for (const utterance_id of ["u1", "u2", "u3"]) {
    say({ type: "start", utterance_id });
    // With discard_late the route drops u3 without calling stop(), so no utterance_done follows
    // its error.
    say({ type: "stop", utterance_id, discard_late: utterance_id === "u3" });
  }
  await heard("error");
  expect(frames.slice(1)).toMatchObject([
    { type: "listening", utterance_id: "u1" },
    { type: "final", utterance_id: "u1", text: "Good morning." },
    { type: "utterance_done", utterance_id: "u1" },
    { type: "listening", utterance_id: "u2" },
    { type: "utterance_done", utterance_id: "u2" },
    { type: "error", utterance_id: "u3", code: "provider_unavailable", fallback: true },
  ]);

  for (const order of orders) await house.atDesk("/dictation/next", order);
  expect(await transcribe()).toContain('{"delta":{"text":"Good morning."}}');
  expect(await transcribe()).toBe("data: [DONE]\n\n");
  expect(await transcribe()).toContain('{"error":{"message":');
  // The three orders are used up, so this recording gets the first sentence of the standard
  // speech.
  expect(await transcribe()).toContain("villa");
});
