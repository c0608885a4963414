import { type ReactNode, useSyncExternalStore } from "react";
import { createPortal } from "react-dom";
import { onTopDialog, topDialog } from "./openDialogs";

/** Marks the place at a dialog's top where such a line stands. */
export const LINE_PLACE = "data-dialog-line";

/**
 * A line for whichever dialog lies on top, and nowhere while none is open. A dialog puts the page out of reach; what goes
 * on there and can't wait, such as a call, stays at hand with it.
 */
export function DialogLine({ children }: { children: ReactNode }) {
  const place = useSyncExternalStore(onTopDialog, topDialog)?.querySelector(`[${LINE_PLACE}]`);
  return place ? createPortal(children, place) : null;
}
