import { useHouseRecords } from "../../session/loading/houseRecords";
import { asText, firstId, type ReplyRecord } from "../../session/requests/replyFields";
import { holdsAll } from "../../session/requests/sameFields";
import { clientDisposals, clientRequirements } from "./clientLists";
import { normalizePurchaseDraft } from "./mandateNormalisers";
import type { MandateType } from "./mandateRecords";

/** A mandate that the House has recorded. */
export interface RecordedMandate {
  /** Its reference. */
  id: string;
  /** The key that it was submitted with, "" for one that came without. */
  dedup_key: string;
  /** All that the House says of it, the draft's members among it. */
  record: ReplyRecord;
}

/** Where the House lists the mandates of each type. */
export const MANDATE_LISTS = { purchase: clientRequirements, disposal: clientDisposals };

/** One that the House keeps as a draft still waits for its client. */
export const isSavedDraft = ({ status, lifecycle_state }: ReplyRecord): boolean =>
  status === "draft" || lifecycle_state === "draft";

function stateOfDisposal({ client_paused, status }: ReplyRecord): string {
  if (status === "withdrawn" || status === "declined") return "withdrawn";
  return client_paused === true ? "paused" : "active";
}

/** Where a mandate is in its life, also for one that only has a status. */
export function mandateState(type: MandateType, given: ReplyRecord): string {
  const own = asText(given.lifecycle_state);
  return own || (type === "disposal" ? stateOfDisposal(given) : asText(given.status) || "active");
}

/** Whether the House's list says that a mandate was withdrawn, by the key that it was given under or by its reference. */
export const isWithdrawn = (type: MandateType, rows: readonly ReplyRecord[] | undefined, name = ""): boolean =>
  name !== "" &&
  (rows ?? []).some(
    (row) => (row.dedup_key === name || firstId(row, "id") === name) && mandateState(type, row) === "withdrawn",
  );

/** The same for a view; a mandate without a name isn't looked for. */
export const useWithdrawn = (type: MandateType, clientId: string, name = ""): boolean =>
  isWithdrawn(type, useHouseRecords(MANDATE_LISTS[type], (name && clientId) || null).answer, name);

/**
 * The reference of what the client has asked for in the same words before, else "": one that stands, else, unless only
 * those count, one that was withdrawn.
 */
export async function askedBefore(clientId: string, requirement: object, onlyStanding = false): Promise<string> {
  const rows = await clientRequirements.read(clientId);
  // The House may leave out what a requirement doesn't name.
  const same = rows.filter((row) => holdsAll({ ...normalizePurchaseDraft(), ...row }, requirement));
  const found = (...states: string[]) => same.find((row) => states.includes(mandateState("purchase", row)));
  return firstId(found("active", "paused", "submitted") ?? (onlyStanding ? {} : found("withdrawn")) ?? {}, "id");
}

/** The recorded mandates of such a list. */
export const recordedIn = (rows: readonly ReplyRecord[]): RecordedMandate[] =>
  rows
    .filter((row) => !isSavedDraft(row))
    .map((record) => ({ id: firstId(record, "id"), dedup_key: asText(record.dedup_key), record }))
    .filter(({ id }) => id);
