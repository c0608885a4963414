import { useEffect, useState } from "react";

const SHOWN_MS = 2000;

/** Whether something was done a moment ago, such as for a button that says so, and what tells that it was. */
export function useBriefly(): [isRecent: boolean, tell: () => void] {
  const [times, setTimes] = useState(0);
  useEffect(() => {
    if (!times) return;
    const timer = setTimeout(() => setTimes(0), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [times]);
  return [times > 0, () => setTimes((before) => before + 1)];
}
