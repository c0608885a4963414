import { isFocusLost } from "./isFocusLost";

/** The member pressed last with a finger, be it on the keyboard that it brings up: the keys of that one have no code. */
let isFinger = false;
/** The emptied field that got the focus by that press, and the pressed button. */
let waiting: { field: Element; button: Element } | undefined;
const hearPress = (press: PointerEvent | KeyboardEvent) => {
  waiting = undefined;
  isFinger = "code" in press ? isFinger && !press.code : press.pointerType === "touch";
};
globalThis.window?.addEventListener("pointerdown", hearPress, true);
globalThis.window?.addEventListener("keydown", hearPress, true);

/**
 * Whoever has sent what they wrote goes on in the emptied field, unless something else than the pressed button has the
 * focus, or they have marked words meanwhile. A finger's keyboard would cover what came of it, and
 * comes up only for words that they have `begun`.
 */
export function goOnWriting(field: HTMLElement, pressed?: Element, begun = false): void {
  const focused = document.activeElement;
  const isFree = isFocusLost(field) || focused === pressed;
  const marks = document.getSelection()?.isCollapsed === false;
  if (!isFree || marks || (isFinger && !begun)) return;
  if (pressed && focused !== field) waiting = { field, button: pressed };
  field.focus({ preventScroll: true });
}

/**
 * Whether the focus only waits in an emptied field, whose button is closed until the member writes again: what tells the
 * outcome of the press may still take it.
 */
export const isFocusWaiting = (): boolean =>
  document.activeElement === waiting?.field && waiting.button.matches(":disabled");
