import { useEffect, useEffectEvent } from "react";

/**
 * Does something again and again, also in a hidden page: `useEvery(15_000, sales.reload)`. The wait begins when the last
 * time is over, so there are never two at once.
 */
export function useEvery(milliseconds: number, act: () => unknown): void {
  const run = useEffectEvent(act);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    let isOver = false;
    const wait = () => {
      timer = setTimeout(async () => {
        try {
          await run();
        } catch {
          // Whoever acts tells of a failure; the next time may go well.
        }
        if (!isOver) wait();
      }, milliseconds);
    };
    wait();
    return () => {
      isOver = true;
      clearTimeout(timer);
    };
  }, [milliseconds]);
}
