import { asRecord, asText } from "../../session/requests/replyFields";
import { addSignOutTask } from "../../session/signOutTasks";
import { pageSteps } from "../../shell/pageSteps";
import { topDialog } from "../../ui/dialogs/openDialogs";
import { isListingsPanelKey } from "../../workspace/panels/listingPanelKeys";
import { openListings } from "../concierge/state/openPanelRequests";
import type { TerminalRecord, TerminalStore } from "../state/terminalStore";
import { goto } from "./viewRouting";

/** What an entry of the page's history stands for: a view, and how many steps the member had taken in it. */
function entryNow() {
  const { terminalView, terminalSteps } = asRecord(history.state);
  return { view: asText(terminalView), steps: typeof terminalSteps === "number" ? terminalSteps : 0 };
}

const entry = (terminalView: string, terminalSteps: number) => ({
  ...asRecord(history.state),
  terminalView,
  terminalSteps,
});

/** The listings are open beside the conversation, perhaps with one of their homes. */
function listingsShown({ concierge: { panel } }: TerminalRecord): { home?: string } | null {
  const { key, activeProperty } = panel.context ?? {};
  return panel.open && isListingsPanelKey(key) ? { home: activeProperty?.ref } : null;
}

/**
 * Lets the browser's way back, and a phone's, lead to the view before, or a step back within a view, instead of out of
 * the terminal. Who went from a home or its row to a deal room, or to their papers, has the listings beside the
 * conversation again.
 */
export function followViewHistory(store: TerminalStore): () => void {
  /** The browser is on its way back over steps that the member has left by another way. */
  let returning = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  /** As they were when the concierge was last on screen. */
  let listings = listingsShown(store.get());
  const followListings = () => {
    if (store.get().view === "concierge") listings = listingsShown(store.get());
  };

  /** For so many steps the history has entries; what has opened just now may still wait for its own. */
  let entered = 0;

  /** The request whose address was written. */
  let addressed = 0;

  const enterSteps = () => {
    const { view } = store.get();
    const taken = pageSteps.get().length;
    for (let { steps } = entryNow(); steps < taken; steps += 1) history.pushState(entry(view, steps + 1), "");
    entered = taken;
  };

  const settle = () => {
    if (returning) return;
    const { view, viewRequest } = store.get();
    const taken = pageSteps.get().length;
    const now = entryNow();
    const isElsewhere = now.view !== view;
    // The last entry that was left stands for the new view.
    const left = now.steps - (isElsewhere ? 1 : taken);
    if (left > 0) {
      returning = true;
      history.go(-left);
      return;
    }
    if (isElsewhere && now.steps > 0) history.replaceState(entry(view, 0), "");
    else if (isElsewhere) history.pushState(entry(view, 0), "");
    enterSteps();
    // Only now does the view have an entry of its own: the one before must not lead here as well.
    if (viewRequest?.address && viewRequest.seq !== addressed) {
      addressed = viewRequest.seq;
      history.replaceState(history.state, "", viewRequest.address);
    }
  };
  // What closes may make room for something else at once.
  const settleSoon = () => {
    clearTimeout(timer);
    timer = setTimeout(settle);
  };
  /** The way back may come as soon as something is seen, so what opens has its entry by then. */
  const onSteps = () => {
    const { view, steps } = entryNow();
    const isAtEnd = !returning && view === store.get().view && steps === entered;
    if (isAtEnd && pageSteps.get().length > entered) enterSteps();
    settleSoon();
  };

  const onMove = () => {
    const { view, steps } = entryNow();
    if (!returning) {
      const dialog = topDialog();
      const open = pageSteps.get();
      const left = open.slice(steps + Math.max(open.length - entered, 0)).reverse();
      if (view && view !== store.get().view) {
        const shown = listings;
        goto(store, view);
        if (view === "concierge" && shown) openListings(store, shown.home);
      }
      // What lies under a dialog waits until that is closed.
      else if (view) for (const { place, back } of left) if (!dialog || dialog.contains(place)) back();
      // A link within the page, or a view that the member's desk no longer has: the entry stands for what is there.
      history.replaceState(entry(store.get().view, view ? steps : pageSteps.get().length), "");
    }
    returning = false;
    settleSoon();
  };

  history.replaceState(entry(store.get().view, entryNow().steps), "");
  settleSoon();
  const stopFollowing = [store.subscribe(followListings), store.subscribe(settleSoon), pageSteps.subscribe(onSteps)];
  window.addEventListener("popstate", onMove);
  const stop = () => {
    clearTimeout(timer);
    for (const each of stopFollowing) each();
    window.removeEventListener("popstate", onMove);
  };
  // A step back over what closes as the member leaves would keep the page from going.
  stopFollowing.push(addSignOutTask(stop));
  return stop;
}
