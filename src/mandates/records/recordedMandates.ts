import { asList, asText, firstId, type ReplyRecord } from "../../session/requests/replyFields";
import { clientDisposals, clientRequirements } from "./clientLists";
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
  if (client_paused === true) return "paused";
  return status === "withdrawn" || status === "declined" ? "withdrawn" : "active";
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

/** The recorded mandates of such a list. */
export const recordedIn = (rows: readonly ReplyRecord[]): RecordedMandate[] =>
  rows
    .filter((row) => !isSavedDraft(row))
    .map((record) => ({ id: firstId(record, "id"), dedup_key: asText(record.dedup_key), record }))
    .filter(({ id }) => id);

/** What tells a home that is for sale from any other: its papers in the vault, and its title deed's number. */
export interface SoldHome {
  papers?: readonly string[];
  deedRef?: string;
}

/** The papers that went with a sale. */
export const papersOf = ({ deed_node_id, doc_node_ids }: ReplyRecord): string[] =>
  [deed_node_id, ...asList(doc_node_ids)].map((id) => firstId({ id }, "id")).filter(Boolean);

/** The sale that the House has on record for a home. */
export const saleOf = (rows: readonly ReplyRecord[] | undefined, { papers = [], deedRef = "" }: SoldHome) =>
  recordedIn(rows ?? []).find(({ record }) => {
    const own = papersOf(record);
    const deed = deedRef.trim().toLowerCase();
    return papers.some((id) => own.includes(id)) || (deed && asText(record.title_deed_ref).toLowerCase() === deed);
  });

export const onSaleAlready = ({ id }: Pick<RecordedMandate, "id">) =>
  `The House has this property on record for sale already, as ${id}.`;

/** Those that haven't ended: a home that was withdrawn can be given again. */
export const goingOn = (rows: readonly ReplyRecord[] = []) => rows.filter(({ active }) => active !== false);
