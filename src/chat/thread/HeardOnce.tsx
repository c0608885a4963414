import { type ReactNode, useEffect, useRef } from "react";
import { messageAround, readOut } from "./readOut";

/** What was said longer ago is old, however it comes on screen. */
const NEWS_MS = 5000;

/** Messages, or words without one, that weren't complete when they were last on screen. */
const unheard = new Set<string | HTMLElement>();

interface HeardOnceProps {
  /** The words still grow. */
  arriving?: boolean;
  /** When they were first said, in milliseconds; without it, now. */
  since?: number;
  /** What is heard after them, and drawn elsewhere. */
  more?: string;
  children: ReactNode;
}

/** Words that a screen reader reads out once, when they are complete and their reader hasn't gone elsewhere. */
export function HeardOnce({ arriving = false, since, more, children }: HeardOnceProps) {
  const words = useRef<HTMLDivElement>(null);
  const said = useRef(since ?? Date.now());
  // biome-ignore lint/correctness/useExhaustiveDependencies: what changes in complete words is no news
  useEffect(() => {
    const element = words.current;
    if (!element) return;
    const message = messageAround(element) ?? element;
    const isNews = unheard.delete(message) || Date.now() - said.current < NEWS_MS;
    if (arriving) return () => void unheard.add(message);
    if (isNews) void readOut(element, more);
  }, [arriving]);
  return (
    <div ref={words} hidden={children === null}>
      {children}
    </div>
  );
}
