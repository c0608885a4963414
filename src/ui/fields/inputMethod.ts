import type { KeyboardEvent } from "react";

/** Whether a key belongs to an input method that is composing text: its Enter ends the word, not the message. */
export function isComposing(event: KeyboardEvent): boolean {
  // Some browsers end the composition first; then only the old key code still tells.
  return event.nativeEvent.isComposing || event.keyCode === 229;
}
