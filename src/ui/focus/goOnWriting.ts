import { isFocusLost } from "./isFocusLost";

/** The member pressed last with a finger, be it on the keyboard that it brings up: the keys of that one have no code. */
let isFinger = false;
/** The emptied field that has the focus since that press. */
let emptied: Element | undefined;
const hearPress = (press: PointerEvent | KeyboardEvent) => {
  emptied = undefined;
  isFinger = "code" in press ? isFinger && !press.code : press.pointerType === "touch";
};
globalThis.window?.addEventListener("pointerdown", hearPress, true);
globalThis.window?.addEventListener("keydown", hearPress, true);

/**
 * Whoever has sent what they wrote goes on in the emptied field, unless something else than the pressed button has the
 * focus, or they have marked words meanwhile. A finger's keyboard would cover what came of it.
 */
export function goOnWriting(field: HTMLElement, pressed?: Element): void {
  const isFree = isFocusLost(field) || document.activeElement === pressed;
  const marks = document.getSelection()?.isCollapsed === false;
  if (!isFree || marks || isFinger) return;
  field.focus({ preventScroll: true });
  if (pressed) emptied = field;
}

/** Whether the focus only waits in an emptied field: what tells the outcome of the press may still take it. */
export const isFocusWaiting = (): boolean => emptied !== undefined && document.activeElement === emptied;
