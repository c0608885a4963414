/*
 * Keeps which tabs are open or closed at each desk, in the store and in the tab's storage. Changes
 * start from the store's lists, which are then written out whole, so readOpenItems has to run
 * first and again when the desk changes; otherwise stored lists would be overwritten with those at
 * hand. Thread ids are translated on the way in and out, since a thread's id here may not outlast
 * a reload.
 */
import { asList, asText, parsedJson } from "../../../session/requests/replyFields";
import { tabStorage } from "../../../shell/browserStorage";
import { adoptedThreadId } from "../../state/conciergeThreads";
import {
  type ConciergeRecord,
  changeConcierge,
  surfaceOf,
  type TerminalStore,
  threadsShown,
} from "../../state/terminalStore";

type OpenItemLists = ConciergeRecord["openItems"];

export const BLUEPRINT_ITEM = "blueprint:active";
export const threadItem = (threadId: string) => `thread:${threadId}`;

function keysOf(store: TerminalStore) {
  const record = store.get();
  const surface = surfaceOf(record);
  return {
    closed: `zq.client.closedOpenItems.${record.seat?.clientId || "anon"}.${surface}`,
    threads: `zq_open_threads:client:${surface}`,
  };
}

/** For each thread whose conversation the House has: its id here, and the one that outlasts a reload. */
const lastingIds = (store: TerminalStore) =>
  threadsShown(store.get()).flatMap(({ id, clientId, convId }) =>
    convId ? [{ id, lasting: adoptedThreadId(surfaceOf(store.get()), clientId, convId) }] : [],
  );

/**
 * Turns lasting ids into those of the present threads. Bare and prefixed forms are both mapped, as
 * one list holds thread ids and the other item ids. An id whose conversation isn't known yet stays
 * as stored.
 */
function readList(store: TerminalStore, key: string): string[] {
  const known = new Map(
    lastingIds(store).flatMap(({ id, lasting }) => [
      [lasting, id],
      [threadItem(lasting), threadItem(id)],
    ]),
  );
  return asList(parsedJson(tabStorage.read(key)))
    .map(asText)
    .filter(Boolean)
    .map((id) => known.get(id) ?? id);
}

function writeList(store: TerminalStore, key: string, ids: readonly string[]): void {
  const lasting = new Map(
    lastingIds(store).flatMap((thread) => [
      [thread.id, thread.lasting],
      [threadItem(thread.id), threadItem(thread.lasting)],
    ]),
  );
  // Duplicates can appear only now: if the first thread holds c2 and the list also has the lasting
  // id for c2, both become one entry.
  tabStorage.write(key, JSON.stringify([...new Set(ids.map((id) => lasting.get(id) ?? id))]));
}

/** Takes the lists of the desk that the member is at; they last as long as the tab. */
export function readOpenItems(store: TerminalStore): void {
  const keys = keysOf(store);
  changeConcierge(store, {
    openItems: { closed: readList(store, keys.closed), threads: readList(store, keys.threads) },
  });
}

function changeOpenItems(store: TerminalStore, update: (lists: OpenItemLists) => OpenItemLists): void {
  const { closed, threads } = update(store.get().concierge.openItems);
  const openItems = { closed: [...new Set(closed)], threads: [...new Set(threads)] };
  changeConcierge(store, { openItems });
  const keys = keysOf(store);
  writeList(store, keys.closed, openItems.closed);
  writeList(store, keys.threads, openItems.threads);
}

/** The thread on screen counts as open, unless the member has closed it. */
export function noteShownThread(store: TerminalStore, threadId: string): void {
  const { closed, threads } = store.get().concierge.openItems;
  // Closed wins over shown. Returning early also spares a store change and two writes when the
  // thread is listed already.
  if (closed.includes(threadItem(threadId)) || closed.includes(threadId) || threads.includes(threadId)) return;
  changeOpenItems(store, (lists) => ({ ...lists, threads: [...lists.threads, threadId] }));
}

/**
 * Only lifts the closing. The thread joins the open ones again when noteShownThread is next called
 * for it.
 */
export function reopenItem(store: TerminalStore, itemId: string): void {
  changeOpenItems(store, ({ closed, threads }) => ({ closed: closed.filter((id) => id !== itemId), threads }));
}

/**
 * An item that isn't a thread, such as the blueprint, matches no thread id and is just added to
 * the closed ones.
 */
export function closeItem(store: TerminalStore, itemId: string): void {
  changeOpenItems(store, ({ closed, threads }) => ({
    closed: [...closed, itemId],
    threads: threads.filter((id) => threadItem(id) !== itemId),
  }));
}
