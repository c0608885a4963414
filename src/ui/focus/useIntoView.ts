import { useEffect, useRef } from "react";

/** Brings an element into sight when it opens, for it may do so where the member doesn't look. */
export function useIntoView<Target extends Element>(opens: boolean) {
  const element = useRef<Target>(null);
  useEffect(() => {
    if (opens) element.current?.scrollIntoView({ block: "nearest" });
  }, [opens]);
  return element;
}
