import { useEffect, useRef } from "react";
import { isFocusLost } from "./isFocusLost";
import { lastFocused, wasFocusNear } from "./lastFocus";

/**
 * Keeps the focus in a view whose pressed button is gone once `step` has changed. The view takes `tabIndex` -1. One that
 * opens in another one's place, where its button was, gives what was there `before`.
 */
export function useFocusKept<Target extends HTMLElement>(step: unknown, before = step) {
  const element = useRef<Target>(null);
  const shown = useRef(before);
  const earlier = useRef(before === step ? lastFocused() : undefined);
  useEffect(() => {
    if (shown.current === step) return;
    shown.current = step;
    // The member may have gone elsewhere meanwhile, or pressed something in another view of the same record.
    if (element.current && isFocusLost() && wasFocusNear(element.current, earlier.current))
      element.current.focus({ preventScroll: true });
  }, [step]);
  return element;
}
