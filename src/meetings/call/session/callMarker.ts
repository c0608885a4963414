declare global {
  interface Window {
    /** How many calls are drawn in this page. */
    __zqActiveCallCount?: number;
  }
}

/** Marks the page while a call is drawn in it, for what gives way to calls. Returns what takes the mark away. */
export function markOpenCall(): () => void {
  const count = (by: number) => {
    window.__zqActiveCallCount = Math.max(0, (window.__zqActiveCallCount ?? 0) + by);
    const root = document.documentElement;
    if (window.__zqActiveCallCount > 0) root.dataset.zqCall = "open";
    else delete root.dataset.zqCall;
  };
  count(1);
  return () => count(-1);
}
