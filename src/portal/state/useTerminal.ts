import { createContext, use, useCallback, useSyncExternalStore } from "react";
import type { TerminalRecord, TerminalStore } from "./terminalStore";

const TerminalContext = createContext<TerminalStore | null>(null);

/** Hands the page's store to the views below. */
export const TerminalProvider = TerminalContext.Provider;

/** The page's store, for actions. What a view shows it reads with `useTerminal`. */
export function useTerminalStore(): TerminalStore {
  const store = use(TerminalContext);
  if (!store) throw new Error("This view needs the terminal's store around it.");
  return store;
}

/**
 * The piece of the terminal's record that a view shows: the view draws again only when that piece becomes another.
 * `select` answers something that lies in the record, or a plain value, never a new list or object.
 */
export function useTerminal<Piece>(select: (record: TerminalRecord) => Piece): Piece {
  const store = useTerminalStore();
  return useSyncExternalStore(
    store.subscribe,
    useCallback(() => select(store.get()), [store, select]),
  );
}
