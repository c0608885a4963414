import { fetchFromHouse, maybeTaken } from "../../session/requests/askHouse";
import { houseTimeOf } from "../../session/requests/houseTime";
import { asRecord } from "../../session/requests/replyFields";
import { asFileName, asId } from "../../session/requests/replyRecords";
import { conversationPath, isRefusal, readMessages, readProfile } from "../conversations/messagingRequests";
import { readCachedMessages } from "./messageCache";

/** What one message carries: a text, a shared record or a file. */
export type Carried = { body: string } | { ctype: string; ref_id: string } | { name: string; bytes: Blob };

/** Messages of this page's that are at the House, though the conversation may not show them yet. */
const settled = new Set<string>();

/** The messages of a conversation that this device knows, by their ids. */
export async function knownMessages(account: string, cid: string): Promise<string[]> {
  const cached = await readCachedMessages(account, cid);
  return [...cached.map(({ id }) => asId(id)), ...settled];
}

/** Notes what the House says to a message, which may be nothing. */
export function noteSettled(reply: unknown): void {
  const id = asId(asRecord(reply).id);
  if (id) settled.add(id);
}

/** For a look; what waits to be sent waits for it, too. */
const LONGEST_LOOK_MS = 20_000;

/** What is known here of the House's time may be wrong by so much. */
const CLOCKS_APART = 2 * 60_000;

/** With its length, so much tells a file from another. A whole film would take minutes to come back on a slow line. */
const TELLING_BYTES = 64 * 1024;

async function beginningOf(body: Response["body"]): Promise<Blob> {
  const reader = body?.getReader();
  let begun = new Blob();
  while (begun.size < TELLING_BYTES) {
    const { value } = (await reader?.read()) ?? {};
    if (!value) break;
    begun = new Blob([begun, value]);
  }
  reader?.cancel().catch(() => {});
  return begun.slice(0, TELLING_BYTES);
}

const bytesOf = async (file: Blob) => String(new Uint8Array(await file.arrayBuffer()));

/** Phones give one name to all photos, and the member may send them from two devices: only what is in it tells a file. */
async function isFileOf(cid: string, id: string, bytes: Blob): Promise<boolean> {
  const signal = AbortSignal.timeout(LONGEST_LOOK_MS);
  const reply = await fetchFromHouse(conversationPath(cid, "attachments", id), { signal });
  const there = await beginningOf(reply.body).catch(() => {
    throw maybeTaken();
  });
  const length = reply.headers.get("Content-Length") ?? bytes.size;
  return Number(length) === bytes.size && (await bytesOf(there)) === (await bytesOf(bytes.slice(0, TELLING_BYTES)));
}

/**
 * Whether the House has what was sent without an answer: a message of the member's own that wasn't known then, and isn't
 * older. In doubt it hasn't.
 */
export async function hasArrived(
  cid: string,
  sent: Carried,
  known: readonly string[],
  since: number,
): Promise<boolean> {
  try {
    const signal = AbortSignal.timeout(LONGEST_LOOK_MS);
    const [{ account_id }, messages] = await Promise.all([readProfile(signal), readMessages(cid, signal)]);
    const alike = messages.filter(({ id, sender_id, created, body, meta }) => {
      if (known.includes(id) || settled.has(id) || !sender_id || sender_id !== asId(account_id)) return false;
      if (created < houseTimeOf(since) - CLOCKS_APART) return false;
      if ("name" in sent) return Boolean(meta?.path) && meta?.name === asFileName(sent.name);
      if ("ref_id" in sent) return meta?.card?.ctype === sent.ctype && meta.card.ref_id === sent.ref_id;
      return !meta?.path && !meta?.card && body.trim() === sent.body;
    });
    for (const { id } of alike) {
      if ("bytes" in sent && !(await isFileOf(cid, id, sent.bytes))) continue;
      // The same file, sent twice, may take it while this one looks.
      if (settled.has(id)) continue;
      settled.add(id);
      return true;
    }
    return false;
  } catch (failure) {
    if (isRefusal(failure)) return false;
    throw failure;
  }
}
