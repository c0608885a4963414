import { asText, parsedRecord } from "../../../session/replyFields";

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

const LONGEST_ERROR = 200;

/** Why a request failed, from what was thrown or from the reply's text. */
export function meetingAiErrorText(failure: unknown): string {
  const text = String(failure instanceof Error ? failure.message : (failure ?? "")).trim();
  return asText(parsedRecord(text).detail) || text.slice(0, LONGEST_ERROR) || "the House did not answer";
}
