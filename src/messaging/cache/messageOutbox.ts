import { asNumber, asText, firstId, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { seatIdentity } from "../../session/seatIdentity";
import { getStoredToken } from "../../session/sessionStore";
import { hear } from "../../shell/houseEvents";
import { liveValue } from "../../shell/liveValue";
import { isRefusal, postMessage, shareCard } from "../conversations/messagingRequests";
import { waitingFiles } from "../sending/waitingFiles";
import { type Carried, hasArrived, knownMessages, noteSettled } from "./arrivedMessages";
import { createdAtOf, sanitizeForCache, withMessageCache } from "./messageCache";

/** A home, a document or the like that goes out before the text that it was named in. */
export interface QueuedCard {
  ctype: string;
  ref_id: string;
  /** What the member reads of it while it waits. */
  title: string;
}

/** A text that the House hasn't accepted yet. */
export interface OutboxEntry {
  outbox_key: string;
  account_key: string;
  cid: string;
  clientTempId: string;
  body: string;
  /** Milliseconds. */
  createdAt: number;
  cards: readonly QueuedCard[];
  /** What the conversation was known to hold as the next part was sent, whose answer hasn't come. */
  known?: readonly string[];
  /** The House's own words where it has refused the text; it waits for the member then. */
  refusal?: string;
}

/** Whose rows are whose on this device: one key from the first moment to the last, also under a renewed token. */
export const messageCacheAccountKey = (token: string): string => seatIdentity(token);
export const ownCacheKey = (): string => messageCacheAccountKey(getStoredToken());

/** Counts what has changed in the queue, for the views that show it. */
export const outboxChanges = liveValue(0);
const tellChange = () => outboxChanges.set(outboxChanges.get() + 1);
/** Every tab has the same queue, and whichever sends it tells the others. */
let otherTabs: BroadcastChannel | undefined;
try {
  otherTabs = new BroadcastChannel("zq messages sent");
  otherTabs.onmessage = tellChange;
} catch {
  // A browser that refuses it keeps no queue either.
}

const readCard = ({ ctype, ref_id, title }: ReplyRecord): QueuedCard => ({
  ctype: asText(ctype),
  ref_id: asText(ref_id),
  title: asText(title),
});

function readEntry(row: ReplyRecord): OutboxEntry {
  return {
    outbox_key: asText(row.outbox_key),
    account_key: asText(row.account_key),
    cid: asText(row.cid),
    clientTempId: asText(row.clientTempId),
    body: asText(row.body),
    createdAt: createdAtOf(row),
    cards: Array.isArray(row.cards) ? row.cards.filter(isRecord).map(readCard) : [],
    known: Array.isArray(row.known) ? row.known.map(asText) : undefined,
    refusal: typeof row.refusal === "string" ? row.refusal : undefined,
  };
}

/** Files a text before it is sent; null where nothing can be kept. */
export async function putOutboxMessage(account: string, message: ReplyRecord): Promise<OutboxEntry | null> {
  const account_key = account.trim();
  const cid = firstId(message, "cid", "conversation_id");
  const clientTempId = firstId(message, "clientTempId", "client_temp_id", "id") || `tmp-${Date.now()}`;
  if (!account_key || !cid) return null;
  const entry = {
    ...(sanitizeForCache(message) as ReplyRecord),
    outbox_key: `${account_key}::${clientTempId}`,
    account_key,
    cid,
    clientTempId,
    createdAt: asNumber(message.createdAt) || Date.now(),
  };
  const isKept = await withMessageCache(["outbox"], "readwrite", (store) => store("outbox").put(entry));
  tellChange();
  return isKept === null ? null : readEntry(entry);
}

/** What is still to go out, the oldest first. */
export async function listOutboxMessages(account: string, cid = ""): Promise<OutboxEntry[]> {
  const account_key = account.trim();
  if (!account_key) return [];
  const rows = await withMessageCache<ReplyRecord[]>(["outbox"], "readonly", (store) => store("outbox").getAll());
  return (Array.isArray(rows) ? rows : [])
    .map(readEntry)
    .filter((entry) => entry.account_key === account_key && (!cid.trim() || entry.cid === cid.trim()))
    .sort((one, other) => one.createdAt - other.createdAt);
}

export async function deleteOutboxMessage(account: string, tempId: string): Promise<boolean> {
  if (!account.trim() || !tempId.trim()) return false;
  const key = `${account.trim()}::${tempId.trim()}`;
  const isDone = await withMessageCache(["outbox"], "readwrite", (store) => store("outbox").delete(key));
  tellChange();
  otherTabs?.postMessage(null);
  return isDone !== null;
}

/** One tab at a time sends what is queued for a conversation. */
const inTurn = <Result>(account: string, cid: string, work: () => Promise<Result>): Promise<Result> =>
  navigator.locks ? navigator.locks.request(`zq messages ${account} ${cid}`, work) : work();

/**
 * Sends a queued text with its cards, unless another tab has done so meanwhile. A part whose answer was lost, perhaps with
 * its page, goes out again only if the conversation doesn't have it.
 */
export const sendOutboxEntry = ({ account_key, cid, clientTempId }: OutboxEntry): Promise<void> =>
  inTurn(account_key, cid, async () => {
    const entry = (await listOutboxMessages(account_key, cid)).find((each) => each.clientTempId === clientTempId);
    if (!entry) return;
    const { body, createdAt } = entry;
    let { cards, known } = entry;
    const sendPart = async (part: Carried, send: (onceKey: string) => Promise<unknown>) => {
      if (!known || !(await hasArrived(cid, part, known, createdAt))) {
        known = await knownMessages(account_key, cid);
        await putOutboxMessage(account_key, { ...entry, cards, known });
        if (account_key !== ownCacheKey()) throw new Error("Somebody else has signed in meanwhile");
        noteSettled(await send(`${clientTempId}-${cards.length}`));
      }
      known = undefined;
    };
    try {
      for (const { ctype, ref_id } of entry.cards) {
        await sendPart({ ctype, ref_id }, (onceKey) => shareCard(cid, ctype, ref_id, onceKey));
        cards = cards.slice(1);
      }
      if (body) await sendPart({ body }, (onceKey) => postMessage(cid, body, onceKey));
    } catch (failure) {
      if (isRefusal(failure)) await putOutboxMessage(account_key, { ...entry, cards, refusal: failure.words });
      throw failure;
    }
    await deleteOutboxMessage(account_key, clientTempId);
  });

let flushing: Promise<boolean> | undefined;

async function flushAll(): Promise<boolean> {
  const held = new Set<string>();
  for (const entry of await listOutboxMessages(ownCacheKey())) {
    // Texts of one conversation go out in their order, or wait together.
    if (held.has(entry.cid) || entry.refusal !== undefined) continue;
    try {
      await sendOutboxEntry(entry);
    } catch (failure) {
      if (!isRefusal(failure)) held.add(entry.cid);
    }
  }
  return held.size === 0;
}

/** Sends all that is queued; answers whether the House was there to take it. */
export function flushOutbox(): Promise<boolean> {
  flushing ??= flushAll().finally(() => {
    flushing = undefined;
  });
  return flushing;
}

/** Whether anything that the member has sent is still to go out: EXIT drops it. */
export const isAnythingUnsent = async (): Promise<boolean> =>
  waitingFiles.read().length > 0 || (await listOutboxMessages(ownCacheKey())).length > 0;

/** The page sends what is queued as soon as it can, whichever view is shown. */
export function watchOutbox(): void {
  window.addEventListener("online", () => void flushOutbox());
  hear("zq:session-restored", () => void flushOutbox());
  hear("zorv:session-begun", () => void flushOutbox());
  void flushOutbox();
}
