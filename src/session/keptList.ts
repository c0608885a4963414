import { useSyncExternalStore } from "react";
import { registerSessionCacheCleaner } from "./sessionCaches";
import { getSessionCacheKey } from "./sessionStore";

/** Lists by key, such as the attachments of each text that is being written; like a kept text, but they go with the page. */
export interface KeptLists<Item> {
  read(key: string): readonly Item[];
  /** Changes a list at once; the update gets it as it stands by then. */
  change(key: string, update: (items: readonly Item[]) => readonly Item[]): void;
  listen(changed: () => void): () => void;
}

const NOTHING: readonly never[] = [];

/** Nothing kept for one seat ever shows for another. */
export function keptLists<Item>(): KeptLists<Item> {
  const lists = new Map<string, readonly Item[]>();
  const listeners = new Set<() => void>();
  registerSessionCacheCleaner(() => lists.clear());
  const placeOf = (key: string) => `${getSessionCacheKey()} ${key}`;
  const read = (key: string) => lists.get(placeOf(key)) ?? NOTHING;
  return {
    read,
    change: (key, update) => {
      lists.set(placeOf(key), update(read(key)));
      for (const changed of listeners) changed();
    },
    listen: (changed) => {
      listeners.add(changed);
      return () => void listeners.delete(changed);
    },
  };
}

export const useKeptList = <Item>(lists: KeptLists<Item>, key: string): readonly Item[] =>
  useSyncExternalStore(lists.listen, () => lists.read(key));
