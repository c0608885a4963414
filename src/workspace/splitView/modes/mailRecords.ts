/*
 * Asks the House for mail and turns its replies into typed records, for a list of hits and for one
 * whole conversation. A hit's thread_id is what leads from the first to the second. Neither
 * request catches its failures, so the caller decides what to show.
 */
import { askHouse } from "../../../session/requests/askHouse";
import { asRecord, asText } from "../../../session/requests/replyFields";
import { asId, listOf, record } from "../../../session/requests/replyRecords";

const readMailHit = record({ id: asId, thread_id: asId, subject: asText, from: asText, ts: asText });
export type WorkspaceMailHit = ReturnType<typeof readMailHit>;

const readMailThread = record({
  subject: asText,
  /** For the model. */
  excerpt: asText,
  messages: listOf(record({ ts: asText, from: asText, to: asText, body: asText })),
});
/** A conversation of the House's mailbox. */
export type WorkspaceMailThread = ReturnType<typeof readMailThread>;

const readHits = listOf(readMailHit);

export async function searchMail(query: string, signal?: AbortSignal): Promise<WorkspaceMailHit[]> {
  // Encoded so that words can't split the query: "A & B" is sent as "A%20%26%20B".
  const path = `/workspace/mail-search?q=${encodeURIComponent(query)}`;
  const reply = asRecord(await askHouse(path, { signal, mayBeEmpty: true }));
  return readHits(reply.results, reply);
}

export const fetchMailThread = async (id: string, signal?: AbortSignal): Promise<WorkspaceMailThread> =>
  readMailThread(await askHouse(`/workspace/mail-thread/${encodeURIComponent(id)}`, { signal }));
