import { useSyncExternalStore } from "react";

const asksForLess = () => window.matchMedia("(prefers-reduced-motion: reduce)");

function onChange(changed: () => void): () => void {
  const query = asksForLess();
  query.addEventListener("change", changed);
  return () => query.removeEventListener("change", changed);
}

/** Whether the member asks for less motion. Style sheets see to themselves; this is for motion made by script. */
export function useReducedMotion(): boolean {
  return useSyncExternalStore(
    onChange,
    () => asksForLess().matches,
    () => false,
  );
}
