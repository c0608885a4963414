import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { storeToken } from "../../../session/sessionStore";
import { heldAnswer, refused, standInHouse } from "../../../session/standInHouse";
import { isPageHeld } from "../../../shell/leaveReasons";
import { type CallSession, newCall, showParticipant, showRemoteRecording } from "../session/callState";
import { leaveCall, teardownCall } from "../session/endCall";
import { isHeldUp } from "../throughBreaks";
import { startCallRecording, stopCallRecording } from "./callRecording";
import { RECORDING_PART_BYTES } from "./recordingUpload";

const PARTS = "POST /meetings/villas/recording/parts";
const COMPLETE = "POST /meetings/villas/recording/complete";

let call: CallSession;
let tracks: MediaStreamTrack[] = [];
beforeEach(async () => {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true, video: true });
  tracks = stream.getTracks();
  call = newCall({ roomId: "villas", token: "t", userName: "Layla", title: "Two villas" }, "ck_12345678");
  call.media.local = stream;
  vi.stubGlobal("MediaRecorder", StandInRecorder);
  call.change({ preview: stream, status: "in" });
  showParticipant(call, "omar", { name: "Omar" });
});
afterEach(() => {
  // Comes first, so that a sped-up setTimeout is put back before the call is torn down. The
  // stubbed recorder isn't undone by this; beforeEach stubs it anew.
  vi.restoreAllMocks();
  teardownCall(call);
  for (const track of tracks) track.stop();
});

/** The browser's recorder, which has something to hand over at once; a real one takes a busy machine a while. */
class StandInRecorder {
  static isTypeSupported = () => true;
  /**
   * The latest recorder made, through which a test can hand over data or stop it as the browser
   * would.
   */
  static newest: StandInRecorder;
  state = "inactive";
  mimeType = "";
  ondataavailable = (_: { data: Blob }) => {};
  onstop = () => {};
  start(): void {
    this.state = "recording";
    // As Safari's does, it names its type only once it has begun.
    setTimeout(() => {
      this.mimeType = "video/mp4;codecs=avc1,mp4a.40.2";
    });
  }
  constructor() {
    StandInRecorder.newest = this;
  }
  stop(): void {
    this.state = "inactive";
    // Data comes before onstop and both come after stop has returned, as in a browser. Code that
    // files the recording as soon as it calls stop would miss the last piece.
    setTimeout(() => {
      this.ondataavailable({ data: new Blob(["a picture"]) });
      this.onstop();
    });
  }
}

test("a recording goes to the House in parts and is filed; the page is held until it is", async () => {
  const sent = standInHouse({ [COMPLETE]: { scope: "own" } });
  startCallRecording(call);
  expect([call.state.get().recording, isPageHeld()]).toEqual(["on", true]);
  await stopCallRecording(call);
  expect(call.state.get()).toMatchObject({ recording: "off", line: "✓ Recording saved to your vault (Meetings)" });
  expect(isPageHeld()).toBe(false);
  const [part] = sent.filter(({ route }) => route === PARTS);
  expect(part?.body).toMatchObject({ index: "0", upload_id: expect.stringMatching(/^rec-[0-9a-f]{24}$/) });
  // The type is the recorder's own without its codecs: "video/mp4;codecs=avc1,mp4a.40.2" is filed
  // as "video/mp4". Since the recorder names it only after it has begun, reading it right at the
  // start would give an empty text.
  expect(sent.find(({ route }) => route === COMPLETE)?.body).toMatchObject({
    parts: 1,
    title: "Two villas",
    content_type: "video/mp4",
  });
  // The others are told twice, once when it begins and once when it ends.
  const states = sent.filter(({ route }) => route.endsWith("/state")).map(({ body }) => body.active);
  expect(states).toEqual([true, false]);
});

test("a part that the House refuses ends the recording, and nothing claims to be saved", async () => {
  const sent = standInHouse({ [PARTS]: refused(413, "The House’s vault is full.") });
  startCallRecording(call);
  await stopCallRecording(call);
  expect(call.state.get()).toMatchObject({ recording: "off", line: "Recording not saved: The House’s vault is full." });
  // With the only part refused there is nothing to file, so the House must not be asked to
  // complete it.
  expect(sent.some(({ route }) => route === COMPLETE)).toBe(false);
});

