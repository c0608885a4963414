/*
 * Drives live voice from end to end over injected sockets: connect signs in, opens a socket and
 * collects its frames, and the tests send sound and wait for frames by their type. The sound is
 * merely loud or silent samples, so a test orders the words that dictation shall yield at
 * /dictation/next before it sends them. Each test has a house of its own, opened before it and
 * closed after it.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { openTestHouse, type TestHouse } from "../testHouse";

let house: TestHouse;
beforeEach(async () => {
  house = await openTestHouse();
});
afterEach(() => house.close());

type Frame = { type: string; [member: string]: unknown };

/** An open socket, and what the House says on it: its speech piece by piece. */
async function connect(code: string, path: string) {
  const token = await house.signIn(code);
  const frames: Frame[] = [];
  const socket = await house.app.injectWS(
    `/api${path}`,
    {},
    {
      // Listens before the connection is open, so that no early frame is missed.
      onInit: (opened) =>
        opened.on("message", (data, isBinary) => frames.push(isBinary ? { type: "speech" } : JSON.parse(String(data)))),
    },
  );
  // Listens from the start, so that a close which comes before a test awaits it still resolves
  // with its code.
  const closed = new Promise<number>((resolve) => socket.on("close", resolve));
  const say = (frame: object) => socket.send(JSON.stringify(frame));
  // Looks through all frames since the socket opened, so a type that came once satisfies each
  // later wait for it.
  const hears = (type: string) => expect.poll(() => frames.map((frame) => frame.type)).toContain(type);
  say({ type: "auth", protocol_version: 1, token, mode: "real_estate" });
  return { socket, token, frames, closed, say, hears };
}

/** Frames of 40 ms. */
const sound = (count: number, sample: number) =>
  Array.from({ length: count }, () => Buffer.from(new Int16Array(640).fill(sample).buffer));
/**
 * One second of each. A turn begins with the 4th loud frame and ends with the 20th silent one; the
 * last five change nothing.
 */
const spoken = [...sound(25, 4000), ...sound(25, 0)];

const MEMBERS = "/workspace/voice/session";

test("a spoken wish is written down, filed and answered in speech, which falls silent when spoken over", async () => {
  const { socket, token, frames, hears } = await connect("ZQ-DANIEL-CREEK", MEMBERS);
  await hears("ready");
  const wish = "I want to buy a villa. On the Palm.";
  await house.atDesk("/dictation/next", { text: wish });
  for (const frame of spoken) socket.send(frame);
  await hears("turn_complete");
  expect(frames).toContainEqual({ type: "transcript", who: "user", text: wish });
  // A piece holds at most 12,000 bytes, a quarter of a second, so more than ten mean over 2.5
  // seconds of speech.
  expect(frames.filter(({ type }) => type === "speech").length).toBeGreaterThan(10);
  const recorded = frames.find(({ type }) => type === "mandate_recorded");
  const headers = { authorization: `Bearer ${token}` };
  const mandates = await house.app.inject({ url: "/api/client/mandates/CL-1003", headers });
  expect(mandates.json()).toMatchObject([{ id: recorded?.mandate_id, brief: wish }]);

  // Four loud frames are the fewest that interrupt. They arrive while the answer would still be
  // playing.
  for (const frame of sound(4, 4000)) socket.send(frame);
  await hears("interrupted");
});

test("a home that is only mentioned is nobody's wish", async () => {
  const { socket, frames, hears } = await connect("ZQ-DANIEL-CREEK", MEMBERS);
  await hears("ready");
  await house.atDesk("/dictation/next", { text: "My brother lives in a villa on the Palm." });
  for (const frame of spoken) socket.send(frame);
  await hears("turn_complete");
  // A wish is filed before turn_complete is sent, so by now it would show.
  expect(frames.some(({ type }) => type === "mandate_recorded")).toBe(false);
});

test("the House's own people talk on their socket, in writing too, and file nothing", async () => {
  const { say, frames, hears } = await connect("ZQ-NADIA-DESK", "/voice/session");
  // This socket says "ready" on a start frame, whereas the members' one does so on opening.
  say({ type: "start" });
  await hears("ready");
  await house.atDesk("/dictation/next", { text: "A villa on the Palm." });
  for (const frame of spoken) say({ type: "audio", data: frame.toString("base64") });
  await hears("turn_complete");
  say({ type: "text", text: "Thank you", persist: true });
  // The first turn's frame would satisfy hears, so the second is counted.
  await expect.poll(() => frames.filter(({ type }) => type === "turn_complete")).toHaveLength(2);
  expect(frames.filter(({ who }) => who === "desk").map(({ text }) => text)).toEqual([
    expect.stringMatching(/^I have heard you/),
    expect.stringMatching(/^With pleasure/),
  ]);
  say({ type: "text", text: "Mark ZQ 2101 reserved" });
  await hears("approval");
  expect(frames.find(({ type }) => type === "approval")).toMatchObject({ status: "approval_required" });
  expect(await (await connect("ZQ-DANIEL-CREEK", "/voice/session")).closed).toBe(4403);
});

test("the Desk refuses the next words, and switches live voice off, also for those who talk", async () => {
  const { socket, closed, hears } = await connect("ZQ-DANIEL-CREEK", MEMBERS);
  await hears("ready");
  await house.atDesk("/dictation/next", { refuse: "provider_unavailable" });
  for (const frame of spoken) socket.send(frame);
  await hears("error");
  await house.atDesk("/live-voice", { on: false });
  // One frame is enough: the switch is looked up with each sound that arrives.
  socket.send(spoken[0] as Buffer);
  expect(await closed).toBe(4404);
  expect(await (await connect("ZQ-DANIEL-CREEK", MEMBERS)).closed).toBe(4404);
});
