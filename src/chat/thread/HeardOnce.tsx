import { type ReactNode, useEffect, useState } from "react";

/** By then a screen reader has taken the words up. Whatever closes over them later mustn't make them news again. */
const NEWS_MS = 5000;

interface HeardOnceProps {
  /** The words still grow. */
  arriving: boolean;
  /** When they were first said, in milliseconds; without it, now. */
  since?: number;
  children: ReactNode;
}

/** An answer's words. A screen reader reads them out once, when they are complete, instead of anew with every few. */
export function HeardOnce({ arriving, since, children }: HeardOnceProps) {
  const [isNews, setIsNews] = useState(() => arriving || Date.now() - (since ?? Date.now()) < NEWS_MS);
  useEffect(() => {
    if (arriving) {
      setIsNews(true);
      return;
    }
    const timer = setTimeout(() => setIsNews(false), NEWS_MS);
    return () => clearTimeout(timer);
  }, [arriving]);
  return (
    <div aria-live={isNews ? "polite" : undefined}>
      <div aria-hidden={arriving || undefined}>{children}</div>
    </div>
  );
}
