import { type FocusEvent, type MouseEvent, useEffect, useRef } from "react";

/** Of all such buttons on the page the one that was pressed last: others may be disabled with it, and don't take part. */
let pressed: HTMLButtonElement | null = null;

/**
 * For a button that is disabled while it works: the browser then takes the focus away. It comes back to the field of the
 * same form that the member came from, where there is something to correct, or else to the button.
 */
export function useFocusReturn(disabled: boolean) {
  const own = useRef<HTMLButtonElement | null>(null);
  const cameFrom = useRef<HTMLElement | null>(null);

  useEffect(() => {
    const button = own.current;
    if (disabled || !button || button !== pressed) return;
    pressed = null;
    // The member may have gone elsewhere meanwhile.
    if (document.activeElement !== document.body && document.activeElement !== button) return;
    const before = cameFrom.current;
    const isField = before?.matches("input, select, textarea") && button.form?.contains(before);
    (isField ? before : button)?.focus({ preventScroll: true });
  }, [disabled]);

  return {
    // Some browsers don't give a pressed button the focus, so the press has to tell where it was.
    onMouseDownCapture: () => {
      cameFrom.current = document.activeElement as HTMLElement | null;
    },
    onFocusCapture: ({ relatedTarget }: FocusEvent) => {
      cameFrom.current = relatedTarget as HTMLElement | null;
    },
    onClickCapture: ({ currentTarget }: MouseEvent<HTMLButtonElement>) => {
      own.current = currentTarget;
      pressed = currentTarget;
    },
  };
}
