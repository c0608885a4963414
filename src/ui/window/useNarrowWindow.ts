/*
 * Tells whether the window's inner width lies below a limit, and follows it as the window is
 * resized.
 */
import { useSyncExternalStore } from "react";

const NARROW_BELOW = 768;

function onResize(changed: () => void): () => void {
  window.addEventListener("resize", changed);
  return () => window.removeEventListener("resize", changed);
}

export const isNarrowWindow = (below = NARROW_BELOW): boolean => window.innerWidth < below;

/** Whether the window is narrow enough for the phone layout. */
export function useNarrowWindow(below = NARROW_BELOW): boolean {
  // The snapshot is a boolean, so resizing renders again only when the answer changes.
  return useSyncExternalStore(
    onResize,
    () => isNarrowWindow(below),
    () => false,
  );
}
