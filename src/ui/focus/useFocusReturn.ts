import { type FocusEvent, type MouseEvent, useEffect, useRef } from "react";
import { goOnWriting } from "./goOnWriting";

type TextField = HTMLInputElement | HTMLTextAreaElement;

/** Of all such buttons on the page the one that was pressed last: others may be disabled with it, and don't take part. */
let pressed: HTMLButtonElement | null = null;

/**
 * For a button that is disabled while it works: the browser then takes the focus away. It comes back to the field of the
 * same form that the member came from, where there is something to correct, or else to the button. If the press has emptied
 * a field, the member goes on there; the button may stay disabled until they do.
 */
export function useFocusReturn(working: boolean) {
  const own = useRef<HTMLButtonElement | null>(null);
  const cameFrom = useRef<HTMLElement | null>(null);
  /** What was written around the button when it was pressed. */
  const written = useRef<readonly TextField[]>([]);

  // Cleaning up comes after each change of the page, also after one that takes the button away.
  useEffect(() => () => {
    const button = own.current;
    if (!button || button !== pressed) return;
    const emptied = written.current.filter((field) => field.isConnected && !field.disabled && !field.value);
    // One that goes on as it is hasn't sent anything: it clears a search, or begins anew.
    if (!emptied[0] || (button.isConnected && button.matches("[type=button]:enabled"))) return;
    pressed = null;
    const next = emptied.find((field) => field === cameFrom.current) ?? emptied[0];
    // A question or a view that closes may have its own way back.
    queueMicrotask(() => goOnWriting(next, button));
  });

  useEffect(() => {
    const button = own.current;
    if (working || !button || button !== pressed) return;
    pressed = null;
    if (button.disabled) {
      // A file alone was sent.
      const field = button.form?.querySelector<TextField>("input, textarea");
      if (field) goOnWriting(field, button);
      return;
    }
    // The member may have gone elsewhere meanwhile.
    if (document.activeElement !== document.body && document.activeElement !== button) return;
    const before = cameFrom.current;
    const isField = before?.matches("input, select, textarea") && button.form?.contains(before);
    (isField ? before : button)?.focus({ preventScroll: true });
  }, [working]);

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
      const around = currentTarget.closest("form, section, dialog") ?? document;
      written.current = [...around.querySelectorAll<TextField>("input, textarea")].filter(({ value }) => value);
    },
  };
}
