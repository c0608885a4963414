/*
 * Plays conversations against the listings search and checks which filter is in force afterwards
 * and which panels open. `converse` builds the chat capabilities around a host that only records,
 * and its `say` takes a member's message, with or without a reply's findings, through the steps of
 * a turn. The filter isn't returned by `say` but read from shared state, and several tests use the
 * same conversation "C-1", so what one of them leaves behind has to be cleared before the next.
 */
import { afterEach, expect, test, vi } from "vitest";
import { normalizePropertyDossier } from "../../../chat/directives/propertyDossierQuery";
import { readHomeWish } from "../../../chat/intents/homeWish";
import { wantsAnswer } from "../../../chat/intents/memberTurn";
import { clearAllClientSessionCaches } from "../../../session/sessionCaches";
import { standInHouse } from "../../../session/standInHouse";
import { hear } from "../../../shell/houseEvents";
import { createChatCapabilities } from "../../../workspace/capabilities/chatCapabilities";
import { listingsFilterInForce } from "../../../workspace/panels/listingsChatFilter";
import type { PanelWish } from "../../../workspace/splitView/panelCommand";
import { narrowListingsBy, openFoundListings } from "./listingsTurn";
import { toTurnInput } from "./turnInput";

afterEach(() => {
  clearAllClientSessionCaches();
  vi.unstubAllGlobals();
});

function converse(thread: string) {
  standInHouse({ "GET /ai/capabilities": { version: 1, actor: { role: "client" }, capabilities: [] } });
  const opened: PanelWish[] = [];
  // `opened` is the very array that the host pushes to, so a test has to empty it in place instead
  // of replacing it.
  const host = { nativePanels: [], onOpen: (wish: PanelWish) => void opened.push(wish), onMessage: () => {} };
  const context = { token: "", thread, houseMode: "real_estate" as const };
  const { handle, enter, openPanel } = createChatCapabilities(context, () => host);
  return {
    enter,
    opened,
    openPanel,
    say: async (text: string, found?: object) => {
      const input = toTurnInput(text);
      // Only a message that wants no answer goes through `handle`; the steps after it run for
      // either kind. The wish is narrowed first, since `openFoundListings` takes the result
      // together with what the reply found.
      if (!wantsAnswer(text)) await handle(text);
      const requirement = narrowListingsBy(input);
      const propertyDossier = normalizePropertyDossier(found);
      openFoundListings({ input, requirement, directives: { propertyDossier }, openPanel });
    },
  };
}

/**
 * The search that the opening message leaves. The undefined `priceMost` pins that there is no
 * ceiling; a field that isn't named here, such as `priceLeast`, goes unchecked unless a row adds
 * it.
 */
