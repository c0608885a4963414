import type { Store } from "../store";

/** A record of the bell that was written or changed, or one that is told now and kept nowhere. */
type News = { event: "notification" | "notification_updated"; id: string } | { event: "notification"; passing: object };

type Listener = (news: News) => void;

/** Whoever listens for an account's news, in each open House. */
const listeners = new WeakMap<Store, Map<string, Set<Listener>>>();

const listenersOf = (store: Store, accountId: string) => listeners.get(store)?.get(accountId) ?? new Set<Listener>();

export function hearNews(store: Store, accountId: string, listener: Listener): () => void {
  const ofHouse = listeners.get(store) ?? new Map<string, Set<Listener>>();
  listeners.set(store, ofHouse);
  const ofAccount = listenersOf(store, accountId).add(listener);
  ofHouse.set(accountId, ofAccount);
  return () => void ofAccount.delete(listener);
}

export function spreadNews(store: Store, accountId: string, news: News): void {
  if (listenersOf(store, accountId).size === 0) return;
  // It may be part of a transaction, which isn't over yet and may come to nothing.
  setImmediate(() => {
    for (const listener of listenersOf(store, accountId)) listener(news);
  });
}
