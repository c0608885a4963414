import { useEffect, useRef, useState } from "react";

export interface DraftRun {
  /** What is being drafted; "" for nothing. */
  running: string;
  /** Runs one draft, unless another runs. */
  start: (name: string, run: (signal: AbortSignal) => Promise<void>) => void;
  /** Ends it: nothing more is written. */
  stop: () => void;
}

/** One draft of the House's at a time, which ends with the screen. */
export function useDraftRun(): DraftRun {
  const [running, setRunning] = useState("");
  const stopping = useRef<AbortController>(null);
  useEffect(() => () => stopping.current?.abort(), []);
  const stop = () => {
    stopping.current?.abort();
    stopping.current = null;
    setRunning("");
  };
  return {
    running,
    stop,
    start: (name, run) => {
      if (stopping.current) return;
      const own = new AbortController();
      stopping.current = own;
      setRunning(name);
      void run(own.signal).finally(() => {
        if (stopping.current === own) stop();
      });
    },
  };
}
