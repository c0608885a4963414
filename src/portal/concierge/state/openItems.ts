import { asList, asText, parsedJson } from "../../../session/replyFields";
import { tabStorage } from "../../../shell/browserStorage";
import { type ConciergeRecord, changeConcierge, surfaceOf, type TerminalStore } from "../../state/terminalStore";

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

const readList = (key: string) =>
  asList(parsedJson(tabStorage.read(key)))
    .map(asText)
    .filter(Boolean);

/** Takes the lists of the desk that the member is at; they last as long as the tab. */
export function readOpenItems(store: TerminalStore): void {
  const keys = keysOf(store);
  changeConcierge(store, { openItems: { closed: readList(keys.closed), threads: readList(keys.threads) } });
}

function changeOpenItems(store: TerminalStore, update: (lists: OpenItemLists) => OpenItemLists): void {
  const { closed, threads } = update(store.get().concierge.openItems);
  const openItems = { closed: [...new Set(closed)], threads: [...new Set(threads)] };
  changeConcierge(store, { openItems });
  const keys = keysOf(store);
  tabStorage.write(keys.closed, JSON.stringify(openItems.closed));
  tabStorage.write(keys.threads, JSON.stringify(openItems.threads));
}

/** The thread on screen counts as open, unless the member has closed it. */
export function noteShownThread(store: TerminalStore, threadId: string): void {
  const { closed, threads } = store.get().concierge.openItems;
  if (closed.includes(threadItem(threadId)) || closed.includes(threadId) || threads.includes(threadId)) return;
  changeOpenItems(store, (lists) => ({ ...lists, threads: [...lists.threads, threadId] }));
}

export function reopenItem(store: TerminalStore, itemId: string): void {
  changeOpenItems(store, ({ closed, threads }) => ({ closed: closed.filter((id) => id !== itemId), threads }));
}

export function closeItem(store: TerminalStore, itemId: string): void {
  changeOpenItems(store, ({ closed, threads }) => ({
    closed: [...closed, itemId],
    threads: threads.filter((id) => threadItem(id) !== itemId),
  }));
}
