/*
 * Pins down what a chat message leads to from a given seat: the preferred capability, the fields
 * that go with it, or null when the model should answer. Whole messages go through
 * `matchChatCapability`, so a single row exercises the phrase table, the filters and the order of
 * the tests together. The tables for video calls and for quoted names call their helpers directly.
 * The last table is about running time and not about the answer.
 */
import { describe, expect, it, test } from "vitest";
import { matchChatCapability } from "./capabilityMatcher";
import { isVideoCallRequest, stripEntityQueryPrefix } from "./chatTextPatterns";

/**
 * Gives undefined when nothing matches. The ids are not narrowed to the seat, which is why a
 * client's "Show my flat" expects a `capital.` id first.
 */
const first = (text: string, role = "client") => matchChatCapability(text, role)?.ids[0];

describe("an instruction asks for", () => {
  it.each([
    ["Please show my notes!", "notes.open"],
    ["could you open the latest documents", "documents.search"],
    ["show me my mandates", "client.mandates.open"],
    ["search for deals", "agent.deals.open"],
    ["show my recent actions as a table", "chat.operations.open"],
    ["list all my the book", "house.book.open"],
    ["Show my flat", "capital.portfolio.open"],
    ["Show me my villa on the Palm", "capital.portfolio.open"],
    ["show settlement", "partner.settlement.open"],
    ["show deal desk", "house.dealdesk.open"],
    ["open property upload form", "partner.inventory.upload"],
    ["clients & leads", "broker.clients_leads.open"],
    ["connect my mailbox", "shared.mailbox.open"],
    ["sell my apartment", "client.disposal.form"],
    ["Time to sell the flat", "client.disposal.form"],
    ["List my flat", "client.disposal.form"],
    ["raise a support ticket about the lift", "lp.ticket.create"],
    ["create a property request", "lp.request.create"],
  ])("%j", (text, id) => {
    expect(first(text)).toBe(id);
  });

  it("what the seat calls so", () => {
    // The phrase table alone would put `agent.clients.open` first for all three seats. The other
    // two results hold only because `parseDeterministicPanelIntent` runs before it and looks at
    // the role.
    expect(["agent", "broker", "staff"].map((role) => first("show me the client book", role))).toEqual([
      "agent.clients.open",
      "broker.clients.open",
      "house.clients.open",
    ]);
    expect(first("do you have villas in the Palm?", "developer")).toBe("partner.inventory.open");
    expect(first("do you have Qent listings for villas?", "developer")).toBe("partner.zorv_listings.open");
  });
});

// Several of these lie close to messages that do open something, such as "Sell my villa, or maybe
// not" beside "sell my apartment". A pattern that is loosened too far shows up here.
test.each([
  ["Don’t show my vault"],
  ["what is in my vault"],
  ["Can my wife see my calendar?"],
  ["show my vault https://vault.example"],
  ["show me videos of the Palm"],
  ["compare my mandates with the market"],
  ["please enquire about the school fees"],
  ["create an SPV in DIFC"],
  ["I no longer want to sell my villa"],
  ["I wonder whether to sell my villa"],
  ["Submit a request to change my address"],
  ["Create a request for maintenance"],
  ["Buy furniture for my villa"],
  ["Find a tenant for my flat"],
  ["Find the property papers"],
  ["Buy home insurance"],
  ["My sister is buying a flat in JVC"],
  ["My sister-in-law is buying a flat"],
  ["Buy curtains for a 2 bedroom"],
  ["Find a place to eat"],
  ["Sell my villa, or maybe not"],
  ["I need someone to paint my villa"],
  ["show my notes for\nDear Sir, the rent is due"],
  ["   "],
])("the model answers %j", (text) => {
  expect(matchChatCapability(text, "client")).toBeNull();
});

test.each<[string, string, object]>([
  ["open client named 'Client Seven'", "client", { entityKind: "client", entityQuery: "Client Seven" }],
  ["open property INV-2211", "staff", { entityKind: "property", ids: expect.arrayContaining(["house.book.open"]) }],
  ["show deal DR-1042", "client", { entityId: "DR-1042" }],
  ["show my mandates for Marina", "client", { query: "Marina", ids: expect.arrayContaining(["client.mandates.open"]) }],
  [
    "show 2 bed villas in Dubai Marina under 5m",
    "client",
    { isFilterInstruction: true, filters: { bedrooms: 2, max_price_aed: 5_000_000 } },
  ],
])("%j from a %s seat says which", (text, role, intent) => {
  // Only the fields in the row are compared, so a change in another one, such as `mode`, goes
  // unnoticed here.
  expect(matchChatCapability(text, role)).toMatchObject(intent);
});

