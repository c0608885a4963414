import type { CorporateBrief } from "../../../chat/corporatePrompts/corporateBrief";
import { asRecord, asText, isRecord, type ReplyRecord } from "../../../session/requests/replyFields";
import { asId, record } from "../../../session/requests/replyRecords";
import { sanitizeCorporateBrief } from "../../brief/sanitizeCorporateBrief";

/** A member of the record's own `fields`. */
const inFields =
  <Value>(name: string, read: (value: unknown) => Value) =>
  (_value: unknown, given: ReplyRecord) =>
    read(asRecord(given.fields)[name]);

const asStored = (brief: unknown): ReplyRecord | null => (isRecord(brief) ? brief : null);

/** What the member has begun or submitted. */
export const readMandate = record({
  id: asId,
  title: asText,
  objective: asText,
  /** "draft" until it is submitted; later ones are the House's. */
  status: asText,
  /** A service, by its slug or its label. */
  category: asText,
  blueprint: inFields("blueprint", asStored),
  /** All that the House has sent of it, for whoever opens or changes it. */
  whole: (_value, given): ReplyRecord => given,
});
export type CorporateMandate = ReturnType<typeof readMandate>;

export const readProposal = record({
  id: asId,
  title: asText,
  body: asText,
  /** "sent" awaits the member's answer; "accepted", "declined". */
  status: asText,
  fee: inFields("fee", asText),
  timeline: inFields("timeline", asText),
  /** The blueprint that the House proposes in place of the member's. */
  amendment: inFields("blueprint_amendment", asStored),
});
export type HouseProposal = ReturnType<typeof readProposal>;

export const readProject = record({ id: asId, title: asText, status: asText });
export type CorporateProject = ReturnType<typeof readProject>;

/** A step of a project; "done" when completed. */
export const readMilestone = record({ id: asId, title: asText, due: asText, status: asText });
export type ProjectMilestone = ReturnType<typeof readMilestone>;

/** A stored blueprint, to be shown and changed. */
export const briefAsStored = (stored: ReplyRecord | null): CorporateBrief | null =>
  sanitizeCorporateBrief(stored, { previousBrief: stored });
