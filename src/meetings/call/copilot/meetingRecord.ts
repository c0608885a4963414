import { askHouse, unlessTaken } from "../../../session/requests/askHouse";
import { asRecord } from "../../../session/requests/replyFields";
import { getStoredToken } from "../../../session/sessionStore";
import { holdPage } from "../../../shell/leaveReasons";
import { tellVaultFiled } from "../../../vault/vaultNews";
import type { CallSession } from "../session/callState";
import { throughBreaks } from "../throughBreaks";
import { changeAi, meetingAiErrorText } from "./meetingAi";

/** Browsers refuse a request that is to outlast the page and weighs more than 64 KiB. */
const HEAVIEST_KEPT_ALIVE = 60_000;
const LONGEST_FAILURE = 160;

/** One after the other, for each call. */
const saves = new WeakMap<CallSession, Promise<unknown>>();

/** Whether something was said that the member may save and hasn't. */
function isUnsaved({ state }: CallSession): boolean {
  const { rights, transcript, savedLines } = state.get();
  return rights.can_save && transcript.length !== savedLines && Boolean(getStoredToken());
}

/** Files what was said in the vault, over an earlier record of the same meeting. Answers a sentence about it. */
export function saveMeetingRecord(call: CallSession): Promise<string> {
  const next = (saves.get(call) ?? Promise.resolve()).then(async () => {
    const { transcript } = call.state.get();
    const body = {
      transcript: transcript.map(({ speaker, text }) => ({ speaker: speaker.replace(/ \(you\)$/, ""), text })),
      title: call.wish.title || "Meeting",
    };
    const keepalive = new Blob([JSON.stringify(body)]).size < HEAVIEST_KEPT_ALIVE;
    const path = `/meetings/${encodeURIComponent(call.wish.roomId)}/save-record`;
    const { scope, updated, ai } = asRecord(await throughBreaks(call, () => askHouse(path, { body, keepalive })));
    call.change({ savedLines: transcript.length });
    tellVaultFiled();
    const where = `✓ Meeting record saved to ${scope === "own" ? "your" : "the House"} vault (Meetings)`;
    return `${where}${updated === true ? " — updated" : ""}${ai === false ? " · summary unavailable, transcript kept" : ""}`;
  });
  saves.set(
    call,
    next.catch(() => {}),
  );
  return next;
}

/** The member saves it while the call goes on, and reads what became of it. */
export async function saveRecordNow(call: CallSession): Promise<void> {
  if (call.state.get().ai.busy) return;
  changeAi(call, { busy: true, error: "", done: "Saving the meeting record…" });
  try {
    changeAi(call, { busy: false, done: await saveMeetingRecord(call) });
  } catch (failure) {
    const reason = meetingAiErrorText(failure).slice(0, LONGEST_FAILURE);
    changeAi(call, { busy: false, done: "", error: unlessTaken(failure, `Couldn't save: ${reason}`) });
  }
}

/** What nobody has saved is saved as the member leaves. A page that goes asks first, where it can, and saves it, too. */
export function keepMeetingRecord(call: CallSession): void {
  let letPageGo: (() => void) | undefined;
  const follow = () => {
    if (isUnsaved(call)) letPageGo ??= holdPage("a meeting's record isn't saved yet");
    else {
      letPageGo?.();
      letPageGo = undefined;
    }
  };
  const stop = call.state.subscribe(follow);
  const onPageHide = () => {
    if (isUnsaved(call)) void saveMeetingRecord(call).catch(() => {});
  };
  window.addEventListener("pagehide", onPageHide);
  call.saves.add(async () => {
    if (!isUnsaved(call)) return "";
    call.change({ line: "Saving the meeting record…" });
    // It may take longer than the call.
    const release = holdPage("a meeting's record is on its way");
    try {
      call.change({ line: await saveMeetingRecord(call) });
      return "";
    } catch (failure) {
      return `Meeting record not saved: ${meetingAiErrorText(failure).slice(0, LONGEST_FAILURE)}`;
    } finally {
      release();
    }
  });
  call.ends.add(() => {
    stop();
    window.removeEventListener("pagehide", onPageHide);
    letPageGo?.();
  });
}
