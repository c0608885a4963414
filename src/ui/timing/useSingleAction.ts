import { useCallback, useRef, useState } from "react";

/** Runs one action at a time: a second press while one is under way does nothing. */
export function useSingleAction(): [run: (action: () => Promise<void>) => Promise<void>, busy: boolean] {
  const [busy, setBusy] = useState(false);
  const running = useRef(false);
  const run = useCallback(async (action: () => Promise<void>) => {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    try {
      await action();
    } finally {
      running.current = false;
      setBusy(false);
    }
  }, []);
  return [run, busy];
}