const VILLAS = { type: "villa", community: "Palm Jumeirah", priceMost: undefined, purpose: "", readiness: "" };
// A row holds the second message, the search expected after it and, in some, what the reply found.
// Plain `VILLAS` means that the message must leave the search alone, even if it names a home, a
// place or a rent. "only flats" keeps the Palm and changes the type, while "What flats do you
// have" starts anew without a community. "Also in JVC" adds a place, "rather JVC" replaces it. "Up
// to 220k a year" changes nothing by itself, but becomes a rent limit of 220,000 once the reply
// has that budget.
test.each<[text: string, search: object, found?: object]>([
  ["Only those under AED 30 million", { ...VILLAS, priceMost: 30_000_000 }],
  ["Show me those under 20 million", { ...VILLAS, priceMost: 20_000_000 }, { areas: ["Palm Jumeirah"] }],
  ["Find me something over 20 million", { ...VILLAS, priceLeast: 20_000_000 }],
  ["only flats", { ...VILLAS, type: "apartment" }],
  ["only flats in JVC", { type: "apartment", community: "JVC" }],
  ["A villa or townhouse in JVC", { type: "villa, townhouse" }, { areas: ["JVC"], property_type: "townhouse" }],
  ["the middle one, how much rent", VILLAS],
  ["and the 4 bed one, what would it rent for", VILLAS],
  ["the first one, rent?", VILLAS],
  ["marina vs jvc rents and yields", VILLAS],
  ["The first one is nice, do you have others under 20 million", { ...VILLAS, priceMost: 20_000_000 }],
  ["I have moved to Villa 12, Al Wasl Road", VILLAS],
  ["It's too far, JVC please", { ...VILLAS, community: "JVC" }],
  ["This one is too expensive, under 20 million please", { ...VILLAS, priceMost: 20_000_000 }],
  ["the villa, how much rent", VILLAS],
  ["A villa 4.5m, JVC", { type: "villa", community: "JVC", priceMost: 4_500_000 }],
  ["Sorry, I meant JVC", { ...VILLAS, community: "JVC" }],
  ["Up to 220k a year", VILLAS],
  ["Up to 220k a year", { ...VILLAS, purpose: "rent", priceMost: 220_000 }, { budget_max: 220_000 }],
  ["No apartments, please", VILLAS],
  [
    "Show me the lantern",
    { type: "", areas: ["The Lantern"], priceMost: undefined },
    { areas: ["Dubai Marina"], query: "The Lantern", budget_max: 3_000_000 },
  ],
  ["Show me something in Dubai", VILLAS, { query: "Dubai" }],
  ["In any area", { type: "villa", community: "", areas: [] }],
  ["Don't show me off-plan", VILLAS],
  ["My tenant pays rent on the 5th", VILLAS],
  ["Buy furniture for my flat", VILLAS],
  ["Can I sell it now or should I wait", VILLAS],
  ["I'll buy it", VILLAS],
  ["The traffic in Business Bay is awful", VILLAS],
  ["I am ready to sign", VILLAS],
  ["Show all but apartments", VILLAS],
  ["Show all my photos", VILLAS],
  ["How much is a flat in JVC?", VILLAS],
  ["Which villas do you have?", VILLAS],
  ["What flats do you have", { type: "apartment", community: "" }],
  ["And in JVC?", { ...VILLAS, community: "JVC" }],
  ["Also in JVC", { type: "villa", areas: ["Palm Jumeirah", "JVC"] }],
  ["and JVC too", { type: "villa", areas: ["Palm Jumeirah", "JVC"] }, { areas: ["JVC"] }],
  ["The Palm is too far, rather JVC", { type: "villa", areas: ["JVC"] }],
  ["Homes in JVC", { type: "", community: "JVC" }],
  ["What about flats?", { type: "apartment", community: "" }],
  ["Villas, no more than 40 million", { type: "villa", community: "", priceMost: 40_000_000, priceLeast: undefined }],
  ["Show me villas, but not in the Marina", { type: "villa", community: "" }],
  ["Show all flats in JVC", { type: "apartment", community: "JVC" }],
  ["Anything to rent under 300k", { ...VILLAS, priceMost: 300_000, purpose: "rent" }],
  ["Show all", { type: "", community: "" }],
  ["Clear the filters", { type: "", community: "" }],
  ["Find me a flat in JVC under 1,500,000", { type: "apartment", community: "JVC", priceMost: 1_500_000 }],
  ["Clear all filters", { type: "", community: "" }],
  ["Remove the filters", { type: "", community: "" }],
  ["Clear everything", { type: "", community: "" }],
  ["I need to buy milk", VILLAS],
  ["Show me everything under 30 million", { type: "", community: "", priceMost: 30_000_000 }],
])("after the villas on the Palm, %j leaves %j", async (text, search, found) => {
  const { enter, say } = converse("C-1");
  const leave = enter();
  await say("Show me villas in Palm Jumeirah");
  await say(text, found);
  leave();
  // Read after leaving, so the search also has to outlast the stay in the conversation.
  expect(readHomeWish(listingsFilterInForce())).toMatchObject(search);
});

