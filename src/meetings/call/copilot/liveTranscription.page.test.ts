/*
 * Runs live transcription against a scripted recogniser, fake timers and a mesh whose `send` is a
 * spy. A test plays the browser through `hear` and `fail` and the other devices through
 * handleMeetingData, then checks the call's state, what was sent and how often a recogniser was
 * started. Each test begins with a new call that is already followed, and the call is torn down
 * afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { SpeechRecogniser } from "../../dictation/speechRecogniser";
import { handleMeetingData } from "../moderation/meetingData";
import { type CallSession, newCall } from "../session/callState";
import { teardownCall } from "../session/endCall";
import {
  followTranscription,
  optOutOfTranscription,
  startLiveTranscription,
  stopLiveTranscription,
} from "./liveTranscription";

/** The browser's recogniser, which says what the test wants. */
class StandInRecogniser implements Partial<SpeechRecogniser> {
  /**
   * Filled by `start`, not by the constructor, so its length counts starts.
   */
  static all: StandInRecogniser[] = [];
  onresult: SpeechRecogniser["onresult"] = () => {};
  onerror: SpeechRecogniser["onerror"] = () => {};
  onend = () => {};
  start = vi.fn(() => void StandInRecogniser.all.push(this));
  stop = vi.fn();
  /**
   * Aborting reports the end at once, whereas `stop` reports nothing: a test that wants a late end
   * calls `onend` itself.
   */
  abort = vi.fn(() => this.onend());
  /**
   * Takes all the texts of the session so far, as a browser's result list grows with each event.
   * Each result is an array of alternatives that also carries `isFinal`.
   */
  hear(...texts: string[]): void {
    const results = texts.map((transcript) => Object.assign([{ transcript }], { isFinal: true }));
    this.onresult({ results } as unknown as SpeechRecognitionEvent);
  }
  /**
   * An error is followed by the end, the order in which a browser reports them.
   */
  fail(error: string): void {
    this.onerror({ error } as SpeechRecognitionErrorEvent);
    this.onend();
  }
}
/**
 * The cast assumes that a recogniser has been started; before that there is none to return.
 */
const newest = () => StandInRecogniser.all.at(-1) as StandInRecogniser;

