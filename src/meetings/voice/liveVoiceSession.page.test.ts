import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { storeToken } from "../../session/sessionStore";
import { endSpeaking } from "../capture/speaking";
import { type StandInSocket, standInSockets } from "../dictation/socket/standInSocket";
import { type LiveVoiceOptions, LiveVoiceSession } from "./liveVoiceSession";

let sockets: StandInSocket[];
let microphones: MediaStream[];
let heard: unknown[];
let talk: LiveVoiceSession;
/**
 * Looked up at each call: after a second `start` it means the new socket, so a test that needs the
 * former one must keep it first.
 */
const newest = () => sockets.at(-1) as StandInSocket;
const isListening = () =>
  microphones
    .at(-1)
    ?.getTracks()
    .some(({ readyState }) => readyState === "live") ?? false;

beforeEach(() => {
  storeToken("token");
  sockets = standInSockets();
  microphones = [];
  heard = [];
  // Bound before the spy replaces it; otherwise the mock would call itself without end.
  const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
  vi.spyOn(navigator.mediaDevices, "getUserMedia").mockImplementation(async (asked) => {
    const microphone = await open(asked);
    microphones.push(microphone);
    return microphone;
  });
  talk = new LiveVoiceSession({
    onStatusChange: (status) => heard.push(status),
    // A sentence stands alone when the member may go on in text, and in a pair with "no text" when
    // `fallback` is false.
    onError: (sentence, fallback) => heard.push(fallback ? sentence : ["no text", sentence]),
    onTranscript: ({ who, text }) => heard.push(`${who}: ${text}`),
    onTool: ({ run_id, tool, web_results }) => heard.push([run_id, tool, web_results]),
    onMandateRecorded: () => {
      throw new Error("A host that fails");
    },
    onClosed: () => heard.push("closed"),
  });
});
afterEach(() => {
  talk.stop();
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/** A talk that the House has begun to hear. */
async function begin(options?: LiveVoiceOptions) {
  talk.start(options);
  newest().accept();
  await vi.waitFor(() => expect(talk.status).toBe("listening"));
}

/** So many milliseconds of the House's speech. */
const speech = (ms: number) => new ArrayBuffer(ms * 48);

test("the House hears the member once it is ready, answers, and falls silent when it is told to", async () => {
  talk.start({ houseMode: "corporate", convId: "c1" });
  // Status is already "connecting", so this second start returns before it opens a socket.
  talk.start();
  expect(sockets).toHaveLength(1);
  await vi.waitFor(() => expect(isListening()).toBe(true));
  newest().accept();
  await vi.waitFor(() => expect(newest().sent).toContain(1280));
  const ids = { conv_id: "c1", conversation_id: "c1" };
  expect(newest().address).toMatch(/^ws.*\/api\/workspace\/voice\/session$/);
  expect(newest().sent[0]).toEqual({
    type: "auth",
    protocol_version: 1,
    token: "token",
    mode: "corporate",
    save_transcript: false,
    ...ids,
  });

  newest().say({ type: "transcript", role: " USER", text: "Hello" });
  newest().say({ type: "transcript", text: "Good day" });
  newest().say({ type: "transcript", text: "" });
  // Older names fill the fields: `id` becomes `run_id` and `name` becomes `tool`, while
  // `web_results` is null because neither of its names is in the frame.
  newest().say({ type: "tool", id: 7, name: "search", status: "succeeded" });
  newest().say({ type: "audio", data: "no speech!" });
  // A minute of sound is still playing when "turn_complete" comes, so the status stays "speaking"
  // until "interrupted" clears it. The next 50 ms play to their end by themselves, which gives the
  // second "speaking", "listening" pair in the log.
  newest().say(speech(60_000));
  newest().say({ type: "turn_complete" });
  expect(talk.status).toBe("speaking");
  newest().say({ type: "interrupted" });
  newest().say(speech(50));
  await vi.waitFor(() => expect(talk.status).toBe("listening"));
  talk.stop();
  expect(newest().sent.at(-1)).toEqual({ type: "end" });
  // `stop` has aborted the attempt's listeners, so this code adds neither an error nor "closed" to
  // the log.
  newest().breakOff(4401);
  expect(isListening()).toBe(false);
  const answer = ["speaking", "listening"];
  const words = ["you: Hello", "desk: Good day", [7, "search", null]];
  expect(heard).toEqual(["connecting", "listening", ...words, ...answer, ...answer, "idle"]);
});

test("the House's own people have a socket of their own, which takes speech in writing unless it says otherwise", async () => {
  // The role is trimmed and lowercased before the lookup, so " Staff" gets the desk socket, with
  // the token in its address and two opening frames.
  await begin({ role: " Staff", context: { ref: "ZQ-1" } });
  expect(newest().address).toMatch(/\/voice\/session\?t=token$/);
  expect(newest().kinds().slice(0, 2)).toEqual(["auth", "start"]);
  expect(newest().sent[1]).toMatchObject({ active_context: { ref: "ZQ-1" }, context: { ref: "ZQ-1" } });
  await vi.waitFor(() => expect(newest().kinds()).toContain("audio"));
  // A desk talk starts with speech as base64 inside JSON; "pcm16" switches the same attempt to
  // bytes.
  newest().say({ type: "ready", audio_encoding: "pcm16" });
  await vi.waitFor(() => expect(newest().sent).toContain(1280));
});

const SIGN_IN = "Voice session authentication expired — please sign in again.";
const ENDED = "Voice session ended unexpectedly — continue in text.";

test.each<[string, () => void, unknown[]]>([
  ["ends the talk", () => newest().breakOff(1000), ["idle", "closed"]],
  ["doesn't know the session", () => newest().breakOff(4401), ["error", SIGN_IN, "closed"]],
  [
    "has switched live voice off",
    () => newest().breakOff(4404),
    ["error", "Live voice is currently disabled on this desk.", "closed"],
  ],
  ["is gone", () => newest().breakOff(1006), ["error", ENDED, "closed"]],
  [
    "can't be reached",
    () => {
      // The error event has already set the status, so the close after it adds "closed" but no
      // second sentence.
      newest().dispatchEvent(new Event("error"));
      newest().breakOff(1006);
    },
    ["error", "Voice session is unavailable right now — continue in text.", "closed"],
  ],
  [
    "fails, and speaks on",
    () => {
      // The error ends the sound but leaves the socket open: later speech and "listening" change
      // nothing, and there is no "closed".
      newest().say({ type: "error", message: "gemini-2.5-live is  busy.", fallback: false });
      newest().say(speech(500));
      newest().say({ type: "listening" });
    },
    ["error", ["no text", "Zorv Qent Voice is busy."]],
  ],
  [
    "takes no more speech",
    () => {
      // More than the 160,000 bytes allowed to wait, so the next microphone frame gives the talk
      // up. This side closes the socket, hence no "closed".
      newest().bufferedAmount = 1_000_000;
    },
    ["error", ENDED],
  ],
])("when the House %s, the microphone closes and the member reads why", async (_, fail, tells) => {
  await begin();
  heard = [];
  fail();
  await vi.waitFor(() => expect(heard).toEqual(tells));
  expect(isListening()).toBe(false);
  const old = newest();
  await begin();
  expect(sockets).toHaveLength(2);
  // The old attempt's listeners went with its life, so its late frames can't disturb the new talk.
  old.say({ type: "error" });
  old.breakOff(4401);
  expect(talk.status).toBe("listening");
});

test("a House that never gets ready is given up after ten seconds", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  talk.start();
  // A bare open event sends the opening frames but no "ready", so the timer still finds the
  // attempt unready at 10,000 ms.
  newest().dispatchEvent(new Event("open"));
  vi.advanceTimersByTime(10_000);
  expect(heard.at(-1)).toMatch(/^Voice session timed out/);
  expect(newest().closedWith).toBeDefined();
});

test("without a microphone there is no talk", async () => {
  const refused = new DOMException("", "NotAllowedError");
  vi.mocked(navigator.mediaDevices.getUserMedia).mockRejectedValueOnce(refused);
  talk.start();
  // The House is ready, but `#follow` waits for the microphone first and then finds the sound
  // aborted, so "listening" is never shown.
  newest().accept();
  await vi.waitFor(() => expect(heard.at(-1)).toMatch(/^Microphone permission was denied/));
  expect(heard).not.toContain("listening");
  expect(newest().closedWith).toBeDefined();
});

test("a host that fails ends nothing, a call does", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  await begin();
  const recorded = vi.fn();
  window.addEventListener("zq:voice-mandate-recorded", recorded, { once: true });
  // The host's callback throws here; `#tell` catches and logs it, so the window event raised after
  // it still goes out.
  newest().say({ type: "mandate_recorded", mandate_id: "CM-1" });
  expect(recorded).toHaveBeenCalledOnce();
  expect(talk.sendText("  ")).toBe(false);
  expect(talk.sendText(" Hello ")).toBe(true);
  expect(newest().sent).toContainEqual({ type: "text", text: "Hello", persist: true });
  // Runs the callback that `start` handed to `beginSpeaking`, which stops a talk still under way.
  endSpeaking();
  expect(talk.status).toBe("idle");
  expect(isListening()).toBe(false);
});
