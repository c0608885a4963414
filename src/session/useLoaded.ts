import { useCallback, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { type HouseEventName, hear } from "../shell/houseEvents";
import { HouseRefusal } from "./askHouse";
import { failureText } from "./replyFailure";

export interface LoadedOptions {
  /** For a failure without words of its own. */
  otherwise?: string;
  /** What stood stays until the answer to another question is there: the next page, another month. */
  keepsLast?: boolean;
  /** Window events after which it is read again, besides a renewed session. */
  events?: readonly HouseEventName[];
  /** Read again when the member returns to the page. */
  onReturn?: boolean;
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

interface Reading<Answer> {
  asked: string | null;
  answer?: Answer;
  error: string;
  notAllowed: boolean;
  loading: boolean;
}

/**
 * Reads something from the House for a view. `asked` names what is read: another text is another question, which begins
 * empty, and null asks nothing. The newest reading counts, and what was there stays while it is read again.
 */
export function useLoaded<Answer>(
  asked: string | null,
  read: (signal: AbortSignal) => Promise<Answer>,
  { otherwise = "This could not be loaded.", keepsLast = false, events = [], onReturn = false }: LoadedOptions = {},
): Loaded<Answer> {
  const [last, setLast] = useState<Reading<Answer>>({ asked, error: "", notAllowed: false, loading: asked !== null });
  const newest = useRef<{ stop: AbortController; done: Promise<void> } | null>(null);
  const given = useRef({ read, otherwise });
  useLayoutEffect(() => {
    given.current = { read, otherwise };
  });

  const reload = useCallback((): Promise<void> => {
    newest.current?.stop.abort();
    newest.current = null;
    if (asked === null) return Promise.resolve();
    const stop = new AbortController();
    const isNewest = () => newest.current?.stop === stop;
    const load = async () => {
      try {
        const answer = await given.current.read(stop.signal);
        if (isNewest()) setLast({ asked, answer, error: "", notAllowed: false, loading: false });
      } catch (failure) {
        const notAllowed = failure instanceof HouseRefusal && failure.status === 403;
        const error = failureText(failure, given.current.otherwise);
        if (isNewest()) setLast((before) => ({ ...before, asked, error, notAllowed, loading: false }));
      }
      // Whoever waits wants to see the newest answer, and this one was overtaken.
      if (!isNewest()) await newest.current?.done;
    };
    setLast((before) => ({
      asked,
      answer: before.asked === asked || keepsLast ? before.answer : undefined,
      error: "",
      notAllowed: false,
      loading: true,
    }));
    newest.current = { stop, done: Promise.resolve() };
    const done = load();
    newest.current = { stop, done };
    return done;
  }, [asked, keepsLast]);

  useEffect(() => {
    void reload();
    return () => {
      newest.current?.stop.abort();
      newest.current = null;
    };
  }, [reload]);

  /** Who reads again after a wait may still hold what was asked before it. */
  const current = useRef({ asked, reload });
  useLayoutEffect(() => {
    current.current = { asked, reload };
  });
  const again = useEffectEvent(() => void reload());
  const names = events.join(" ");
  useEffect(() => {
    const heard = ["zq:session-restored", ...names.split(" ").filter(Boolean)] as HouseEventName[];
    const stops = heard.map((name) => hear(name, () => again()));
    const onVisible = () => {
      if (document.visibilityState === "visible") again();
    };
    if (onReturn) document.addEventListener("visibilitychange", onVisible);
    return () => {
      for (const stop of stops) stop();
      document.removeEventListener("visibilitychange", onVisible);
    };
  }, [names, onReturn]);

  const setAnswer = useCallback(
    (answer: Answer) => {
      if (current.current.asked !== asked) return;
      newest.current?.stop.abort();
      newest.current = null;
      setLast({ asked, answer, error: "", notAllowed: false, loading: false });
    },
    [asked],
  );

  const isSame = last.asked === asked;
  return {
    answer: isSame || keepsLast ? last.answer : undefined,
    loading: isSame ? last.loading : asked !== null,
    error: isSame ? last.error : "",
    notAllowed: isSame && last.notAllowed,
    reload: useCallback(() => current.current.reload(), []),
    setAnswer,
  };
}
