import type { KeyboardEvent } from "react";

const UP_AND_DOWN: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowUp: -1 };
export const LEFT_AND_RIGHT: typeof UP_AND_DOWN = { ArrowRight: 1, ArrowLeft: -1 };

/** Moves the focus through the controls, up and down unless told otherwise, round the ends. */
export function moveFocusByArrows(event: KeyboardEvent, controls: ArrayLike<HTMLElement>, steps = UP_AND_DOWN): void {
  const step = steps[event.key];
  if (!step || !controls.length) return;
  event.preventDefault();
  const focused = Array.from(controls).findIndex((control) => control.matches(":focus"));
  controls[(focused + step + controls.length) % controls.length]?.focus();
}

/** What the Tab key stops at. */
export const TAB_STOPS =
  "a[href], button:enabled, input:enabled, iframe, video[controls], [tabindex]:not([tabindex='-1'], :disabled)";

/** Keeps Tab inside the element that hears it, where a browser would go on from a dialog to its own bars. */
export function keepTabInside(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== "Tab") return;
  const stops = [...event.currentTarget.querySelectorAll<HTMLElement>(TAB_STOPS)];
  const [edge, next] = event.shiftKey ? [stops.at(0), stops.at(-1)] : [stops.at(-1), stops.at(0)];
  const isOnStop = stops.some((stop) => stop === event.target);
  if (isOnStop && event.target !== edge) return;
  event.preventDefault();
  next?.focus();
}
