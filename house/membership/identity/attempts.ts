import { Refusal } from "../../refusal";
import { isoIn, isoNow, type Store } from "../../store";

const ALLOWED = 5;
const MINUTES = 15;

export function attemptTables(store: Store): void {
  store.createTables(`
    create table if not exists attempts (what text not null, made_at text not null);
    create index if not exists attempts_by_what on attempts(what);
  `);
}

/** How often something was tried in the last quarter of an hour. */
export function attemptsAt(store: Store, what: string): number {
  store.run("delete from attempts where made_at <= ?", isoIn(-MINUTES));
  return store.first<{ made: number }>("select count(*) as made from attempts where what = ?", what)?.made ?? 0;
}

/**
 * Counts an attempt before it is looked at, so that many at once are no way around the limit, and refuses the sixth
 * within a quarter of an hour. What is counted must not depend on whether an address is known.
 */
export function countAttempt(store: Store, what: string, status: 423 | 429, detail: string): void {
  if (attemptsAt(store, what) >= ALLOWED) throw new Refusal(status, detail);
  store.insert("attempts", { what, made_at: isoNow() });
}

/** After a success earlier failures no longer count. */
export function forgetAttempts(store: Store, what: string): void {
  store.run("delete from attempts where what = ?", what);
}