test.each([
  ["413", "The House’s vault is full."],
  ["500", "Something went wrong."],
])(
  "a later part that the House refuses (%s) ends the recording there: what came before is filed",
  async (code, why) => {
    let asked = 0;
    const parts = () => {
      asked += 1;
      // Parts one and two are accepted and the third is refused.
      return asked > 2 ? refused(Number(code), why) : {};
    };
    const sent = standInHouse({ [PARTS]: parts, [COMPLETE]: { scope: "own" } });
    startCallRecording(call);
    const part = new Blob([new Uint8Array(RECORDING_PART_BYTES)]);
    // The loop runs once for each letter, so four full parts are handed over. The third is refused
    // and the fourth is never sent, which leaves three requests and two parts to file.
    for (const _ of "four") StandInRecorder.newest.ondataavailable({ data: part });
    const told = `Only the beginning of the recording is saved to your vault (Meetings): ${why}`;
    await vi.waitFor(() => expect(call.state.get()).toMatchObject({ recording: "off", line: told }));
    expect(asked).toBe(3);
    expect(sent.filter(({ route }) => route === COMPLETE).map(({ body }) => body.parts)).toEqual([2]);
    await vi.waitFor(() => expect(isPageHeld()).toBe(false));
  },
);

test("a page that closes has the House file the parts that it has", async () => {
  const sent = standInHouse();
  startCallRecording(call);
  const part = new Blob([new Uint8Array(RECORDING_PART_BYTES)]);
  StandInRecorder.newest.ondataavailable({ data: part });
  StandInRecorder.newest.ondataavailable({ data: part });
  await vi.waitFor(() => expect(call.state.get().line).toContain("2 parts saved"));
  // The checks follow without waiting, because a closing page gives no time: the requests must go
  // out while the event is being handled.
  window.dispatchEvent(new Event("pagehide"));
  expect(sent.find(({ route }) => route === COMPLETE)?.body).toMatchObject({ parts: 2, title: "Two villas" });
  expect(sent.at(-2)?.body).toEqual({ active: false });
});

/**
 * What fetch does when no connection can be made: it rejects with a TypeError instead of giving a
 * reply.
 */
const noAnswer = () => Promise.reject(new TypeError("Failed to fetch"));
/** A second takes ten milliseconds. */
function hurry(): void {
  // The real timer is kept before the spy replaces it; calling window.setTimeout inside the spy
  // would call the spy again. A wait of 60,000 ms becomes 600 ms.
  const later = window.setTimeout.bind(window);
  vi.spyOn(window, "setTimeout").mockImplementation(((run: () => void, ms = 0) => later(run, ms / 100)) as never);
}

test.each([
  ["a House that is away", noAnswer],
  ["a session that ends", () => refused(401, "Please sign in again.")],
])("%s for a minute costs no recording while the call goes on", async (_what, answer) => {
  hurry();
  let asked = 0;
  const away = () => {
    asked += 1;
    // The first seven requests fail and the eighth succeeds, so the single part is asked for eight
    // times and then filed.
    return asked < 8 ? answer() : {};
  };
  standInHouse({ [PARTS]: away, [COMPLETE]: { scope: "own" } });
  startCallRecording(call);
  await stopCallRecording(call);
  expect([asked, call.state.get().line]).toEqual([8, "✓ Recording saved to your vault (Meetings)"]);
});

test.each([
  ["the House is away", noAnswer],
  ["their session has ended", () => refused(401, "Please sign in again.")],
])("who leaves while %s is told, and what was recorded arrives afterwards", async (_what, answer) => {
  hurry();
  let isBack = false;
  standInHouse({ [PARTS]: () => (isBack ? {} : answer()), [COMPLETE]: { scope: "own" } });
  startCallRecording(call);
  StandInRecorder.newest.ondataavailable({ data: new Blob([new Uint8Array(RECORDING_PART_BYTES)]) });
  // Waits until the upload is known to be held up, so that leaving meets a recording that is
  // already being retried.
  await vi.waitFor(() => expect(isHeldUp(call)).toBe(true));
  expect(await leaveCall(call)).toBe(false);
  expect(call.state.get().notice).toMatch(/^Not everything is saved yet/);
  // The second try lets the member go, yet the page stays held, as the part is still unsent.
  expect([await leaveCall(call), isPageHeld()]).toEqual([true, true]);
  isBack = true;
  await vi.waitFor(() => expect(isPageHeld()).toBe(false));
  expect(call.state.get()).toMatchObject({ notice: "", line: "✓ Recording saved to your vault (Meetings)" });
});

test.each([
  ["refused", refused(401, "Please sign in again.")],
  ["slow to arrive", {}],
])("what one member has recorded isn't sent as the next one's, though a part was %s", async (_what, answer) => {
  hurry();
  // Makes a token whose middle piece is base64 JSON naming the member in sub; the other two pieces
  // are only filler.
  const sessionOf = (sub: string) => `h.${btoa(JSON.stringify({ sub }))}.s`;
  storeToken(sessionOf("layla"));
  const second = heldAnswer();
  // The first part is accepted at once and the second stays open until the test answers it. Later
  // requests would get an empty reply.
  const answers = [() => ({}), second.answer];
  const sent = standInHouse({ [PARTS]: () => answers.shift()?.() ?? {}, [COMPLETE]: { scope: "own" } });
  startCallRecording(call);
  const part = new Blob([new Uint8Array(RECORDING_PART_BYTES)]);
  // Three letters, so three parts: the third still waits behind the second when the member
  // changes.
  for (const _ of "two") StandInRecorder.newest.ondataavailable({ data: part });
  await vi.waitFor(() => expect(answers).toEqual([]));
  await leaveCall(call);
  storeToken(sessionOf("nadia"));
  // Counted after the next member has signed in. Whatever went out from here on would carry their
  // session, so neither the third part nor the filing may follow.
  const before = sent.length;
  second.give(answer);
  await vi.waitFor(() => expect(isPageHeld()).toBe(false));
  expect(sent).toHaveLength(before);
  storeToken("");
});

