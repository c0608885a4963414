import { useLayoutEffect, useRef } from "react";
import { isFocusLost } from "./isFocusLost";

/**
 * For a view that opens beside what the member does: when it closes with the focus in it, that returns to where it was.
 * What is read there stays in sight: a conversation may have gone on meanwhile. A view that shows one thing after another
 * gives what is open, so that the focus returns to where the last one was opened.
 */
export function useFocusBack(open: boolean | string): void {
  const before = useRef<Element | null>(null);
  useLayoutEffect(() => {
    if (open) before.current = document.activeElement;
    else if (isFocusLost() && before.current instanceof HTMLElement) before.current.focus({ preventScroll: true });
  }, [open]);
}
