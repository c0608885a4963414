import { useLayoutEffect, useRef } from "react";
import { checkIsMobile } from "../../shell/deviceTests";
import { isFocusLost } from "./isFocusLost";

/** On a phone its keyboard would cover what the member comes back to; whoever was writing goes on. */
const bringsKeyboard = (field: Element) =>
  checkIsMobile() && field.matches("input, textarea") && !(field as HTMLInputElement).value;

/**
 * For a view that opens beside what the member does: when it closes with the focus in it, that returns to where it was.
 * What is read there stays in sight: a conversation may have gone on meanwhile. A view that shows one thing after another
 * gives what is open, so that the focus returns to where the last one was opened.
 */
export function useFocusBack(open: boolean | string): void {
  const before = useRef<Element | null>(null);
  useLayoutEffect(() => {
    const element = before.current;
    if (open) before.current = document.activeElement;
    else if (element instanceof HTMLElement && isFocusLost() && !bringsKeyboard(element))
      element.focus({ preventScroll: true });
  }, [open]);
}
