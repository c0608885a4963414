import { useLayoutEffect, useRef } from "react";

/** Keeps a list at its newest entry as it grows. */
export function useNewestLine<List extends HTMLElement>(lines: readonly unknown[]) {
  const list = useRef<List>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every new entry is scrolled to
  useLayoutEffect(() => {
    if (list.current) list.current.scrollTop = list.current.scrollHeight;
  }, [lines]);
  return list;
}
