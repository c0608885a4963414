import { askHouse } from "../../../session/askHouse";
import { asRecord, type ReplyRecord } from "../../../session/replyFields";
import { getStoredToken } from "../../../session/sessionStore";
import { holdPage } from "../../../shell/leaveReasons";
import type { CallSession } from "../session/callState";
import { type MeetingAiAction, meetingAiErrorText } from "./meetingAi";

/** Browsers refuse a request that is to outlast the page and weighs more than 64 KiB. */
const HEAVIEST_KEPT_ALIVE = 60_000;

/** Saves one after the other; how many lines the last one held, for each call. */
const saves = new WeakMap<CallSession, { last: Promise<unknown>; lines: number }>();

const saveOf = (call: CallSession) => {
  const known = saves.get(call) ?? { last: Promise.resolve(), lines: 0 };
  saves.set(call, known);
  return known;
};

const mayBeSaved = ({ state }: CallSession) =>
  Boolean(getStoredToken()) && state.get().rights.can_save && state.get().transcript.length > 0;

const isSaved = (call: CallSession) => saveOf(call).lines === call.state.get().transcript.length;

/** Files what was said in the vault, over an earlier record of the same meeting. Answers a sentence about it. */
export function saveMeetingRecord(call: CallSession): Promise<string> {
  const save = saveOf(call);
  const next = save.last.then(async () => {
    const { transcript } = call.state.get();
    const body = {
      transcript: transcript.map(({ speaker, text }) => ({ speaker: speaker.replace(/ \(you\)$/, ""), text })),
      title: call.wish.title || "Meeting",
    };
    const keepalive = new Blob([JSON.stringify(body)]).size < HEAVIEST_KEPT_ALIVE;
    const path = `/meetings/${encodeURIComponent(call.wish.roomId)}/save-record`;
    const { scope, updated, ai } = asRecord(await askHouse(path, { body, keepalive }));
    save.lines = transcript.length;
    const where = `✓ Meeting record saved to ${scope === "own" ? "your" : "the House"} vault (Meetings)`;
    return `${where}${updated === true ? " — updated" : ""}${ai === false ? " · summary unavailable, transcript kept" : ""}`;
  });
  save.last = next.catch(() => {});
  return next;
}

/** Asks the House about what was said. */
export async function askMeetingAi(
  { state, wish }: CallSession,
  action: MeetingAiAction,
  more: { question?: string; target?: string; topic?: string },
): Promise<ReplyRecord> {
  const body = { transcript: state.get().transcript, title: wish.title ?? "", ...more };
  try {
    return asRecord(await askHouse(`/meetings/ai/${action}`, { body }));
  } catch (failure) {
    throw new Error(meetingAiErrorText(failure));
  }
}

/** What nobody has saved is saved as the member leaves; a page that goes asks them first. */
export function keepMeetingRecord(call: CallSession): void {
  let letPageGo: (() => void) | undefined;
  const isAtRisk = () => mayBeSaved(call) && !isSaved(call);
  const follow = () => {
    if (isAtRisk()) letPageGo ??= holdPage("a meeting's record isn't saved yet");
    else {
      letPageGo?.();
      letPageGo = undefined;
    }
  };
  const stop = call.state.subscribe(follow);
  call.saves.add(async () => {
    if (!isAtRisk()) return;
    call.change({ line: "Saving the meeting record…" });
    await saveMeetingRecord(call);
  });
  call.ends.add(() => {
    stop();
    letPageGo?.();
  });
}
