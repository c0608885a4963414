import { useSyncExternalStore } from "react";

const listeners = new Set<() => void>();

function listen(changed: () => void): () => void {
  listeners.add(changed);
  window.addEventListener("popstate", changed);
  return () => {
    listeners.delete(changed);
    window.removeEventListener("popstate", changed);
  };
}

/** Shows another screen of the desk. The page stays, with its book and its call, and "Back" leads back. */
export function goToScreen(address: string): void {
  if (address !== window.location.pathname + window.location.search) window.history.pushState(null, "", address);
  for (const changed of [...listeners]) changed();
}

/** Where the page is: a path, and what its address asks for there. */
export const useDeskAddress = (): string =>
  useSyncExternalStore(listen, () => window.location.pathname + window.location.search);
