import { useEffect, useRef } from "react";
import { isFocusWaiting } from "./goOnWriting";
import { isFocusLost } from "./isFocusLost";

/** A view that is shown again runs its effects anew, and mustn't jump to an old answer. */
const seen = new WeakSet<object>();

/** The member has gone on to write somewhere else than in the answer's own form, or right beside it. */
function isWritingElsewhere(answer: Element): boolean {
  const focused = document.activeElement;
  const isField = focused?.matches("input, textarea, select, [contenteditable]");
  return Boolean(isField && !(answer.closest("form") ?? answer.parentElement)?.contains(focused));
}

/**
 * Brings what came of an action into sight, once for each answer, and gives the element the focus where the pressed
 * button has gone. The element takes `tabIndex` -1; without an answer nothing moves. An answer that `takesFocus` gets it in
 * any case: the dialog that was sent has closed and led back to its button, as if nothing had come of it.
 */
export function useAnswerInSight<Target extends HTMLElement>(answer: object | null | undefined, takesFocus = false) {
  const element = useRef<Target>(null);
  useEffect(() => {
    if (!answer || seen.has(answer)) return;
    seen.add(answer);
    // After a refusal the button, or its field, takes the focus back by itself.
    requestAnimationFrame(() => {
      const told = element.current;
      if (!told || isWritingElsewhere(told)) return;
      const show = () => told.scrollIntoView({ block: "nearest" });
      show();
      // Rows above it that are laid out late have pushed it away again by then.
      requestAnimationFrame(show);
      if (takesFocus || isFocusLost(told) || isFocusWaiting()) told.focus({ preventScroll: true });
    });
  }, [answer, takesFocus]);
  return element;
}
