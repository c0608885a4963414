/*
 * Checks that a deal room opens from the page's address and from another view's request, each time
 * against a real terminal store. A terminal starts in the account with the views that its test
 * names, and the shared stop ends what still listens on the window. A test that builds a second
 * terminal calls stop first, or two stores would answer the same address. The last test runs the
 * links together with the house mode, because opening a room by address also changes the desk.
 */
import { afterEach, expect, test, vi } from "vitest";
import { standInHouse } from "../../session/standInHouse";
import { raise } from "../../shell/houseEvents";
import { setPageViews } from "../../workspace/panels/pageViews";
import { createTerminalStore, modeInForce } from "../state/terminalStore";
import { followDealRooms } from "./dealRoomLinks";
import { followHouseMode } from "./followHouseMode";

let stop = () => {};
afterEach(() => {
  stop();
  window.history.replaceState(null, "", window.location.pathname + window.location.search);
});

function terminal(...views: string[]) {
  setPageViews([], ["concierge", "account", ...views]);
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-1" }, view: "account" });
  stop = followDealRooms(store);
  // Hands back a reader instead of a snapshot, so that a test can look again after each event.
  return () => [store.get().view, store.get().viewRequest?.record];
}

// In the first row %2F and %20 are decoded, which gives "DR/7 b". The lone "%" of the second is no
// valid escape, so the text stands as written. The third names no room: followAddress returns
// before it clears the address, and the hash stays.
test.each([
  ["#deal-room:DR%2F7%20b", ["deals", "DR/7 b"], ""],
  ["#deal-room:50%", ["deals", "50%"], ""],
  ["#deal-room:", ["account", undefined], "#deal-room:"],
])("the address's %s opens its room, at the start and later", async (link, expected, left) => {
  window.history.replaceState(null, "", link);
  expect(terminal("deals")()).toEqual(expected);
  expect(window.location.hash).toBe(left);

  stop();
  window.history.replaceState(null, "", window.location.pathname + window.location.search);
  const shown = terminal("deals");
  window.location.hash = link;
  // The browser sends hashchange some time after the hash is set, so the result has to be waited
  // for.
  await vi.waitFor(() => expect(shown()).toEqual(expected));
  expect(window.location.hash).toBe(left);
});

test("a room that is asked for opens; without rooms, only an address leads to the concierge", () => {
  let shown = terminal("deals");
  raise("zq:open-deal-room", { room_id: "DR-1" });
  expect(shown()).toEqual(["deals", "DR-1"]);
  stop();
  shown = terminal();
  raise("zq:open-deal-room", { room_id: "DR-1" });
  expect(shown()).toEqual(["account", undefined]);
  stop();
  window.history.replaceState(null, "", "#deal-room:DR-1");
  expect(terminal()()).toEqual(["concierge", undefined]);
});

test.each(["before", "after"])(
  "a link that comes %s the House's desks leads out of the Private Office",
  async (when) => {
    standInHouse({ "GET /corporate/config": { desks: ["real_estate", "corporate"] } });
    setPageViews([], ["concierge", "deals"]);
    const store = createTerminalStore({ seat: { role: "client", clientId: "CL-1" }, houseMode: "corporate" });
    const stops = [followHouseMode(store)];
    stop = () => {
      for (const each of stops) each();
      localStorage.clear();
      vi.unstubAllGlobals();
    };
    const desksAreKnown = () => vi.waitFor(() => expect(store.get().corporate).not.toBeNull());
    if (when === "after") await desksAreKnown();
    window.history.replaceState(null, "", "#deal-room:DR-1");
    // Starts after followHouseMode, because the address is read at once and the change of desk
    // must already find its listener.
    stops.push(followDealRooms(store));
    await desksAreKnown();
    expect([modeInForce(store.get()), store.get().view]).toEqual(["real_estate", "deals"]);
    expect(store.get().viewRequest?.record).toBe("DR-1");
  },
);
