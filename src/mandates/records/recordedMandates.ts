import { askHouse } from "../../session/askHouse";
import { asList, asRecord, asText, firstId, type ReplyRecord } from "../../session/replyFields";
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

/** A client's recorded mandates of one type. One that the House keeps as a draft still waits for its client. */
export async function readRecordedMandates(
  type: MandateType,
  clientId: string,
  signal?: AbortSignal,
): Promise<RecordedMandate[]> {
  const list = type === "disposal" ? "disposals" : "requirements";
  const rows = asList(await askHouse(`/client/${list}/${encodeURIComponent(clientId)}`, { signal }));
  return rows
    .map(asRecord)
    .filter(({ status, lifecycle_state }) => status !== "draft" && lifecycle_state !== "draft")
    .map((record) => ({ id: firstId(record, "id"), dedup_key: asText(record.dedup_key), record }))
    .filter(({ id }) => id);
}
