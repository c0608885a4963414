import { useSyncExternalStore } from "react";
import { COMPACT_VIEWPORT_QUERY } from "./compactViewport";

const query = globalThis.window?.matchMedia?.(COMPACT_VIEWPORT_QUERY);

function onChange(changed: () => void): () => void {
  query?.addEventListener("change", changed);
  return () => query?.removeEventListener("change", changed);
}

/** Whether the window is as small as a phone's, upright or on its side. */
export const useCompactViewport = (): boolean => useSyncExternalStore(onChange, () => query?.matches === true);
