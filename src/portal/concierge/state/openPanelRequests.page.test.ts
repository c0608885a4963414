/*
 * Follows requests for panels from their sources (views, notifications, House commands, the page's
 * address, a shared card) to the command that the store ends up with. Each test makes a fresh
 * store through open and reads the panel back with shown or from the command itself. Requests that
 * bring a mandate card are checked in the conversation too, where the card arrives later than the
 * panel.
 */
import { afterEach, expect, test, vi } from "vitest";
import { openSharedListing } from "../../../messaging/groups/sharedCard";
import { readHouseMode } from "../../../session/houseMode";
import { standInHouse } from "../../../session/standInHouse";
import { hear } from "../../../shell/houseEvents";
import { setListingsChatFilter } from "../../../workspace/panels/listingsChatFilter";
import type { OpenPanelRequest } from "../../../workspace/panels/panelRequest";
import { setConciergeListening } from "../../navigation/conciergeEvents";
import { followSharedListings } from "../../navigation/shellRoutes";
import { adoptThread } from "../../state/conciergeThreads";
import { changeThread, createTerminalStore, type TerminalStore } from "../../state/terminalStore";
import { followAddress, followPanelRequest, openConciergePanel } from "./openPanelRequests";

const address = window.location.href;

// The address that was last opened is remembered in a global that isn't reset here. Tests that
// open a panel by address therefore each need a different one.
afterEach(() => {
  window.history.replaceState(null, "", address);
  localStorage.clear();
  vi.unstubAllGlobals();
});

function open(houseMode: "real_estate" | "corporate" = "real_estate", offersOffice = houseMode === "corporate") {
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-9" }, houseMode });
  // An empty list of desks is enough for the Private Office to count as offered.
  if (offersOffice) store.change(() => ({ corporate: { desks: [] } }));
  // Gives the key of an open custom panel. A closed panel and a document search both come out as
  // null.
  const shown = () => {
    const { open: isOpen, command } = store.get().concierge.panel;
    return isOpen && command?.type === "custom" ? command.key : null;
  };
  return { store, shown };
}

// The empty notif of the last row still counts, because any object is truthy. It lets the request
// leave the Private Office, which the same request without it may not do.
test.each<[string, "real_estate" | "corporate", boolean, OpenPanelRequest, string | null]>([
  ["a panel of the Private Office waits for one", "real_estate", false, { id: "corporate_quotes" }, null],
  ["it opens where there is one", "real_estate", true, { id: "corporate_quotes" }, "corporate_quotes"],
  ["the Private Office has no listings", "corporate", true, { id: "zqlistings" }, null],
  ["a notification leads to them all the same", "corporate", true, { id: "zqlistings", notif: {} }, "zqlistings"],
])("%s", (_case, houseMode, offersOffice, request, key) => {
  const { store, shown } = open(houseMode, offersOffice);
  expect(followPanelRequest(store, request)).toBe(key !== null);
  expect(shown()).toBe(key);
  // Holds for the last row alone, the only one that starts in the corporate mode and opens a
  // panel.
  if (houseMode === "corporate" && key) expect(readHouseMode()).toBe("real_estate");
});

test("listings that are asked for as a whole forget what the conversation had narrowed them to", () => {
  const { store } = open();
  setListingsChatFilter({ community: "JVC" });
  followPanelRequest(store, { id: "zqlistings" });
  expect(store.get().concierge.panel.command).toMatchObject({ clear: true, filters: {} });
  // One filter makes the request a narrowed one, so it passes through unchanged and has no clear.
  followPanelRequest(store, { id: "zqlistings", filters: { community: "JVC" } });
  expect(store.get().concierge.panel.command).not.toHaveProperty("clear");
});

// A record's id may come under several names and as a number, and ends as text: 7 becomes "7". A
// tab among the filters can change the panel itself, from messages to email. The thread_id given
// with the listings isn't taken for a home.
test.each([
  ["messages", { conversation_id: 7 }, { key: "messages", entity_id: "7" }],
  ["email", { thread_id: "T-1" }, { key: "email", entity_id: "T-1" }],
  ["messages", { tab: "email", email_id: "E-1" }, { key: "email", entity_id: "E-1" }],
  ["vault", { query: "title deed" }, { type: "doc-search", query: "title deed" }],
  ["documents", undefined, { type: "doc-search", query: "" }],
  ["zqlistings", { community: "JVC", thread_id: "c1" }, { key: "zqlistings", entity_id: undefined }],
])("the House's command for %s with the filters %j shows what they name", (key, filters, command) => {
  const { store } = open();
  openConciergePanel(store, { type: "custom", key, title: key, filters });
  expect(store.get().concierge.panel.command).toMatchObject(command);
});

