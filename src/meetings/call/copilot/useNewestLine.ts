import { useDeferredValue, useLayoutEffect, useRef } from "react";

/** Keeps a list at its newest entry as it grows. What it is to draw comes later in a flood: no press waits for that. */
export function useNewestLine<Line>(lines: readonly Line[]) {
  const list = useRef<HTMLUListElement>(null);
  const drawn = useDeferredValue(lines);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every new entry is scrolled to
  useLayoutEffect(() => {
    if (list.current) list.current.scrollTop = list.current.scrollHeight;
  }, [drawn]);
  return { list, drawn };
}
