import { hear, raise } from "../../shell/houseEvents";
import { HouseRefusal } from "../requests/askHouse";
import { failureText } from "../requests/replyFailure";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** The House has told the member of something that it moved: what is on screen is read again. */
    "zorv:house-news": undefined;
  }
}

/** What is known of something that the House is asked for. */
export interface Reading<Answer> {
  /** The newest answer; undefined before the first one. */
  answer?: Answer;
  /** The last reading came to nothing; the answer before it stays. */
  failed: boolean;
  failure?: unknown;
  loading: boolean;
}

export interface HouseReading<Answer> {
  get: () => Reading<Answer>;
  /** Reads at once, and drops what is under way. */
  restart: () => Promise<Answer>;
  /** The same, unasked: a failure stays in sight until the answer is there, or nobody could read it in peace. */
  renew: () => Promise<Answer>;
  /** Reads after what is under way: however often it is asked for, one reading runs and one waits. */
  again: () => Promise<Answer>;
  /**
   * Changes the answer before the House does. A reading that is under way is older and gets the same change, so
   * `update` says how things are now, not by how much they differ.
   */
  change: (update: (now: Answer) => Answer) => void;
  /** Takes this answer in place of the one that is under way. */
  put: (answer: Answer) => void;
  /** Drops what is under way and what waits. */
  stop: () => void;
}

interface Run<Answer> {
  abort: AbortController;
  /** What was changed since it began. */
  changes: ((now: Answer) => Answer)[];
  /** The newest answer, also when this one was overtaken. */
  done: Promise<Answer>;
  next?: Promise<Answer>;
}

/** A caller that awaits the reading gets its failure; where none does, the browser mustn't report it as unhandled. */
function heard<Answer>(promise: Promise<Answer>): Promise<Answer> {
  promise.catch(() => {});
  return promise;
}

/** Reads one thing from the House as often as it is asked to, and keeps the last answer and the last failure. */
export function houseReading<Answer>(
  read: (signal: AbortSignal) => Promise<Answer>,
  changed: () => void,
): HouseReading<Answer> {
  let known: Omit<Reading<Answer>, "loading"> = { failed: false };
  let running: Run<Answer> | null = null;

  const end = (result: typeof known) => {
    known = result;
    running = null;
    changed();
  };

  async function answerOf(
    given: Promise<Answer>,
    { abort, changes }: Pick<Run<Answer>, "abort" | "changes">,
  ): Promise<Answer> {
    const isNewest = () => running?.abort === abort;
    try {
      let answer: Answer = await given;
      if (isNewest()) {
        for (const update of changes) answer = update(answer);
        end({ answer, failed: false });
        return answer;
      }
    } catch (failure) {
      if (isNewest()) {
        end({ answer: known.answer, failed: true, failure });
        throw failure;
      }
    }
    if (running) return running.done;
    throw abort.signal.reason;
  }

  function stop(): void {
    running?.abort.abort();
    running = null;
  }

  function begin(shown: typeof known): Promise<Answer> {
    stop();
    const run = { abort: new AbortController(), changes: [] };
    const given = (async () => read(run.abort.signal))();
    running = { ...run, done: heard(answerOf(given, run)) };
    const { done } = running;
    known = shown;
    changed();
    return done;
  }

  const restart = () => begin({ answer: known.answer, failed: false });

  async function after(run: Run<Answer>): Promise<Answer> {
    await run.done.catch(() => {});
    // What overtook it was asked for later; what was stopped isn't asked for again.
    if (run.abort.signal.aborted) return run.done;
    return running ? running.done : restart();
  }

  return {
    get: () => ({ ...known, loading: running !== null && !known.failed }),
    restart,
    renew: () => begin(known),
    again: () => {
      if (!running) return restart();
      running.next ??= heard(after(running));
      return running.next;
    },
    change: (update) => {
      running?.changes.push(update);
      if (known.answer === undefined) return;
      known = { ...known, answer: update(known.answer) };
      changed();
    },
    put: (answer) => {
      stop();
      end({ answer, failed: false });
    },
    stop,
  };
}

/** A reading as a view shows it. `otherwise` stands for a failure without words of its own. */
export const shownReading = <Answer>({ answer, failed, failure, loading }: Reading<Answer>, otherwise: string) => ({
  answer,
  loading,
  error: failed ? failureText(failure, otherwise) : "",
  notAllowed: failure instanceof HouseRefusal && failure.status === 403,
});

const BURST_MS = 1000;
let burst: { goesOn: boolean } | undefined;

/** The House has moved something. Of a burst of news the first is told at once and the rest in one go: each is read for. */
export function tellHouseNews(): void {
  if (burst) {
    burst.goesOn = true;
    return;
  }
  const own = { goesOn: false };
  burst = own;
  setTimeout(() => {
    burst = undefined;
    if (own.goesOn) tellHouseNews();
  }, BURST_MS);
  raise("zorv:house-news");
}

/** The network may tell of its return before it carries anything: what was read too early is read again then. */
const CARRIES_MS = 5000;
if (typeof window !== "undefined") window.addEventListener("online", () => setTimeout(tellHouseNews, CARRIES_MS));

/** Tells when things may stand otherwise: the member or the network returns, or the House has moved something. */
export function hearReturn(listener: () => void): () => void {
  if (typeof document === "undefined") return () => {};
  const stopNews = hear("zorv:house-news", listener);
  const onChange = () => {
    if (document.visibilityState === "visible") listener();
  };
  document.addEventListener("visibilitychange", onChange);
  window.addEventListener("online", onChange);
  return () => {
    document.removeEventListener("visibilitychange", onChange);
    window.removeEventListener("online", onChange);
    stopNews();
  };
}
