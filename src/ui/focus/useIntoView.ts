import { useEffect, useRef } from "react";
import { recentPress } from "./recentPress";

/**
 * Brings an element into sight when it opens, for it may do so where the member doesn't look. One that takes `tabIndex` -1
 * has the focus, too, after a press. A number counts the askings.
 */
export function useIntoView<Target extends HTMLElement>(opens: boolean | number) {
  const element = useRef<Target>(null);
  useEffect(() => {
    const opened = element.current;
    if (!opens || !opened) return;
    opened.scrollIntoView({ block: "nearest" });
    if (!opened.hasAttribute("tabindex") || !recentPress()) return;
    // Without a ring around all of it: what stands there is the next to have one.
    opened.style.outline = "none";
    opened.focus({ preventScroll: true });
  }, [opens]);
  return element;
}
