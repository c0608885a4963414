import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { asRecord, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { isSame } from "../../session/requests/sameFields";
import { cleanBriefText } from "./briefValues";
import { asksToChangeBriefField } from "./corporateTurns";
import { protectedFields, type SanitizeOptions, sanitizeCorporateBrief } from "./sanitizeCorporateBrief";

export interface ReplyBriefOptions extends SanitizeOptions {
  /** The brief as it was when the member's message was sent; absent where nobody can have changed it since. */
  askedBrief?: unknown;
}

/** What is asked and assumed is settled in time; whatever else a reply doesn't speak of still holds. */
const MAY_RUN_EMPTY = ["assumptions", "unanswered_questions"];
/** Follows from the other fields. */
const WORKED_OUT = ["workflow_stage", "completeness"];

const isEmpty = (value: unknown) => value == null || value === "" || (Array.isArray(value) && value.length === 0);

const pickFields = (brief: ReplyRecord, holds: (field: string) => boolean): ReplyRecord =>
  Object.fromEntries(Object.entries(brief).filter(([field]) => holds(field)));

/** Several briefs of one reply count together: what a later one fills in takes the place of what was there. */
export const joinedBriefs = (written: readonly ReplyRecord[]): ReplyRecord =>
  Object.assign({}, ...written, ...written.map((brief) => pickFields(brief, (field) => !isEmpty(brief[field]))));

/** A plan is written once enough is known, whether the reply calls it a blueprint or leaves the stage out. */
const stageIn = (written: ReplyRecord): ReplyRecord =>
  isEmpty(written.milestones) && isEmpty(written.architecture) ? {} : { workflow_stage: "" };

/** What a reply empties. One that writes the whole form leaves empty what it doesn't know, and means nothing by it. */
function emptiedFields(written: ReplyRecord, previous: ReplyRecord): string[] {
  const empty = Object.keys(written).filter((field) => field !== "user_edited_fields" && isEmpty(written[field]));
  return empty.some((field) => isEmpty(previous[field])) ? [] : empty;
}

/**
 * The brief that a reply wrote, laid over the one on screen: what it doesn't speak of stays as it was, and so does what
 * was corrected while the reply was on its way. Without a title it begins none.
 */
export function mergeReplyBrief(written: unknown, options: ReplyBriefOptions = {}): CorporateBrief | null {
  const { previousBrief, askedBrief = previousBrief, userText = "" } = options;
  if (!isRecord(written) || !(isRecord(previousBrief) || cleanBriefText(written.title))) return null;
  const previous = asRecord(previousBrief);
  const asked = asRecord(askedBrief);
  const corrected = pickFields(
    previous,
    (field) => !WORKED_OUT.includes(field) && JSON.stringify(previous[field]) !== JSON.stringify(asked[field]),
  );
  const reply = { ...stageIn(written), ...written, ...corrected };
  const clean: ReplyRecord = { ...sanitizeCorporateBrief(reply, options) };
  const mayRunEmpty = [...MAY_RUN_EMPTY, ...emptiedFields(written, previous)];
  const unspoken = pickFields(
    previous,
    (field) => isEmpty(clean[field]) && !mayRunEmpty.includes(field) && !asksToChangeBriefField(userText, field),
  );
  return sanitizeCorporateBrief({ ...reply, ...unspoken }, options);
}

/** The fields that a reply would have changed, had the member not typed them by hand; `brief` is what became of it. */
export function fieldsHeldBack(written: ReplyRecord, brief: CorporateBrief, options: ReplyBriefOptions): string[] {
  const previous = asRecord(options.previousBrief);
  const typed = protectedFields(previous, options.userText ?? "").filter((field) => field in written);
  if (typed.length === 0) return [];
  const previousBrief = { ...previous, user_edited_fields: [] };
  const wanted: ReplyRecord = { ...mergeReplyBrief(written, { ...options, previousBrief }) };
  return typed.filter((field) => !isSame(wanted[field], asRecord(brief)[field]));
}
