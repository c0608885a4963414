import { useTerminal, useTerminalStore } from "../state/useTerminal";
import { goto, hasView } from "./viewRouting";

/** The way to a view, its record or its section; none where the page doesn't have it, or the member's desk. */
export type WayTo = (view: string, record?: string, tab?: string) => (() => void) | undefined;

export function useWayTo(): WayTo {
  const store = useTerminalStore();
  const houseMode = useTerminal((record) => record.houseMode);
  const corporate = useTerminal((record) => record.corporate);
  return (view, record, tab) =>
    hasView({ houseMode, corporate }, view) ? () => void goto(store, view, { record, tab }) : undefined;
}
