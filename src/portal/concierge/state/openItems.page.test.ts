/*
 * Checks that the lists of open and closed tabs survive a reload, although the first thread has
 * the fixed id TH-G-CL-9 and may hold another conversation by then. Each store made here stands
 * for one load of the page, and sessionStorage carries the lists between them.
 */
import { afterEach, expect, test } from "vitest";
import { adoptThread, ensureGeneralThreads } from "../../state/conciergeThreads";
import { changeThread, createTerminalStore, type TerminalStore } from "../../state/terminalStore";
import { closeItem, noteShownThread, readOpenItems, threadItem } from "./openItems";

afterEach(() => sessionStorage.clear());

const FIRST = "TH-G-CL-9";

/** The terminal after a reload, whose first thread has the conversation that the member was at last. */
function openStore(latest: string): TerminalStore {
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-9" } });
  ensureGeneralThreads(store, "CL-9");
  readOpenItems(store);
  changeThread(store, FIRST, { convId: latest });
  return store;
}
const stored = (id: string) => ({ id, title: id, last_ts: "" });

test("the tabs above the conversation are there again after a reload, whichever conversation comes first then", () => {
  const store = openStore("c1");
  noteShownThread(store, FIRST);
  for (const id of ["c2", "c3"]) noteShownThread(store, adoptThread(store, "client-concierge", stored(id)));
  closeItem(store, threadItem(`${FIRST}-c3`));
  // By now the first thread is stored under the lasting id for c1. Reading must turn that back
  // into TH-G-CL-9.
  const { openItems } = store.get().concierge;
  readOpenItems(store);
  expect(store.get().concierge.openItems).toEqual(openItems);

  const again = openStore("c2");
  const ids = ["c1", "c3"].map((id) => adoptThread(again, "client-concierge", stored(id)));
  // The lists were read before any conversation was known, so they keep the lasting ids, which the
  // adopted threads then match.
  expect(again.get().concierge.openItems).toEqual({
    threads: [ids[0], `${FIRST}-c2`],
    closed: [threadItem(ids[1] ?? "")],
  });
});
