import { useCallback, useEffect, useState } from "react";
import { type HouseEventName, hear } from "../../shell/houseEvents";
import { registerSessionCacheCleaner } from "../sessionCaches";
import { getSessionCacheKey } from "../sessionStore";
import { type HouseReading, hearReturn, houseReading, type Reading, shownReading } from "./houseReading";
import { type Loaded, type LoadedOptions, NOT_LOADED } from "./useLoaded";

export interface HouseRecords<Answer> {
  /** Ends an action: what somebody shows is read again, the rest once it is asked for. It never fails. */
  refresh: (key: string) => Promise<void>;
  /** Asks the House: never an answer older than the call. */
  read: (key: string) => Promise<Answer>;
  /** What is there, without asking. */
  known: (key: string) => Reading<Answer>;
  /** Has the record read and kept up to date until the returned function is called. `changed` looks at `known`. */
  follow: (key: string, changed: () => void) => () => void;
  /** Changes what is known before the House answers; `update` says how things are now, not by how much they differ. */
  change: (key: string, update: (now: Answer) => Answer) => void;
}

interface Kept<Answer> {
  /** Whose record it is. Nobody else ever gets it. */
  seat: string;
  reading: HouseReading<Answer>;
}

const UNKNOWN: Reading<never> = { failed: false, loading: false };

/**
 * Records that several screens show, read once for the page: one for each key, such as a client's id. What somebody
 * shows is read again after these window events, with a renewed session, when the member returns to the page and when the House has moved something.
 *
 *     export const clientDisposals = houseRecords((clientId) => readDisposals(clientId), ["zq:disposals-updated"]);
 *     const sales = useHouseRecords(clientDisposals, client.id);
 */
export function houseRecords<Answer>(
  ask: (key: string, signal: AbortSignal) => Promise<Answer>,
  events: readonly HouseEventName[] = [],
): HouseRecords<Answer> {
  const records = new Map<string, Kept<Answer>>();
  const followers = new Map<string, Set<() => void>>();
  const isFollowed = (key: string) => Boolean(followers.get(key)?.size);

  /** The record of the seat that is signed in now. */
  function own(key: string): HouseReading<Answer> {
    const seat = getSessionCacheKey();
    const before = records.get(key);
    if (before?.seat === seat) return before.reading;
    before?.reading.stop();
    const reading = houseReading(
      (signal) => ask(key, signal),
      () => {
        for (const changed of [...(followers.get(key) ?? [])]) changed();
      },
    );
    records.set(key, { seat, reading });
    return reading;
  }

  const read = (key: string) => own(key).again();

  async function refresh(key: string): Promise<void> {
    const kept = records.get(key);
    if (kept && (isFollowed(key) || kept.reading.get().loading)) {
      // The action has succeeded all the same; what failed is told where the record is shown.
      await read(key).catch(() => {});
    } else records.delete(key);
  }

  /** What went out before the session ended, or before the page was left, may never come back. */
  function renew(keys: Iterable<string>, how: "restart" | "renew"): void {
    for (const key of [...keys]) {
      if (isFollowed(key)) void own(key)[how]();
      else records.delete(key);
    }
  }

  for (const name of events) {
    hear(name, () => {
      for (const key of [...records.keys()]) void refresh(key);
    });
  }
  hear("zq:session-restored", () => renew(new Set([...records.keys(), ...followers.keys()]), "restart"));
  hearReturn(() => renew(records.keys(), "renew"));
  registerSessionCacheCleaner(() => {
    for (const { reading } of records.values()) reading.stop();
    // Views aren't told: what is on screen goes with the page, and emptied it would be asked for without a session.
    records.clear();
  });

  return {
    refresh,
    read,
    known: (key) => {
      const kept = records.get(key);
      return kept?.seat === getSessionCacheKey() ? kept.reading.get() : UNKNOWN;
    },
    follow: (key, changed) => {
      const isKept = isFollowed(key);
      const follower = () => changed();
      const others = followers.get(key) ?? new Set();
      followers.set(key, others.add(follower));
      const reading = own(key);
      const { answer, failed, loading } = reading.get();
      if (!loading && (!isKept || failed || answer === undefined)) void reading.restart();
      return () => void others.delete(follower);
    },
    change: (key, update) => own(key).change(update),
  };
}

interface RecordsOptions extends Pick<LoadedOptions, "otherwise"> {
  /** The member has opened the view to see how things stand: what others show already is read again. */
  anew?: boolean;
}

/** A shared record for a view, as `useLoaded` gives one of its own; null asks nothing. */
export function useHouseRecords<Answer>(
  records: HouseRecords<Answer>,
  key: string | null,
  { otherwise = NOT_LOADED, anew = false }: RecordsOptions = {},
): Loaded<Answer> {
  const look = () => ({ records, key, now: key === null ? UNKNOWN : records.known(key) });
  const [last, setLast] = useState<{ records: unknown; key: string | null; now: Reading<Answer> }>(look);
  // Not useSyncExternalStore: it draws before the browser has moved the focus from a button that is gone.
  useEffect(() => {
    if (key === null) return;
    const changed = () => setLast({ records, key, now: records.known(key) });
    const stop = records.follow(key, changed);
    if (anew && !records.known(key).loading) void records.refresh(key);
    changed();
    return stop;
  }, [records, key, anew]);

  const { now } = last.records === records && last.key === key ? last : look();
  const isAwaited = key !== null && now.answer === undefined && !now.failed;
  return {
    ...shownReading({ ...now, loading: now.loading || isAwaited }, otherwise),
    reload: useCallback(async () => {
      if (key !== null) await records.refresh(key);
    }, [records, key]),
    setAnswer: useCallback(
      (answer: Answer) => {
        if (key !== null) records.change(key, () => answer);
      },
      [records, key],
    ),
  };
}
