import type { DeskBook } from "./deskBook";
import { useWritten } from "./useBook";

export interface DraftRun {
  /** What is being drafted; "" for nothing. */
  running: string;
  /** Runs one draft, unless another runs. */
  start: (name: string, run: (signal: AbortSignal) => Promise<void>) => void;
  /** Ends it: nothing more is written. */
  stop: () => void;
}

interface Running {
  name: string;
  stopping: AbortController;
}

/** One draft of the House's at a time among those of a key. It goes on while its officer looks at another screen. */
export function useDraftRun(book: DeskBook, key: string): DraftRun {
  const [draft, setDraft] = useWritten<Running | null>(book, `draft ${key}`, null);
  const end = (own: Running | null) => setDraft((now) => (now === own ? null : now));
  return {
    running: draft?.name ?? "",
    stop: () => {
      draft?.stopping.abort();
      end(draft);
    },
    start: (name, run) => {
      const own = { name, stopping: new AbortController() };
      if (setDraft((now) => now ?? own) === own) void run(own.stopping.signal).finally(() => end(own));
    },
  };
}
