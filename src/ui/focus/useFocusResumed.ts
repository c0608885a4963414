import { useLayoutEffect, useRef } from "react";
import { isFocusLost } from "./isFocusLost";

/**
 * For a list inside `Activity`, which steps aside for one of its records: back on screen, it has the focus where it was,
 * unless something else has taken it.
 */
export function useFocusResumed<Target extends HTMLElement>() {
  const view = useRef<Target>(null);
  const last = useRef<HTMLElement | null>(null);
  useLayoutEffect(() => {
    const element = view.current;
    const note = ({ target }: FocusEvent) => {
      last.current = target as HTMLElement;
    };
    element?.addEventListener("focusin", note);
    // What only holds the view may have kept the focus for it.
    const isFree = isFocusLost() || document.activeElement?.contains(element);
    if (last.current && isFree) last.current.focus({ preventScroll: true });
    return () => element?.removeEventListener("focusin", note);
  }, []);
  return view;
}