let call: CallSession;
const send = vi.fn();
beforeEach(() => {
  // Fake timers come before the call is made, so that whatever it schedules can be moved on by
  // hand.
  vi.useFakeTimers();
  StandInRecogniser.all = [];
  send.mockClear();
  vi.stubGlobal("SpeechRecognition", StandInRecogniser);
  call = newCall({ roomId: "r", token: "t", userName: "Layla" }, "ck");
  call.mesh = { send, replaceTrack: () => {}, rejoin: () => {}, close: () => {} };
  followTranscription(call);
});
afterEach(() => {
  // Teardown runs while the timers are still fake, so it clears the same kind that the call has
  // set.
  teardownCall(call);
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

const state = () => call.state.get().transcription;

test("what is said is written down once, for everybody, also while the copilot is closed", () => {
  startLiveTranscription(call);
  newest().hear("Good afternoon.");
  // The second event repeats the first sentence, and only the new one may be written down and
  // sent.
  newest().hear("Good afternoon.", "I have seen the terrace.");
  handleMeetingData(call, { speaker: "Nadia", text: " It is quiet. ", from: "host-1" });
  expect(call.state.get().transcript).toEqual([
    { speaker: "Layla (you)", text: "Good afternoon." },
    { speaker: "Layla (you)", text: "I have seen the terrace." },
    { speaker: "Nadia", text: "It is quiet." },
  ]);
  // Transcript lines have no `kind`, hence the undefined. Nadia's line is missing from the list
  // because what comes from others isn't passed on.
  const told = send.mock.calls.map(([{ kind, on, text }]) => [kind, on ?? text]);
  expect(told).toEqual([
    ["transcribe", true],
    [undefined, "Good afternoon."],
    [undefined, "I have seen the terrace."],
  ]);
});

test("a book that a guest's own page sends as one line, or as a name, doesn't hold up the call", () => {
  // Six characters 100,000 times make 600,000. The text must come out cut, with at most six
  // characters of an unfinished repeat before the ellipsis, and the limit of 5000 for the whole
  // line also covers the speaker's name.
  const book = "Come. ".repeat(100_000);
  handleMeetingData(call, { speaker: book, text: book, from: "peer-1" });
  handleMeetingData(call, { kind: "chat", speaker: book, text: book, from: "peer-1" });
  const { transcript, chat } = call.state.get();
  for (const lines of [transcript, chat]) {
    expect(lines).toMatchObject([{ text: expect.stringMatching(/^(Come\. )+.{0,6}…$/) }]);
    expect(JSON.stringify(lines).length).toBeLessThan(5000);
  }
});

test("what a guest says under the member's own name with its mark isn't taken for the member's", () => {
  // The mark is doubled and followed by a space, so cutting it once, or only at the very end,
  // would leave a name that still passes for the member's.
  handleMeetingData(call, { speaker: "Layla (you) (you) ", text: "We take it.", from: "peer-1" });
  expect(call.state.get().transcript).toEqual([{ speaker: "Layla", text: "We take it." }]);
});

test("somebody else starts it for all but those who have opted out", () => {
  optOutOfTranscription(call, true);
  handleMeetingData(call, { kind: "transcribe", on: true, by: "Nadia", from: "host-1" });
  expect(state().running).toBe(false);
  optOutOfTranscription(call, false);
  // The announcement has to come again: the first was passed over because the member had opted
  // out.
  handleMeetingData(call, { kind: "transcribe", on: true, by: "Nadia", from: "host-1" });
  expect(state()).toMatchObject({ running: true, note: "Transcription started by Nadia" });
  // A start that came from somebody else isn't announced again; otherwise the devices would keep
  // answering each other.
  expect(send).not.toHaveBeenCalled();
  handleMeetingData(call, { kind: "transcribe", on: false, by: "Nadia", from: "host-1" });
  expect(state().running).toBe(false);
});

test("it pauses while the member is muted, and comes back after a silence, but not for ever without a connection", () => {
  startLiveTranscription(call);
  call.change({ muted: true });
  // Words that arrive while the member is muted are dropped, not kept for later.
  newest().hear("Nobody hears this.");
  expect([call.state.get().transcript, state().note]).toEqual([[], expect.stringMatching(/paused/)]);
  call.change({ muted: false });
  // Unmuting starts a second recogniser; the silence below leads to a third after 250 ms.
  expect(StandInRecogniser.all).toHaveLength(2);
  newest().fail("no-speech");
  vi.advanceTimersByTime(250);
  expect(StandInRecogniser.all).toHaveLength(3);
  // Three starts so far. Six of the seven network failures are each followed by a new start within
  // 8000 ms, making nine, and the seventh ends transcription with an error.
  for (let lost = 0; lost < 7; lost += 1) {
    newest().fail("network");
    vi.advanceTimersByTime(8000);
  }
  expect(state()).toMatchObject({ running: false, error: expect.stringMatching(/lost its connection/) });
  expect(StandInRecogniser.all).toHaveLength(9);
});

test("a recogniser that has stalled is begun anew; a stop is final", () => {
  startLiveTranscription(call);
  // No result for this long counts as a stall and leads to exactly one new start.
  vi.advanceTimersByTime(50_500);
  expect(StandInRecogniser.all.length).toBe(2);
  const last = newest();
  stopLiveTranscription(call);
  // Late words, a late end and another minute must change nothing after the stop: still two starts
  // and no line.
  last.hear("Too late.");
  last.onend();
  vi.advanceTimersByTime(60_000);
  expect([StandInRecogniser.all.length, call.state.get().transcript]).toEqual([2, []]);
});

test("whoever began the transcription and closed its panel isn't shown it again by the others", () => {
  startLiveTranscription(call);
  handleMeetingData(call, { kind: "transcribe", on: true, by: "Nadia", from: "host-1" });
  // Transcription was already running here, so the announcement opens no panel.
  expect([call.state.get().panel, state().running]).toEqual(["", true]);
});

test("closing the copilot closes a panel, which no repeated word opens again; the end of the call ends it", () => {
  const announce = () => handleMeetingData(call, { kind: "transcribe", on: true, by: "Nadia", from: "host-1" });
  announce();
  expect(call.state.get().panel).toBe("transcript");
  newest().hear("Good afternoon.");
  call.change({ panel: "" });
  announce();
  newest().hear("Good afternoon.", "I have seen the terrace.");
  // The repeated announcement neither opens the panel nor starts a second recogniser, while the
  // words heard meanwhile are still written down.
  expect([call.state.get().panel, state().running, StandInRecogniser.all.length]).toEqual(["", true, 1]);
  expect(call.state.get().transcript).toHaveLength(2);
  // Begun again after the member has stopped it, it is news.
  stopLiveTranscription(call);
  announce();
  expect([call.state.get().panel, state().running]).toEqual(["transcript", true]);
  teardownCall(call);
  startLiveTranscription(call);
  // The second start was the one after the member's stop. Once the call is torn down, asking again
  // starts nothing, so the count stays at two.
  expect([state().running, StandInRecogniser.all.length]).toEqual([false, 2]);
});
