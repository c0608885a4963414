import { useEffect, useRef } from "react";

/** Takes the focus over when its view opens, where it has waited on something around the view. */
export function useFocusAwaited<Target extends HTMLElement>() {
  const element = useRef<Target>(null);
  useEffect(() => {
    const waiting = document.activeElement;
    if (waiting !== document.body && waiting?.contains(element.current)) element.current?.focus();
  }, []);
  return element;
}
