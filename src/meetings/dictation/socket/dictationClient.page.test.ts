import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { clearAllClientSessionCaches } from "../../../session/sessionCaches";
import { storeToken } from "../../../session/sessionStore";
import { createDictationWsManager } from "./dictationClient";
import { dictationWsUrl } from "./dictationSocketAddress";
import { type StandInSocket, standInSockets } from "./standInSocket";

let sockets: StandInSocket[];
let isHidden = false;
let client: ReturnType<typeof createDictationWsManager>;
const newest = () => sockets.at(-1) as StandInSocket;

beforeEach(() => {
  // Comes before the client is made, for the client takes Date.now at its making and would
  // otherwise go by the real clock while its timers run on the fake one.
  vi.useFakeTimers();
  sockets = standInSockets();
  isHidden = false;
  storeToken("token");
  client = createDictationWsManager({ jitterFn: (delay) => delay, isDocumentHidden: () => isHidden });
});
afterEach(() => {
  // Clears the client's timers while the fake ones still stand, and takes its listeners off the
  // document, where the next test's visibilitychange would still reach them.
  client.disconnect();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Begins an utterance and notes what its owner hears of it. */
function speak(utteranceId = "u1") {
  // Filled before startUtterance returns when no socket can be opened, so it has to exist by then.
  const heard: unknown[] = [];
  const started = client.startUtterance({
    utteranceId,
    onListening: () => heard.push("listening"),
    onInterim: (text) => heard.push(["interim", text]),
    onFinal: (text) => heard.push(["final", text]),
    onUtteranceDone: () => heard.push("done"),
    onError: ({ code, message }) => heard.push([code, message]),
    onFallback: ({ code, message }) => heard.push(["fallback", code, message]),
  });
  return { started, heard };
}

test.each([
  ["https://house.example/api/", "wss://house.example/api/ws/voice/transcribe"],
  ["ws://localhost:1/", "ws://localhost:1/ws/voice/transcribe"],
  ["/api", `${location.origin.replace("http", "ws")}/api/ws/voice/transcribe`],
])("the socket of %s is %s", (base, address) => expect(dictationWsUrl(base)).toBe(address));

test("what is said before the House is ready follows the start, the newest four seconds of it", () => {
  const { heard } = speak();
  // Each frame is a byte longer than the one before, which tells them apart below. The last four
  // come to 128,010 bytes, over the limit, so the older ones go and 32,002 to 32,004 stay.
  for (let second = 0; second < 5; second += 1) client.sendPcmFrame("u1", new ArrayBuffer(32_000 + second));
  // Over the limit all by itself: it is refused before it is held, and so pushes out none of the
  // others.
  expect(client.sendPcmFrame("u1", new ArrayBuffer(130_000))).toBe(false);
  newest().accept();
  client.sendPcmFrame("u1", new ArrayBuffer(1280));
  newest().bufferedAmount = 600_000;
  expect(client.sendPcmFrame("u1", new ArrayBuffer(1280))).toBe(false);

  expect(newest().sent[0]).toEqual({ type: "auth", protocol_version: 1, token: "token" });
  expect(newest().kinds()).toEqual(["auth", "start", 32_002, 32_003, 32_004, 1280]);

  newest().say({ type: "listening", utterance_id: "u1" });
  newest().say({ type: "interim", utterance_id: "u1", text: "Hel" });
  newest().say({ type: "interim", utterance_id: "u0", text: "of another" });
  newest().dispatchEvent(new MessageEvent("message", { data: "{broken" }));
  newest().say({ type: "final", utterance_id: "u1", text: "Hello" });
  // A plain stop keeps the utterance until utterance_done, so "there" still arrives; after that
  // nobody is left to hear "too late".
  client.stopUtterance("u1");
  newest().say({ type: "final", utterance_id: "u1", text: "there" });
  newest().say({ type: "utterance_done", utterance_id: "u1" });
  newest().say({ type: "final", utterance_id: "u1", text: "too late" });
  expect(heard).toEqual(["listening", ["interim", "Hel"], ["final", "Hello"], ["final", "there"], "done"]);
  expect(newest().sent.at(-1)).toEqual({ type: "stop", utterance_id: "u1", discard_late: false });
});

test("the House hears once in fifteen seconds which words may come", () => {
  // The thirty entries make 15 distinct names once trimmed, "Villa 0" to "Villa 14", and those
  // with a "b" make 15 more. The empty entry falls away, and of the 30 the first 24 are sent.
  const names = Array.from({ length: 30 }, (_, at) => ` Villa ${at >> 1} `);
  expect(client.warmup({ contextSymbols: ["", ...names, ...names.map((name) => `${name}b`)] })).toBe(true);
  newest().accept();
  const [, warmup] = newest().sent;
  expect(warmup).toMatchObject({ type: "warmup", language_codes: [] });
  expect((warmup as { context_symbols: string[] }).context_symbols).toHaveLength(24);
  // The gap counts from when the House was told, not from the call: refused at 10 seconds, allowed
  // at exactly 15.
  vi.advanceTimersByTime(10_000);
  expect(client.warmup()).toBe(false);
  vi.advanceTimersByTime(5000);
  expect(client.warmup()).toBe(true);
  expect(newest().kinds()).toEqual(["auth", "warmup", "warmup"]);
});

const lost = ["connection_lost", "Voice connection interrupted — transcript preserved."];
const handedBack = ["fallback", "ws_unavailable", "Switching to standard transcription."];

test.each([
  { when: "breaks before a word came", code: 1006, hears: handedBack },
  { when: "breaks after words came", code: 1006, words: true, hears: lost },
  { when: "breaks after the stop", code: 1006, words: true, stopped: true, hears: "done" },
  { when: "refuses the session after the stop", code: 4401, words: true, stopped: true, hears: "done" },
  {
    when: "refuses the session after words came",
    code: 4401,
    words: true,
    hears: ["unauthorized", "Session authentication expired."],
  },
  {
    when: "is switched off",
    code: 4403,
    hears: ["fallback", "ws_unavailable", "Voice dictation is unavailable."],
  },
])("a socket that $when", ({ code, words, stopped, hears }) => {
  const { heard } = speak();
  newest().accept();
  if (words) newest().say({ type: "interim", utterance_id: "u1", text: "Hello" });
  if (stopped) client.stopUtterance("u1");
  newest().breakOff(code);
  expect(heard.at(-1)).toEqual(hears);
  // The first wait is 500 milliseconds. After 1006 the line is still wanted and a second socket
  // opens; 4401 and 4403 are refusals, and none follows.
  vi.advanceTimersByTime(500);
  expect(sockets).toHaveLength(code === 1006 ? 2 : 1);
});

test.each([
  [{ code: "provider_unavailable" }, ["fallback", "provider_unavailable", "Switching to standard transcription."]],
  [{ fallback: true, message: "Busy." }, ["fallback", "dictation_error", "Busy."]],
  [{ code: 7, utterance_id: "u1" }, ["7", "Voice transcription encountered an error."]],
  [{ code: "x", utterance_id: "u0" }, undefined],
])("the error %j before a word came", (error, hears) => {
  const { heard } = speak();
  newest().accept();
  newest().say({ type: "error", ...error });
  expect(heard.at(-1)).toEqual(hears);
});

test("a lost socket comes back at growing intervals, and at once when the member returns to the page", () => {
  client.engage();
  newest().accept();
  const waits = [500, 1000, 2000, 5000, 15_000, 15_000];
  for (const [lostBefore, wait] of waits.entries()) {
    // No socket after the first is accepted, so the count of attempts goes on growing; the wait
    // stays at 15 seconds once it gets there.
    newest().breakOff();
    vi.advanceTimersByTime(wait - 1);
    expect(sockets).toHaveLength(lostBefore + 1);
    vi.advanceTimersByTime(1);
    expect(sockets).toHaveLength(lostBefore + 2);
  }
  newest().breakOff();
  document.dispatchEvent(new Event("visibilitychange"));
  // The return to the page doesn't sit out the wait: the first socket, six reconnects and this one
  // make eight.
  expect(sockets).toHaveLength(waits.length + 2);
});

test("a House that never answers is asked once, and no utterance waits for it", () => {
  client.engage();
  newest().breakOff();
  vi.advanceTimersByTime(60_000);
  expect(sockets).toHaveLength(1);
  const { heard } = speak();
  // Had the House been ready once, a first failed start would be forgiven and the utterance kept.
  newest().breakOff();
  expect(heard).toEqual([handedBack]);
  vi.advanceTimersByTime(60_000);
  expect(sockets).toHaveLength(2);
});

test("an utterance that is called off isn't heard of again", () => {
  const { heard } = speak();
  client.stopUtterance("u1", { discardLate: true });
  newest().accept();
  expect(newest().kinds()).toEqual(["auth"]);
  speak("u2");
  speak("u3");
  newest().say({ type: "final", utterance_id: "u2", text: "late" });
  expect(newest().kinds()).toEqual(["auth", "start", "stop", "start"]);
  expect(newest().sent[2]).toEqual({ type: "stop", utterance_id: "u2", discard_late: true });
  expect(heard).toEqual([]);
});

test("an old socket is replaced while nobody speaks, a resting one is closed, sooner on a hidden page", () => {
  client.engage();
  newest().accept();
  vi.advanceTimersByTime(175_000);
  expect(newest().kinds()).toEqual(["auth", ...Array(7).fill("ping")]);
  client.engage();
  // By 225 seconds its age has passed the limit; the old socket is closed and the next one opened
  // in the same step.
  vi.advanceTimersByTime(50_000);
  expect(sockets[0]?.closedWith).toBe("pre_timeout_rotate");
  expect(sockets).toHaveLength(2);

  newest().accept();
  isHidden = true;
  // The running idle timer was set for a visible page; the event sets it anew with the shorter
  // time.
  document.dispatchEvent(new Event("visibilitychange"));
  vi.advanceTimersByTime(30_000);
  expect(newest().closedWith).toBe("idle");
  expect(client.getState()).toBe("disconnected");
});

test("a renewed session gets a socket of its own, and the end of the session closes it", () => {
  speak();
  newest().accept();
  storeToken("renewed");
  // u1 is called off first. u2 hasn't started when the old socket goes, so it isn't lost but waits
  // for the new one.
  const { heard } = speak("u2");
  expect(sockets[0]?.closedWith).toBe("identity_changed");
  newest().accept();
  expect(newest().sent[0]).toMatchObject({ token: "renewed" });

  clearAllClientSessionCaches();
  expect(newest().closedWith).toBe("logout");
  expect(client.getActiveUtteranceId()).toBeUndefined();
  expect(heard).toEqual([]);
  expect(speak("u3")).toMatchObject({
    started: false,
    heard: [["fallback", "ws_unavailable", "Live voice endpoint unavailable."]],
  });
  expect(sockets).toHaveLength(2);
});
