import { useEffect, useRef } from "react";

/** Gives an element the focus whenever the condition becomes true; with `true`, when its view opens. */
export function useFocusWhen<Target extends HTMLElement>(takesFocus: boolean) {
  const element = useRef<Target>(null);
  useEffect(() => {
    if (takesFocus) element.current?.focus();
  }, [takesFocus]);
  return element;
}
