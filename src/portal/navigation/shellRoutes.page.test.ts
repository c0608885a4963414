/*
 * Checks the ways by which panels, messages and capabilities reach the concierge, and what a
 * notification's panel request contains. The page is given two panels and three views, and the
 * cards on offer follow from these. slowTerminal keeps the store apart from the concierge's
 * listeners, so that a test decides when the concierge comes up: before a request or well after
 * it. Whether it listens is kept outside the store and is reset after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { hear, raise } from "../../shell/houseEvents";
import { setPageViews } from "../../workspace/panels/pageViews";
import { createTerminalStore } from "../state/terminalStore";
import { setConciergeListening } from "./conciergeEvents";
import { cardsOf, notificationPanel, openCapability, relayToConcierge } from "./shellRoutes";

beforeEach(() => setPageViews(["zqlistings", "shared_files"], ["concierge", "account", "calendar"]));
afterEach(() => setConciergeListening(false));

/** A terminal in its account, whose concierge comes up as slowly as on an old phone. */
function slowTerminal() {
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-1" }, view: "account" });
  const heard: unknown[] = [];
  const showConcierge = () => {
    const stops = [
      hear("zq:open-panel", ({ id }) => heard.push(id)),
      hear("zq:concierge-prompt", (prompt) => heard.push(prompt)),
    ];
    // Comes after the listeners are in place: it announces the concierge, and requests that were
    // held for it are raised at that very moment. The other way round they would be lost.
    setConciergeListening(true);
    return () => {
      for (const stop of stops) stop();
    };
  };
  return { store, heard, showConcierge };
}

test("panels and messages asked for outside the conversation all reach it, once each", async () => {
  const { store, heard, showConcierge } = slowTerminal();
  const stopRelay = relayToConcierge(store);
  raise("zq:open-panel", { id: "zqlistings" });
  raise("zq:open-panel", { id: "shared_files" });
  raise("zq:concierge-prompt", "What is due?");
  expect(store.get().view).toBe("concierge");
  // Longer than the relay's delay of 35 ms, so all three requests find no listener yet and have to
  // wait for the concierge to announce itself.
  await new Promise((resolve) => setTimeout(resolve, 80));
  const stop = showConcierge();
  await vi.waitFor(() => expect(heard).toEqual(["zqlistings", "shared_files", "What is due?"]));
  // The concierge hears this one directly, and the relay must keep out of it. The pause that
  // follows would let a second "notes" show up.
  raise("zq:open-panel", { id: "notes" });
  await new Promise((resolve) => setTimeout(resolve, 80));
  expect(heard).toEqual(["zqlistings", "shared_files", "What is due?", "notes"]);
  stop();
  stopRelay();
});

test("the calendar is a view, every other capability a panel", async () => {
  const { store, heard, showConcierge } = slowTerminal();
  const stop = showConcierge();
  openCapability(store, "calendar", "Calendar & Viewings");
  expect(store.get().view).toBe("calendar");
  // The concierge listens, but the calendar is in view, so the request first changes the view and
  // is raised 30 ms later.
  openCapability(store, "zqlistings", "Zorv Qent Listings");
  expect(store.get().view).toBe("concierge");
  await vi.waitFor(() => expect(heard).toEqual(["zqlistings"]));
  stop();
});

test("each house offers what the page can show", () => {
  expect(cardsOf("real_estate").map(({ id }) => id)).toEqual(["zqlistings", "calendar"]);
  expect(cardsOf("corporate").map(({ id }) => id)).toEqual(["shared_files"]);
});

// The notification's filters come before its own entity_id, and among them the order of
// RECORD_FILTERS decides, not that of the object: in the second row room_id wins over doc_id and
// id, and the number 7 becomes "7". With no id anywhere the record is undefined, not an empty
// text.
test.each([
  [{ doc_id: "D-1" }, { title: "Signed", event_type: "doc.signed" }, "D-1"],
  [{ id: "9", room_id: 7, doc_id: "D-1" }, { entity_id: "E-1" }, "7"],
  [{}, { entity_id: "E-1" }, "E-1"],
  [{}, {}, undefined],
])("a notification with %j about %j opens its panel on %s", (filters, notif, record) => {
  expect(notificationPanel("deals", filters, notif)).toEqual({
    id: "deals",
    panel_id: "deals",
    title: "title" in notif ? notif.title : "deals",
    filters,
    notif,
    event_type: "event_type" in notif ? notif.event_type : undefined,
    entity_type: undefined,
    entity_id: record,
    focus_id: record,
  });
});
