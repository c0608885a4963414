import { asRecord, asText } from "../session/replyFields";
import type { TerminalStore } from "./state/terminalStore";
import { goto } from "./viewRouting";

const viewOfEntry = () => asText(asRecord(history.state).terminalView);
const enter = (view: string) => ({ ...asRecord(history.state), terminalView: view });

/** Lets the browser's way back, and a phone's, lead from a view to the one before instead of out of the terminal. */
export function followViewHistory(store: TerminalStore): () => void {
  let { view: shown } = store.get();
  history.replaceState(enter(shown), "");
  const stopFollowing = store.subscribe(() => {
    const { view } = store.get();
    if (view === shown) return;
    shown = view;
    if (viewOfEntry() !== view) history.pushState(enter(view), "");
  });
  const onMove = () => {
    const entered = viewOfEntry();
    // An entry without a view is a link within the page.
    if (entered && entered !== shown) goto(store, entered);
  };
  window.addEventListener("popstate", onMove);
  return () => {
    stopFollowing();
    window.removeEventListener("popstate", onMove);
  };
}