const [HILLS, RANCHES, MEYDAN] = ["Dubai Hills", "Arabian Ranches", "Meydan"];
const BOTH = "villa, townhouse";
// The expected areas follow the member's refusal, not the reply: after "Not Dubai Hills", a reply
// on Arabian Ranches alone still leaves Meydan in. "No townhouses in Meydan" changes nothing,
// since it rules out neither the kind nor the place as a whole; "No townhouses, and not in Meydan"
// cuts both. A row without a fourth value expects both kinds to stay.
test.each<[text: string, found: object, areas: string[], type?: string]>([
  ["We don't want to live in Dubai Hills", { areas: [RANCHES, MEYDAN] }, [RANCHES, MEYDAN]],
  // A reply may name only where the House has homes.
  ["Not Dubai Hills", { areas: [RANCHES] }, [RANCHES, MEYDAN]],
  ["Not Dubai Hills", { areas: [] }, [RANCHES, MEYDAN]],
  ["I don't want Dubai Hills or Meydan, Arabian Ranches is better", { areas: [RANCHES] }, [RANCHES]],
  ["Not Dubai Hills or Meydan or Arabian Ranches", { areas: [] }, []],
  ["I don't like the traffic in Dubai Hills", { areas: [HILLS] }, [HILLS, RANCHES, MEYDAN]],
  ["I don't like the second one in Dubai Hills", { areas: [RANCHES] }, [HILLS, RANCHES, MEYDAN]],
  ["Nothing in Meydan?", { areas: [HILLS, RANCHES] }, [HILLS, RANCHES, MEYDAN]],
  ["up to 8 million", { areas: [RANCHES], property_type: "villa" }, [HILLS, RANCHES, MEYDAN]],
  ["not more than 3 million", { areas: [RANCHES], property_type: "villa" }, [HILLS, RANCHES, MEYDAN]],
  ["no balcony needed", { areas: [RANCHES], property_type: "villa" }, [HILLS, RANCHES, MEYDAN]],
  ["No townhouses in Meydan, please", { areas: [RANCHES], property_type: "villa" }, [HILLS, RANCHES, MEYDAN]],
  ["No townhouses, and not in Meydan", { areas: [RANCHES], property_type: "villa" }, [HILLS, RANCHES], "villa"],
  ["No townhouses, please", { areas: [RANCHES], property_type: "villa" }, [HILLS, RANCHES, MEYDAN], "villa"],
  ["No townhouses, please", { areas: [RANCHES] }, [HILLS, RANCHES, MEYDAN], "villa"],
  ["No off-plan villas, please", { areas: [RANCHES], tenure: "ready" }, [HILLS, RANCHES, MEYDAN]],
  ["No off-plan villas in Meydan", { areas: [RANCHES], tenure: "ready" }, [HILLS, RANCHES, MEYDAN]],
  ["I don't like the second villa", { areas: [RANCHES], property_type: "villa" }, [HILLS, RANCHES, MEYDAN]],
  ["I don't like the second townhouse", { areas: [RANCHES], property_type: "villa" }, [HILLS, RANCHES, MEYDAN]],
])("of three places and two kinds, %j with a reply on %j leaves %j", async (text, found, areas, type = BOTH) => {
  const { enter, say } = converse("C-1");
  const leave = enter();
  await say("Show me villas or townhouses in Dubai Hills, Arabian Ranches or Meydan");
  await say(text, found);
  leave();
  // `community` has to follow the first of the areas, and is empty where none is left.
  expect(readHomeWish(listingsFilterInForce())).toMatchObject({ areas, community: areas[0] ?? "", type });
});

test.each(["Any price", "price doesn't matter", "forget the budget", "money is no object", "no price limit, please"])(
  "%j lifts the ceiling, and a remark on prices doesn't",
  async (text) => {
    const { enter, say } = converse("C-1");
    const leave = enter();
    const search = () => readHomeWish(listingsFilterInForce());
    await say("Show me villas in Palm Jumeirah up to 30 million");
    // The remarks come while the ceiling of 30 million still stands; said after it is lifted, they
    // couldn't show that they leave it alone.
    for (const remark of ["the price is too high", "any price drops lately?"]) await say(remark);
    expect(search()).toMatchObject({ ...VILLAS, priceMost: 30_000_000 });
    await say(text);
    expect(search()).toMatchObject(VILLAS);
    leave();
  },
);

/**
 * The same reply goes with every row, so only the member's words and the search before them make
 * the difference. `auto_submit` is set to show that the reply can't turn on `filesItself`.
 */
const ASKED = { areas: ["Dubai Marina", "Business Bay"], beds_min: 2, auto_submit: true };
const ANSWER = 'My answers:\n- How far may the price go? → AED 3 million\n§ANSWER§{"rid":"r","answers":[]}§/ANSWER§';
// "Which apartments are for sale in Business Bay?" opens the homes, while "Which of my apartments
// in Business Bay are for sale?" asks about the member's own and doesn't. `ANSWER` opens them only
// after an earlier search, as its two rows show; "Thank you" doesn't even then.
test.each<[said: string, opens: boolean, before?: string]>([
  ["2 bed apartments marina max 3m", true],
  ["Anything in Business Bay?", true],
  ["a bigger place, 4 beds", true],
  ["What's available in Dubai Marina?", true],
  ["What else is on the market in the Marina?", true],
  ["Which apartments are for sale in Business Bay?", true],
  ["What is available to me as a member?", false],
  ["What's for sale from my portfolio?", false],
  ["Which of my apartments in Business Bay are for sale?", false],
  ["only with 3 bedrooms", true, "Show me villas in Meydan"],
  [ANSWER, true, "Show me villas in Meydan"],
  [ANSWER, false],
  // The list has homes for sale.
  ["We're looking to rent a 2 bedroom in Downtown", false],
  ["What does a 2 bed in the Marina cost?", false],
  ["Is the Marina noisy at night?", false],
  ["My tenant in JVC wants to leave", false],
  ["We currently rent in Dubai Marina and pay 180k", false],
  ["Thank you", false, "Show me villas in Meydan"],
])("%j, answered with homes, opens them: %j", async (said, opens, before) => {
  const { enter, say, opened } = converse("C-1");
  const leave = enter();
  if (before) await say(before);
  // The message before may have opened a panel itself; only what follows counts.
  opened.length = 0;
  await say(said, ASKED);
  leave();
  expect(opened.length > 0).toBe(opens);
  const search = readHomeWish(listingsFilterInForce());
  // The places are the reply's, also after "Show me villas in Meydan": Dubai Marina and Business
  // Bay then stand instead of Meydan.
  if (opens) expect(search.areas).toEqual(ASKED.areas);
  // Whatever the reply says.
  expect(search.filesItself).toBe(false);
});

