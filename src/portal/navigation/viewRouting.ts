import { terminalHasView } from "../../workspace/panels/pageViews";
import { placeOfView } from "../places";
import {
  freshConcierge,
  isOpenAt,
  type TerminalRecord,
  type TerminalStore,
  type ViewRequest,
} from "../state/terminalStore";

/** Whether the terminal has a view, at the desk that the member is at. */
export function hasView(record: Pick<TerminalRecord, "houseMode" | "corporate">, key: string): boolean {
  const place = placeOfView(key);
  return terminalHasView(key) && isOpenAt(place?.viewDesk ?? place?.desk, record);
}

/** Shows another of the terminal's views, on what it is asked for. One that isn't there changes nothing. */
export function goto(store: TerminalStore, key: string, request: Omit<ViewRequest, "seq"> = {}): boolean {
  if (!terminalHasView(key)) return false;
  const { view: last, concierge } = store.get();
  store.change((now) => ({
    view: hasView(now, key) ? key : "concierge",
    viewRequest: { ...request, seq: Math.max(Date.now(), (now.viewRequest?.seq ?? 0) + 1) },
  }));
  if (store.get().view !== last) {
    // Whoever leaves a reply finds it stopped when they return; filing goes on.
    concierge.running?.reply.abort();
    store.change(() => ({ concierge: freshConcierge() }));
  }
  return true;
}
