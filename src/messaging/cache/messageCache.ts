import { asList, asNumber, asRecord, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { isSeatBlocked } from "../../session/seatSwitchGuard";
import { lastingStorage } from "../../shell/browserStorage";

/*
 * What messaging keeps on the device: the latest of each conversation, until the House has answered, and texts that are
 * still to go out. Nothing here fails: without such a database there is simply nothing kept. It lies in the first
 * script, for a sign-out must empty it, so it has no library beneath it.
 */

const MESSAGE_CACHE_DB = "zq_mobile_msg_v4";
const stores = { conversations: "cache_key", messages: "cache_key", outbox: "outbox_key" } as const;
type StoreName = keyof typeof stores;

/**
 * Stands while what is kept is being emptied, and says whose queue goes with it, "" for nobody's: a page that leaves
 * before that is done leaves it to the next one.
 */
const EMPTYING_KEY = "zq_messages_emptying";
let emptying: string | null = null;
const readEmptying = () => emptying ?? lastingStorage.read(EMPTYING_KEY);

const CACHED_CONVERSATIONS_LIMIT = 40;
const CACHED_MESSAGES_LIMIT = 35;

/** Some browsers never say whether a database opens. */
const LONGEST_OPENING = 2000;
let isStuck = false;

export function openMessageCacheDb(): Promise<IDBDatabase | null> {
  return new Promise((resolve) => {
    if (isStuck) return resolve(null);
    let isGivenUp = false;
    const timer = setTimeout(() => {
      isStuck = isGivenUp = true;
      resolve(null);
    }, LONGEST_OPENING);
    const end = (database: IDBDatabase | null) => {
      clearTimeout(timer);
      isStuck = false;
      // Whoever asked has gone on without it.
      if (isGivenUp) database?.close();
      resolve(database);
    };
    try {
      const opening = indexedDB.open(MESSAGE_CACHE_DB, 1);
      opening.onupgradeneeded = () => {
        for (const [name, keyPath] of Object.entries(stores)) {
          if (!opening.result.objectStoreNames.contains(name)) opening.result.createObjectStore(name, { keyPath });
        }
      };
      opening.onsuccess = () => {
        const account = readEmptying();
        if (account === null) return end(opening.result);
        const transaction = opening.result.transaction(Object.keys(stores), "readwrite");
        transaction.objectStore("conversations").clear();
        transaction.objectStore("messages").clear();
        transaction.objectStore("outbox").delete(IDBKeyRange.bound(`${account}::`, `${account}::\uffff`));
        transaction.oncomplete = () => {
          // Its member may have signed out meanwhile, too.
          if (readEmptying() === account) {
            emptying = null;
            lastingStorage.remove(EMPTYING_KEY);
          }
          end(opening.result);
        };
        transaction.onabort = () => end(null);
      };
      opening.onerror = () => end(null);
      opening.onblocked = () => end(null);
    } catch {
      end(null);
    }
  });
}

/** Does something in one transaction; null when it comes to nothing. */
export async function withMessageCache<Result>(
  names: readonly StoreName[],
  mode: IDBTransactionMode,
  work: (store: (name: StoreName) => IDBObjectStore) => IDBRequest<Result> | undefined,
): Promise<Result | true | null> {
  const database = await openMessageCacheDb();
  if (!database) return null;
  return new Promise((resolve) => {
    const end = (result: Result | true | null) => {
      database.close();
      resolve(result);
    };
    try {
      const transaction = database.transaction(names, mode);
      const request = work((name) => transaction.objectStore(name));
      transaction.oncomplete = () => end(request?.result ?? true);
      transaction.onerror = () => end(null);
      transaction.onabort = () => end(null);
    } catch {
      end(null);
    }
  });
}

const isAddressHere = (value: unknown) => typeof value === "string" && value.startsWith("blob:");

/** A value as the database can keep it: an address in this page means nothing later, nor does a function. */
export function sanitizeForCache(value: unknown, depth = 0): unknown {
  if (depth > 8) return value;
  if (value === null || value === undefined) return null;
  if (["string", "number", "boolean"].includes(typeof value)) return isAddressHere(value) ? "" : value;
  if (value instanceof Date) return Number.isNaN(value.getTime()) ? null : value.toISOString();
  if (Array.isArray(value)) return value.map((each) => sanitizeForCache(each, depth + 1));
  if (!isRecord(value)) return null;
  const kept = Object.entries(value).filter(([, member]) => typeof member !== "function" && !isAddressHere(member));
  return Object.fromEntries(kept.map(([name, member]) => [name, sanitizeForCache(member, depth + 1)]));
}

const readItems = async (name: "conversations" | "messages", cache_key: string): Promise<ReplyRecord[]> =>
  asList(asRecord(await withMessageCache([name], "readonly", (store) => store(name).get(cache_key))).items).map(
    asRecord,
  );

/** A tab that hears of messages still, though another one has signed in somebody else, keeps none for its member. */
const writeItems = async (name: "conversations" | "messages", row: ReplyRecord): Promise<boolean> =>
  !isSeatBlocked() &&
  (await withMessageCache([name], "readwrite", (store) => store(name).put({ ...row, updated_at: Date.now() }))) !==
    null;

export const readCachedConversations = async (account: string): Promise<ReplyRecord[]> =>
  account.trim() ? readItems("conversations", account) : [];

export const writeCachedConversations = async (account: string, rows: readonly unknown[]): Promise<boolean> =>
  Boolean(account.trim()) &&
  writeItems("conversations", {
    cache_key: account,
    items: sanitizeForCache(rows.slice(0, CACHED_CONVERSATIONS_LIMIT)),
  });

const placeOf = (account: string, cid: string) => (account.trim() && cid.trim() ? `${account}::${cid}` : "");

export async function readCachedMessages(account: string, cid: string): Promise<ReplyRecord[]> {
  const cache_key = placeOf(account, cid);
  return cache_key ? readItems("messages", cache_key) : [];
}

export async function writeCachedMessages(account: string, cid: string, rows: readonly unknown[]): Promise<boolean> {
  const cache_key = placeOf(account, cid);
  const items = sanitizeForCache(rows.slice(-CACHED_MESSAGES_LIMIT));
  return Boolean(cache_key) && writeItems("messages", { cache_key, account_key: account, cid, items });
}

/** Forgets the conversations, and what one member has queued. Everybody else's texts wait for them. */
export async function clearMessageCache(account = ""): Promise<boolean> {
  emptying = account || readEmptying() || "";
  lastingStorage.write(EMPTYING_KEY, emptying);
  const database = await openMessageCacheDb();
  database?.close();
  return database !== null;
}

/** Does what a page that has left couldn't finish. */
export async function finishClearing(): Promise<void> {
  if (lastingStorage.read(EMPTYING_KEY) !== null) (await openMessageCacheDb())?.close();
}

export const createdAtOf = (entry: ReplyRecord): number => asNumber(entry.createdAt) ?? 0;