test("who leaves while recording keeps what was recorded", async () => {
  const sent = standInHouse({ [COMPLETE]: { scope: "house" } });
  startCallRecording(call);
  await leaveCall(call);
  expect(sent.some(({ route }) => route === COMPLETE)).toBe(true);
  expect(call.state.get()).toMatchObject({ status: "left", line: "✓ Recording saved to the House vault (Meetings)" });
});

test.each([
  ["while recording", () => {}],
  ["after STOP", () => void stopCallRecording(call)],
])("who leaves %s learns that it wasn't saved before they go", async (_when, stop) => {
  standInHouse({ [PARTS]: refused(413, "The House’s vault is full.") });
  startCallRecording(call);
  stop();
  expect(await leaveCall(call)).toBe(false);
  const notice = "Recording not saved: The House’s vault is full.";
  expect(call.state.get()).toMatchObject({ status: "ended", notice });
  // The failure is told once; a second try to leave goes through.
  expect(await leaveCall(call)).toBe(true);
});

test("a recording that had failed before its member left isn't told again", async () => {
  standInHouse({ [PARTS]: refused(413, "The House’s vault is full.") });
  startCallRecording(call);
  await stopCallRecording(call);
  // The member has already read the failure in the call's line, so leaving isn't stopped for it.
  expect(await leaveCall(call)).toBe(true);
});

test("a room that ends takes the sign of a recording along, and what was recorded is kept", async () => {
  const sent = standInHouse({ [COMPLETE]: { scope: "own" } });
  startCallRecording(call);
  call.change({ remoteRecording: { active: true, by: "Nadia", acked: false } });
  teardownCall(call);
  // The state is cleared within teardownCall itself, while the filing finishes later and happens
  // just once.
  expect(call.state.get()).toMatchObject({ recording: "off", remoteRecording: { active: false } });
  await vi.waitFor(() => expect(call.state.get().line).toBe("✓ Recording saved to your vault (Meetings)"));
  expect(sent.filter(({ route }) => route === COMPLETE)).toHaveLength(1);
});

test("after a broken line everybody is told again, and the member isn't warned of their own recording", async () => {
  const sent = standInHouse({ [COMPLETE]: { scope: "own" } });
  startCallRecording(call);
  call.change({ status: "reconnecting" });
  // Stands for the member's own recording being reported back to them while their line is broken.
  showRemoteRecording(call, true, "Layla");
  call.change({ status: "in" });
  // One announcement is from the start and the other from the return to "in".
  await vi.waitFor(() => expect(sent.filter(({ body }) => body?.active === true)).toHaveLength(2));
  await stopCallRecording(call);
  expect(call.state.get().remoteRecording.active).toBe(false);
});

test("a recorder that gives up by itself ends the recording for everybody", async () => {
  const sent = standInHouse({ [COMPLETE]: { scope: "own" } });
  startCallRecording(call);
  // Stops the recorder directly, past stopCallRecording, so only its onstop can tell the call.
  StandInRecorder.newest.stop();
  await vi.waitFor(() => expect(call.state.get().recording).toBe("off"));
  await vi.waitFor(() => expect(isPageHeld()).toBe(false));
  expect(sent.some(({ body }) => body?.active === false)).toBe(true);
});

test("a recorder that can't begin leaves the call not recording, and the page free", () => {
  standInHouse();
  // Fails only the next start, inside startCallRecording, which must catch it and release the page
  // before it returns.
  vi.spyOn(StandInRecorder.prototype, "start").mockImplementationOnce(() => {
    throw new DOMException("no", "NotSupportedError");
  });
  startCallRecording(call);
  expect(call.state.get()).toMatchObject({ recording: "off", line: "Could not start recording." });
  expect(isPageHeld()).toBe(false);
});

test("a browser without a recorder says so, and isn't recording", () => {
  standInHouse();
  vi.stubGlobal("MediaRecorder", undefined);
  startCallRecording(call);
  expect(call.state.get()).toMatchObject({ recording: "off", line: "Recording isn't supported in this browser." });
  expect(isPageHeld()).toBe(false);
  vi.unstubAllGlobals();
});