test("a mandate that is asked for has a card in the conversation beside its panel, with what the request knows; a link opens the panel alone", async () => {
  standInHouse({ "GET /client/disposals/CL-9": [] });
  const { store, shown } = open();
  const thread = adoptThread(store, "client-concierge", { id: "c1", title: "", last_ts: "" });
  changeThread(store, thread, { history: "read" });
  followPanelRequest(store, { id: "disposal_mandate", prefill: { building: "Maple 1" } });
  // The request is answered without waiting for the card, so the card has to be waited for here.
  await vi.waitFor(() => expect(store.messagesOf(thread).all()).toHaveLength(2));
  expect(store.messagesOf(thread).all()[1]?.inlineCards).toMatchObject([{ fields: { building: "Maple 1" } }]);
  expect(shown()).toBe("disposal_mandate");
  // With skipChatStage the mandate isn't looked up at all, so the panel opens and the conversation
  // keeps its two messages.
  followPanelRequest(store, { id: "purchase_mandate", skipChatStage: true });
  expect(shown()).toBe("purchase_mandate");
  expect(store.messagesOf(thread).all()).toHaveLength(2);
});

// A bar separates messages. For a sale only what is said of the member's own home counts: after
// “My home is a 3 bed flat in JVC”, the 4 bedrooms belong to the villas searched for, and beds
// stays 3. For a purchase it is the reverse: Meydan is where the member sells, so areas stays
// empty. The “my” in “my wife” makes nothing the member's own.
test.each([
  ["disposal", "2 bed flat in JVC | under 1.5 million", { community: "", beds: "", asking_price_aed: "" }],
  ["disposal", "What is my 2 bed flat in JVC worth? | villa in Meydan up to 5m", { community: "JVC", beds: "2" }],
  ["disposal", "What is my flat worth? | it's in Dubai Marina, 2 beds", { community: "Marina", beds: "2" }],
  ["disposal", "My home is a 3 bed flat in JVC | Show me villas | with 4 bedrooms", { community: "JVC", beds: "3" }],
  ["disposal", "I have a 2 bed flat in JVC", { community: "JVC", beds: "2" }],
  ["disposal", "How long does it take to sell a flat in JVC?", { community: "JVC" }],
  ["purchase", "I want to sell my villa in Meydan and buy an apartment", { areas: [], property_type: "apartment" }],
  ["purchase", "I want to sell my villa in Meydan and buy an apartment, 2 bedrooms", { areas: [], beds_min: 2 }],
  ["purchase", "I want to buy a villa in Meydan after selling my flat in JVC", { areas: ["Meydan"] }],
  ["purchase", "What is my 2 bed flat worth? | Looking for a villa in JVC", { areas: ["JVC"], beds_min: null }],
  ["purchase", "I want to buy my wife a villa in Meydan", { areas: ["Meydan"], property_type: "villa" }],
])("the card of a %s that the menu opens below “%s” begins with %j", async (type, said, fields) => {
  standInHouse({ "GET /client/disposals/CL-9": [], "GET /client/requirements/CL-9": [] });
  const { store } = open();
  // The id is built from the row, so no two rows share a conversation.
  const thread = adoptThread(store, "client-concierge", { id: `${type} ${said}`, title: "", last_ts: "" });
  changeThread(store, thread, { history: "read" });
  const messages = store.messagesOf(thread);
  for (const text of said.split(" | ")) messages.append({ who: "client", text });
  followPanelRequest(store, { id: `${type}_mandate` });
  await vi.waitFor(() => expect(messages.all().at(-1)?.inlineCards).toMatchObject([{ fields }]));
});

// In the second row listing_id is taken out first, which leaves ?panel=zqlistings to be
// remembered. The second store finds that same address and no home any more, so it opens nothing.
test.each([
  ["?panel=notes", "notes"],
  ["?panel=zqlistings&listing_id=ZQ-7", "zqlistings"],
])("the panel that the address names in %s opens once", (search, panel) => {
  window.history.replaceState(null, "", search);
  const { store, shown } = open();
  followAddress(store);
  expect(shown()).toBe(panel);
  const again = open();
  followAddress(again.store);
  expect(again.shown()).toBeNull();
});

test.each([
  ["its address", followAddress],
  [
    "its card in Messages",
    (store: TerminalStore) => {
      // The card's way in needs the listeners in place before the home is opened. They are removed
      // afterwards, so that they don't answer events of a later test.
      setConciergeListening(true);
      const stops = [
        hear("zq:open-panel", (request) => void followPanelRequest(store, request)),
        followSharedListings(store),
      ];
      openSharedListing("ZQ-7", {});
      for (const stop of stops) stop();
      setConciergeListening(false);
    },
  ],
])("a shared home opens from %s at the desk that has it", (_from, follow) => {
  // Only the first row puts the home into the address. In the other, ZQ-7 can come from nowhere
  // but the card.
  window.history.replaceState(null, "", follow === followAddress ? "?listing_id=ZQ-7" : "/");
  const { store, shown } = open("corporate");
  follow(store);
  // Both rows start in the Private Office, which has no listings, so the panel can only open once
  // the mode has changed to real estate.
  expect([shown(), readHouseMode()]).toEqual(["zqlistings", "real_estate"]);
  expect(store.get().concierge.panel.command).toMatchObject({ title: "Zorv Qent Listings", entity_id: "ZQ-7" });
  // A listing_id left in the address would open the home again with the next concierge.
  expect(location.search).toBe("");
});
