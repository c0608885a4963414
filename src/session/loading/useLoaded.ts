import { useCallback, useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from "react";
import { type HouseEventName, hear } from "../../shell/houseEvents";
import { hearReturn, houseReading, type Reading, shownReading } from "./houseReading";

export interface LoadedOptions {
  /** For a failure without words of its own. */
  otherwise?: string;
  /** What stood stays until the answer to another question is there: the next page, another month. */
  keepsLast?: boolean;
  /** Window events after which it is read again, besides a renewed session. */
  events?: readonly HouseEventName[];
  /**
   * Read again when the member returns to the page, and when the House has moved something. What couldn't be read is
   * read again then in any case.
   */
  onReturn?: boolean;
  /** However often it is to be read again, one reading runs and at most one waits. */
  inTurn?: boolean;
}

export interface Loaded<Answer> {
  /** The newest answer; undefined before the first one. */
  answer: Answer | undefined;
  loading: boolean;
  /** Why the last reading failed, in a sentence; the answer before it stays. */
  error: string;
  /** The House doesn't show this to the member. */
  notAllowed: boolean;
  /** Reads again; done once the newest answer is there. */
  reload: () => Promise<void>;
  /** Puts a changed answer in the place of the one on screen, which a reading under way then doesn't overwrite. */
  setAnswer: (answer: Answer) => void;
}

export const NOT_LOADED = "This could not be loaded.";

/**
 * Reads something from the House for a view. `asked` names what is read: another text is another question, which begins
 * empty, and null asks nothing. The newest reading counts, and what was there stays while it is read again. What several
 * views show is `houseRecords`.
 */
export function useLoaded<Answer>(
  asked: string | null,
  read: (signal: AbortSignal) => Promise<Answer>,
  { otherwise = NOT_LOADED, keepsLast = false, events = [], onReturn = false, inTurn = false }: LoadedOptions = {},
): Loaded<Answer> {
  const [last, setLast] = useState<Reading<Answer> & { asked: string | null }>({
    asked,
    failed: false,
    loading: asked !== null,
  });
  const newestRead = useRef(read);
  const reading = useMemo(() => {
    const current = houseReading<Answer>(
      (signal) => newestRead.current(signal),
      () =>
        setLast((before) => {
          const now = current.get();
          const kept = before.asked === asked || keepsLast ? before.answer : undefined;
          return { asked, ...now, answer: now.answer ?? kept };
        }),
    );
    const ask = async (read: () => Promise<Answer>) => {
      if (asked !== null) await read().catch(() => {});
    };
    return {
      ...current,
      reload: () => ask(inTurn ? current.again : current.restart),
      /** What went out before the session ended, or before the page was left, may never come back. */
      restart: () => ask(current.restart),
      renew: () => ask(current.renew),
    };
  }, [asked, keepsLast, inTurn]);
  /** Who reads again after a wait may still hold what was asked before it. */
  const shown = useRef(reading);
  useLayoutEffect(() => {
    newestRead.current = read;
    shown.current = reading;
  });

  useEffect(() => {
    void reading.reload();
    return reading.stop;
  }, [reading]);

  const again = useEffectEvent(() => void reading.reload());
  const anew = useEffectEvent(() => void reading.restart());
  const onReturnOrNews = useEffectEvent(() => {
    if (onReturn || reading.get().failed) void reading.renew();
  });
  const names = events.join(" ");
  useEffect(() => {
    const heard = names.split(" ").filter(Boolean) as HouseEventName[];
    const stops = heard.map((name) => hear(name, () => again()));
    stops.push(hear("zq:session-restored", () => anew()));
    stops.push(hearReturn(() => onReturnOrNews()));
    return () => {
      for (const stop of stops) stop();
    };
  }, [names]);

  const isSame = last.asked === asked;
  const now: Reading<Answer> = isSame
    ? last
    : { answer: keepsLast ? last.answer : undefined, failed: false, loading: asked !== null };
  return {
    ...shownReading(now, otherwise),
    reload: useCallback(() => shown.current.reload(), []),
    setAnswer: useCallback(
      (answer: Answer) => {
        if (shown.current === reading) reading.put(answer);
      },
      [reading],
    ),
  };
}