test("what the House has opened with an order to look for more keeps it, unless the reply finds other homes", async () => {
  const { enter, openPanel } = converse("C-1");
  const leave = enter();
  const input = toTurnInput("Show me villas in Meydan");
  const requirement = narrowListingsBy(input);
  const filters = { areas: ["Meydan"], auto_submit: true };
  // Done by hand instead of through `say`, because the panel must open between the narrowing and
  // the reply. The reply brings no homes here, so the order given with `auto_submit` must still be
  // in force afterwards.
  openPanel({ type: "custom", key: "zqlistings", filters });
  openFoundListings({ input, requirement, directives: { propertyDossier: null }, openPanel });
  expect(readHomeWish(listingsFilterInForce()).filesItself).toBe(true);
  leave();
});

// With no search before them, these must leave the filter at null, though they name a place or a
// kind of home. The second also stands in the first table, where it leaves an existing search as
// it was.
test.each(["Marina too, we are 6", "I have moved to Villa 12, Al Wasl Road"])("%j begins no search", async (text) => {
  const { enter, say } = converse("C-1");
  const leave = enter();
  await say(text);
  leave();
  expect(listingsFilterInForce()).toBeNull();
});

test("another conversation begins its own search", async () => {
  const [first, second] = [converse("C-1"), converse("C-2")];
  first.enter()();
  await first.say("Show me villas in Palm Jumeirah");
  second.enter()();
  await second.say("Only those under AED 30 million");
  // Only the price comes from the second conversation's message; the empty type and community show
  // that the villas on the Palm weren't carried over.
  expect(readHomeWish(listingsFilterInForce())).toMatchObject({ type: "", community: "", priceMost: 30_000_000 });
});

test("the listings stay on what the member asked for when the reply opens them", () => {
  const onOpen = vi.fn();
  const host = { nativePanels: [], onOpen, onMessage: () => {} };
  const context = { token: "", thread: "", houseMode: "real_estate" as const };
  const { enter, openPanel } = createChatCapabilities(context, () => host);
  const leave = enter();
  const heard = vi.fn();
  const stop = hear("zq:listings-chat-filter", heard);

  const input = toTurnInput("Show me two-bedroom flats in Dubai Marina");
  const propertyDossier = normalizePropertyDossier({ areas: ["Dubai Marina"], beds_min: 2 });
  openFoundListings({ input, requirement: null, directives: { propertyDossier }, openPanel });
  stop();
  leave();
  // One matcher serves both checks, so the panel's filters and the last announced filter must
  // agree on place and bedrooms. Earlier announcements may differ.
  const asked = expect.objectContaining({ community: "Dubai Marina", beds_min: 2 });
  expect(onOpen).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ key: "zqlistings", filters: asked }));
  expect(heard).toHaveBeenLastCalledWith(asked);
});

// The reply names ZQ-2226 in every row, but the panel may open on it only if the member asks to
// see or buy it. Small letters still match, a question or a refusal opens nothing, and "ZQ-222" is
// no match though the reference begins with it.
test.each([
  ["ok show me the third one", "ZQ-2226"],
  ["Is the third one any good?", undefined],
  ["I want to buy zq-2226", "ZQ-2226"],
  ["Should I buy ZQ-2226?", undefined],
  ["I don't want to buy ZQ-2226", undefined],
  ["I want to buy ZQ-222", undefined],
])("%j, answered with a home's reference, opens it: %j", async (text, home) => {
  const { enter, say, opened } = converse("C-1");
  const leave = enter();
  await say("Show me villas in Palm Jumeirah");
  opened.length = 0;
  await say(text, { areas: ["Palm Jumeirah"], query: "ZQ-2226" });
  leave();
  // Without an expected home this compares with undefined, which holds when no panel was opened.
  expect(opened[0]).toEqual(home && expect.objectContaining({ key: "zqlistings", entity_id: home }));
  expect(readHomeWish(listingsFilterInForce())).toMatchObject(VILLAS);
});
