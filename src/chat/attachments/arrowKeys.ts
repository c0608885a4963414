import type { KeyboardEvent } from "react";

/** Moves the focus up and down through the controls, round the ends. */
export function moveFocusByArrows(event: KeyboardEvent, controls: NodeListOf<HTMLElement>): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  if (!step || !controls.length) return;
  event.preventDefault();
  const focused = Array.from(controls).findIndex((control) => control.matches(":focus"));
  controls[(focused + step + controls.length) % controls.length]?.focus();
}
