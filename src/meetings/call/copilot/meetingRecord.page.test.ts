import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { storeToken } from "../../../session/sessionStore";
import { refused, standInHouse } from "../../../session/standInHouse";
import { isPageHeld } from "../../../shell/leaveReasons";
import { NO_RIGHTS } from "../callRecords";
import { type CallSession, newCall } from "../session/callState";
import { leaveCall } from "../session/endCall";
import { changeAi, runMeetingAiAction } from "./meetingAi";
import { keepMeetingRecord, saveRecordNow } from "./meetingRecord";

const SAVE = "POST /meetings/villas/save-record";

let call: CallSession;
beforeEach(() => {
  storeToken("own");
  call = newCall({ roomId: "villas", token: "t", userName: "Layla" }, "ck_12345678");
  call.change({ rights: { ...NO_RIGHTS, can_save: true } });
  // Follows the call from before the first line, so the hold appears as soon as something is said.
  keepMeetingRecord(call);
});
afterEach(() => {
  storeToken("");
  vi.unstubAllGlobals();
});

const say = (speaker: string, text: string) =>
  call.change({ transcript: [...call.state.get().transcript, { speaker, text }] });

test("the page is held while something said isn't saved, and a record that is saved isn't sent again on leaving", async () => {
  const sent = standInHouse({ [SAVE]: { scope: "own", updated: true, ai: false } });
  expect(isPageHeld()).toBe(false);
  say("Layla (you)", "We take it.");
  expect(isPageHeld()).toBe(true);
  await saveRecordNow(call);
  const done = "✓ Meeting record saved to your vault (Meetings) — updated · summary unavailable, transcript kept";
  expect([isPageHeld(), call.state.get().ai.done]).toEqual([false, done]);
  // The "(you)" of the member's own lines is cut off before sending, and a call without a title is
  // filed as "Meeting".
  expect(sent[0]?.body).toEqual({ transcript: [{ speaker: "Layla", text: "We take it." }], title: "Meeting" });
  await leaveCall(call);
  // One line is said and one counted as saved, so leaving finds nothing to send.
  expect(sent).toHaveLength(1);
});

test("a phone that closes the page without asking has what was said saved, once", async () => {
  const sent = standInHouse({ [SAVE]: { scope: "own" } });
  const request = vi.spyOn(window, "fetch");
  say("Omar", "We take it.");
  window.dispatchEvent(new Event("pagehide"));
  // The line counts as saved only after the House has answered; a second pagehide before that
  // would still find it unsaved.
  await vi.waitFor(() => expect(isPageHeld()).toBe(false));
  window.dispatchEvent(new Event("pagehide"));
  await leaveCall(call);
  expect(sent.map(({ route }) => route)).toEqual([SAVE]);
  expect(request.mock.calls[0]?.[1]).toMatchObject({ keepalive: true });
});

test("a record that is refused says why, and goes out once more as the member leaves, however long it is", async () => {
  standInHouse({ [SAVE]: refused(507, "Your vault is full.") });
  // 14 characters 6000 times make 84,000 bytes, above the 60,000 up to which a save is sent with
  // keepalive.
  say("Omar", "A long story. ".repeat(6000));
  await saveRecordNow(call);
  expect(call.state.get().ai).toMatchObject({ busy: false, done: "", error: "Couldn't save: Your vault is full." });

  const sent = standInHouse();
  const request = vi.spyOn(window, "fetch");
  await leaveCall(call);
  expect(sent.map(({ route }) => route)).toEqual([SAVE]);
  // Browsers refuse to let so much outlast the page.
  expect(request.mock.calls[0]?.[1]).toMatchObject({ keepalive: false });
  expect(isPageHeld()).toBe(false);
});

test("the House is asked one thing at a time, and about something", async () => {
  const sent = standInHouse({ "POST /meetings/ai/ask": { answer: "On Sunday." } });
  // Without a question this returns before it touches the state, so the error checked below comes
  // from the summary.
  await runMeetingAiAction(call, "ask");
  await runMeetingAiAction(call, "summary");
  expect(call.state.get().ai.error).toBe("No transcript yet — tap TRANSCRIBE first.");
  say("Omar", "We meet on Sunday.");
  changeAi(call, { language: "__other", otherLanguage: " " });
  await runMeetingAiAction(call, "translate");
  expect(call.state.get().ai.error).toBe("Pick the language to translate into.");
  expect(sent).toEqual([]);
  changeAi(call, { question: " When? " });
  // The first call marks itself busy before it first waits, so the second returns without a
  // request.
  await Promise.all([runMeetingAiAction(call, "ask"), runMeetingAiAction(call, "minutes")]);
  expect(sent.map(({ body }) => body.question)).toEqual(["When?"]);
  expect(call.state.get().ai).toMatchObject({ selected: "ask", reply: { answer: "On Sunday." }, error: "" });
});
