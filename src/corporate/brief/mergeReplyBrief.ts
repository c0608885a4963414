import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { asRecord, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { asksToChangeBriefField } from "./corporateTurns";
import { type SanitizeOptions, sanitizeCorporateBrief } from "./sanitizeCorporateBrief";

export interface ReplyBriefOptions extends SanitizeOptions {
  /** The brief as it was when the member's message was sent; absent where nobody can have changed it since. */
  askedBrief?: unknown;
}

/** What is asked and assumed is settled in time; whatever else a reply doesn't speak of still holds. */
const MAY_RUN_EMPTY = ["assumptions", "unanswered_questions"];
/** Follows from the other fields. */
const WORKED_OUT = ["workflow_stage", "completeness"];

const isEmpty = (value: unknown) => value === "" || (Array.isArray(value) && value.length === 0);

const pickFields = (brief: ReplyRecord, holds: (field: string) => boolean): ReplyRecord =>
  Object.fromEntries(Object.entries(brief).filter(([field]) => holds(field)));

/**
 * The brief that a reply wrote, laid over the one on screen. The model sees only the end of a conversation and leaves
 * empty what it doesn't know: that stays as it was, unless the message asks to change it. So does what was corrected
 * while the reply was on its way.
 */
export function mergeReplyBrief(written: unknown, options: ReplyBriefOptions = {}): CorporateBrief | null {
  if (!isRecord(written)) return null;
  const { previousBrief, askedBrief = previousBrief, userText = "" } = options;
  const previous = asRecord(previousBrief);
  const asked = asRecord(askedBrief);
  const corrected = pickFields(
    previous,
    (field) => !WORKED_OUT.includes(field) && JSON.stringify(previous[field]) !== JSON.stringify(asked[field]),
  );
  const reply = { ...written, ...corrected };
  const clean: ReplyRecord = { ...sanitizeCorporateBrief(reply, options) };
  const unspoken = pickFields(
    previous,
    (field) => isEmpty(clean[field]) && !MAY_RUN_EMPTY.includes(field) && !asksToChangeBriefField(userText, field),
  );
  return sanitizeCorporateBrief({ ...reply, ...unspoken }, options);
}
