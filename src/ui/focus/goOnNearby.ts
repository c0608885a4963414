import type { MouseEvent } from "react";
import { TAB_STOPS } from "./focusKeys";
import { isFocusLost } from "./isFocusLost";

/**
 * For a button that its own press takes away or ends, as one that removes a line: whoever pressed it by key goes on at the
 * next control, or else the one before.
 */
export function goOnNearby({ currentTarget, detail }: MouseEvent<HTMLElement>): void {
  // A finger would bring up the keyboard.
  if (detail > 0) return;
  const around = currentTarget.closest("dialog, form, main") ?? document;
  const stops = [...around.querySelectorAll<HTMLElement>(`${TAB_STOPS}, textarea`)];
  const place = stops.indexOf(currentTarget);
  const near = [...stops.slice(place + 1), ...stops.slice(0, place).reverse()];
  setTimeout(() => {
    if (isFocusLost()) near.find((stop) => stop.checkVisibility() && !stop.matches(":disabled, [inert] *"))?.focus();
  });
}
