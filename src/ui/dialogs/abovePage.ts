import { type RefObject, useLayoutEffect } from "react";
import { onTopDialog, topDialog } from "./openDialogs";

/** The browser lays what opens last on top: each brings what is kept above back there. */
const kept = new Set<() => void>();

/** Lays a popover over the page, whatever that stacks, and under the dialogs that open later. */
export function showAbovePage(element: HTMLElement | null): void {
  element?.showPopover();
  for (const raise of kept) raise();
}

/** Keeps a popover above those that open later, too. Only a dialog lies over it, which has a line for what can't wait. */
export function useAbovePage(view: RefObject<HTMLElement | null>, isShown: boolean): void {
  useLayoutEffect(() => {
    const element = view.current;
    if (!isShown || !element) return;
    const raise = () => {
      element.togglePopover(false);
      element.togglePopover(!topDialog());
    };
    raise();
    kept.add(raise);
    const stopWatching = onTopDialog(raise);
    return () => {
      stopWatching();
      kept.delete(raise);
      if (element.isConnected) element.togglePopover(false);
    };
  }, [view, isShown]);
}
