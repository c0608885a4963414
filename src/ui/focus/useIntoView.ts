import { useEffect, useRef } from "react";
import { recentPress } from "./recentPress";

/**
 * Brings an element into sight when it opens, for it may do so where the member doesn't look. One that takes `tabIndex` -1
 * has the focus, too, after a press.
 */
export function useIntoView<Target extends HTMLElement>(opens: boolean) {
  const element = useRef<Target>(null);
  useEffect(() => {
    if (!opens) return;
    element.current?.scrollIntoView({ block: "nearest" });
    if (element.current?.hasAttribute("tabindex") && recentPress()) element.current.focus({ preventScroll: true });
  }, [opens]);
  return element;
}
