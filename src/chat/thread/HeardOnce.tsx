import { type ReactNode, useEffect, useRef } from "react";
import { readOut } from "./readOut";

/** What was said longer ago is old, however it comes on screen. */
const NEWS_MS = 5000;

interface HeardOnceProps {
  /** The words still grow. */
  arriving?: boolean;
  /** When they were first said, in milliseconds; without it, now. */
  since?: number;
  children: ReactNode;
}

/** Words that a screen reader reads out once, when they are complete. */
export function HeardOnce({ arriving = false, since, children }: HeardOnceProps) {
  const words = useRef<HTMLDivElement>(null);
  const said = useRef(since ?? Date.now());
  const wasArriving = useRef(false);
  useEffect(() => {
    const isNews = wasArriving.current || Date.now() - said.current < NEWS_MS;
    wasArriving.current = arriving;
    if (!arriving && isNews && words.current) readOut(words.current);
  }, [arriving]);
  return <div ref={words}>{children}</div>;
}