const BUYING = ["Buy", "I'd like to buy", "We want to buy", "Please find me", "Hi, my wife and I are looking to buy"];
const BOUGHT = ["a villa", "two apartments", "a small office", "a quiet plot by the sea", "land", "2 bed flats"];
/**
 * Some endings hold words that might turn an order away: "not more than" has a negation in it, and
 * "to rent out" speaks of rent. The empty one leaves the bare order.
 */
const WHERE = [
  "",
  " in JVC",
  " Dubai Marina",
  " close to a school",
  " in DIFC to buy",
  " for my daughter, up to 3 million",
  " budget 4 million",
  ", not more than 4 million",
  " in JVC or JLT to rent out",
];

test.each(BUYING)("whoever begins with %j is proposed a mandate", (opening) => {
  const orders = BOUGHT.flatMap((home) => WHERE.map((where) => `${opening} ${home}${where}`));
  // Each opening makes 6 × 9 = 54 orders. Comparing the misread ones with an empty list names them
  // all in one failure.
  expect(orders.filter((order) => first(order) !== "lp.request.create")).toEqual([]);
});

test("a wish to buy becomes a mandate, but not from the House's own people", () => {
  const text = "I want to buy a villa plot in Dubai Hills for 8m";
  const intent = matchChatCapability(text, "client");
  expect(intent).toMatchObject({ mode: "confirm", arguments: { kind: "private_acquisition", detail: text } });
  // "Plot" outweighs "villa" in the asset class, and "8m" is read as 8,000,000. `toEqual` also
  // refuses further defined fields, so the intake may add nothing else.
  expect(intent?.clientArguments?.()).toEqual({
    brief: text,
    cls: "land",
    budget_max: 8_000_000,
    areas: ["Dubai Hills"],
  });
  // The same wish gives null for staff, while an opening that expressly creates a mandate still
  // gets through.
  expect(matchChatCapability(text, "staff")).toBeNull();
  expect(first("create a mandate for a villa", "staff")).toBe("lp.request.create");
});

// Whom the call is with decides much: "with my broker" asks for one, a first name does not, and
// neither does a call set for a certain hour.
test.each([
  ["start a private video call", true],
  ["Call the house desk", true],
  ["open call with the concierge", true],
  ["don't start a video call", false],
  ["call me a taxi", false],
  ["Hi, could you please start a video call with my broker?", true],
  ["I need to call the house desk", true],
  ["hi can u start a video call", true],
  ["I can't find it. Can we start a video call?", true],
  ["start a call with an advisor", true],
  ["video call please", true],
  ["call the desk by video", true],
  ["can I have a video call with someone?", true],
  ["video call with Omar", false],
  ["video call tomorrow at 5", false],
  ["the video call was bad", false],
  ["too late to start a video call", false],
  ["Please let me know before you start a video call", false],
  ["When the agent arrives, start a video call", false],
  ["can you make a video call cheaper", false],
  ["Please tell me how to start a video call", false],
  ["my wife will call the house desk tomorrow", false],
  ["did she call the house desk", false],
  ["I will call the house desk", false],
  ["start a video call with Khalid", false],
  ["make a video call at 5 pm", false],
])("%j asks for a call: %j", (text, asks) => {
  expect(isVideoCallRequest(text)).toBe(asks);
});

test.each([
  ['named: "Marina Gate"', "Marina Gate"],
  ["ref # INV-1", "INV-1"],
  ["Reflections Tower", "Reflections Tower"],
  ["''", ""],
])("the name in %j is %j", (text, name) => {
  expect(stripEntityQueryPrefix(text)).toBe(name);
});

test.each([
  ["show my ", "all my  "],
  ["open client ", '"'],
  ["create ", "a new "],
  ["", "."],
  ["show notes ", "for "],
  ["I want to buy a villa ", "aed 1.5m to "],
  ["", "The owner hands over the unit in March, once it is paid. "],
])("a long text of %j and many %j is read only once", { timeout: 5_000 }, (opening, piece) => {
  // `repeat` drops the fraction of its count, so each text has about 100,000 characters. The
  // closing "x" keeps patterns that must reach the end from fitting early. Null counts as defined,
  // so what is tested is the time.
  expect(matchChatCapability(`${opening}${piece.repeat(100_000 / piece.length)}x`, "client")).toBeDefined();
});
