import { terminalHasView } from "../workspace/panels/pageViews";
import {
  freshConcierge,
  modeInForce,
  type TerminalRecord,
  type TerminalStore,
  type ViewRequest,
} from "./state/terminalStore";

/** What the Private Office has beside its conversation. */
const CORPORATE_VIEWS = ["concierge", "corporate", "messages", "signatures", "account"];

const isOpenIn = (record: TerminalRecord, view: string) =>
  modeInForce(record) !== "corporate" || CORPORATE_VIEWS.includes(view);

/** Shows another of the terminal's views, on what it is asked for. One that isn't there changes nothing. */
export function goto(store: TerminalStore, key: string, request: Omit<ViewRequest, "seq"> = {}): boolean {
  if (!terminalHasView(key)) return false;
  const { view: last, concierge } = store.get();
  store.change((now) => ({
    view: isOpenIn(now, key) ? key : "concierge",
    viewRequest: { ...request, seq: Math.max(Date.now(), (now.viewRequest?.seq ?? 0) + 1) },
  }));
  if (store.get().view !== last) {
    // Whoever leaves a reply finds it stopped when they return; filing goes on.
    concierge.running?.reply.abort();
    store.change(() => ({ concierge: freshConcierge() }));
  }
  return true;
}
