import { askHouse } from "../../../session/requests/askHouse";
import { asRecord, asText, parsedRecord, type ReplyRecord } from "../../../session/requests/replyFields";
import { getStoredToken } from "../../../session/sessionStore";
import type { CallSession } from "../session/callState";
import { resolveTranslationTarget } from "./meetingLanguages";

/** What the House can make of a call's transcript, as its requests and its buttons name it. */
export const MEETING_AI_ACTIONS = [
  ["summary", "SUMMARY"],
  ["minutes", "MINUTES"],
  ["actions", "ACTIONS"],
  ["chapters", "CHAPTERS"],
  ["factcheck", "FACT-CHECK"],
  ["translate", "TRANSLATE"],
  ["teleprompter", "TELEPROMPTER"],
] as const;

export type MeetingAiAction = (typeof MEETING_AI_ACTIONS)[number][0] | "ask";

/** What the member asks of the House, and its answer. Both outlast the tab that shows them, and the panel. */
export interface MeetingAiState {
  selected: MeetingAiAction | undefined;
  reply: ReplyRecord | undefined;
  /** The House works on an answer, or on the meeting's record. */
  busy: boolean;
  done: string;
  error: string;
  question: string;
  topic: string;
  /** What to translate into: a language that is offered, or the choice to name another. */
  language: string;
  otherLanguage: string;
}

export const NOTHING_ASKED: MeetingAiState = {
  selected: undefined,
  reply: undefined,
  busy: false,
  done: "",
  error: "",
  question: "",
  topic: "",
  language: "Arabic",
  otherLanguage: "",
};

const LONGEST_ERROR = 200;

/** Why a request failed, from what was thrown or from the reply's text. */
export function meetingAiErrorText(failure: unknown): string {
  const text = String(failure instanceof Error ? failure.message : (failure ?? "")).trim();
  return asText(parsedRecord(text).detail) || text.slice(0, LONGEST_ERROR) || "the House did not answer";
}

export const changeAi = ({ state, change }: CallSession, patch: Partial<MeetingAiState>) =>
  change({ ai: { ...state.get().ai, ...patch } });

/** Asks the House about what was said; one thing at a time. */
export async function runMeetingAiAction(call: CallSession, action: MeetingAiAction): Promise<void> {
  const { transcript, ai } = call.state.get();
  const question = ai.question.trim();
  if (!getStoredToken() || ai.busy || (action === "ask" && !question)) return;
  if (transcript.length === 0 && action !== "teleprompter") {
    return changeAi(call, { error: "No transcript yet — tap TRANSCRIBE first." });
  }
  const asked = { selected: action, reply: undefined, done: "" };
  const target = resolveTranslationTarget(ai.language, ai.otherLanguage);
  if (action === "translate" && !target) {
    return changeAi(call, { ...asked, error: "Pick the language to translate into." });
  }
  changeAi(call, { ...asked, busy: true, error: "" });
  const body = {
    transcript,
    title: call.wish.title ?? "",
    ...(action === "ask" && { question }),
    ...(action === "translate" && { target }),
    ...(action === "teleprompter" && { topic: ai.topic.trim() }),
  };
  try {
    changeAi(call, {
      busy: false,
      reply: asRecord(await askHouse(`/meetings/ai/${action}`, { body, repeatable: true })),
    });
  } catch (failure) {
    changeAi(call, { busy: false, error: meetingAiErrorText(failure) });
  }
}
