import { useEffect, useRef } from "react";

/** Gives an element the focus whenever the condition becomes true; with `true`, when its view opens. */
export function useFocusWhen<Target extends HTMLElement>(takesFocus: boolean) {
  const element = useRef<Target>(null);
  /** A view that is shown again runs its effects anew, and mustn't take the caret from another field. */
  const tookFocus = useRef(false);
  useEffect(() => {
    if (takesFocus && !tookFocus.current) element.current?.focus();
    tookFocus.current = takesFocus;
  }, [takesFocus]);
  return element;
}
