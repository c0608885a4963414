import { useSyncExternalStore } from "react";
import { registerSessionCacheCleaner } from "../sessionCaches";
import { getSessionCacheKey } from "../sessionStore";

/** Values by key, such as what was told last about each text that is being written; like a kept text, but they go with the page. */
export interface KeptValues<Value> {
  read(key: string): Value;
  /** Changes a value at once; the update gets it as it stands by then. */
  change(key: string, update: (value: Value) => Value): void;
  listen(changed: () => void): () => void;
}

/** Lists by key, such as the attachments of such a text. */
export type KeptLists<Item> = KeptValues<readonly Item[]>;

const NOTHING: readonly never[] = [];

/** Nothing kept for one seat ever shows for another. */
export function keptValues<Value>(first: Value): KeptValues<Value> {
  const values = new Map<string, Value>();
  const listeners = new Set<() => void>();
  registerSessionCacheCleaner(() => values.clear());
  const placeOf = (key: string) => `${getSessionCacheKey()} ${key}`;
  const read = (key: string) => values.get(placeOf(key)) ?? first;
  return {
    read,
    change: (key, update) => {
      values.set(placeOf(key), update(read(key)));
      for (const changed of listeners) changed();
    },
    listen: (changed) => {
      listeners.add(changed);
      return () => void listeners.delete(changed);
    },
  };
}

export const keptLists = <Item>(): KeptLists<Item> => keptValues<readonly Item[]>(NOTHING);

export const useKeptValue = <Value>(values: KeptValues<Value>, key: string): Value =>
  useSyncExternalStore(values.listen, () => values.read(key));

export const useKeptList = <Item>(lists: KeptLists<Item>, key: string): readonly Item[] => useKeptValue(lists, key);
