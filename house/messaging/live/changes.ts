import type { Store } from "../../store";

/** Hears which documents of a collection may have changed; without ids any of them. */
type Follower = (collection: string, ids?: readonly string[]) => void;

const followers = new WeakMap<Store, Set<Follower>>();

export function followChanges(store: Store, follower: Follower): () => void {
  const known = followers.get(store) ?? new Set();
  followers.set(store, known.add(follower));
  return () => known.delete(follower);
}

/** Tells what changed once the work at hand is done, so that nobody is told of what a transaction takes back. */
export function tellChange(store: Store, collection: string, ids?: readonly string[]): void {
  queueMicrotask(() => {
    for (const follower of followers.get(store) ?? []) follower(collection, ids);
  });
}
