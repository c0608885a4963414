/*
 * Checks how a chat message and a catalog of offered capabilities combine into a panel command, an
 * operation to propose, a refusal or null. The cases build small catalogs with capability and
 * catalogOf and pass them to resolveChatCapability, so the real matcher runs and nothing is
 * mocked. The actor is a client throughout, while the house mode and the native panels vary
 * through the third argument. The last test turns to suggestedCapabilityCommands, which filters
 * the same kind of catalog into prompts.
 */
import { expect, test } from "vitest";
import type { Capability, CapabilityCatalog } from "../capabilityCatalog";
import { resolveChatCapability } from "./capabilityResolution";
import { suggestedCapabilityCommands } from "./suggestedCapabilityCommands";

const capability = (id: string, panel_id: string, more: Partial<Capability> = {}): Capability => ({
  id,
  label: `The ${panel_id}`,
  panel_id,
  mode: "panel",
  ...more,
});
const catalogOf = (...capabilities: Capability[]): CapabilityCatalog => ({
  version: 1,
  actor: { role: "client" },
  capabilities,
});

const mandates = capability("client.mandates.open", "mandates");
const listings = capability("client.zorv_listings.open", "zqlistings");

test("a panel opens with what the message says of it", () => {
  const open = (text: string, offered: Capability) => resolveChatCapability(text, catalogOf(offered))?.command;
  expect(open("show my mandates", mandates)).toEqual({ type: "custom", key: "mandates", title: "The mandates" });
  expect(open("show my documents about tax", capability("documents.search", "documents"))).toEqual({
    type: "doc-search",
    query: "tax",
  });
  // With no query, record or filter left, the listings are reset: clear and replace are sent along
  // with an empty filters object.
  expect(open("show qent listings", listings)).toMatchObject({ clear: true, replace: true, filters: {} });
  expect(open("do you have villas in JVC?", listings)).toMatchObject({
    query: "JVC",
    filters: { property_type: "villa", community: "JVC" },
  });
  // toEqual also proves what is absent: a named property must not carry clear, replace or filters.
  expect(open("open property named DH-204", listings)).toEqual({
    type: "custom",
    key: "zqlistings",
    title: "The zqlistings",
    entityKind: "property",
    entityQuery: "DH-204",
    query: "DH-204",
  });
});

test("a mandate is proposed with its own fields, or written by hand where the House takes none", () => {
  const text = "create a mandate for a villa";
  const create = capability("client.mandate.create", "chat_operations", { mode: "confirm" });
  expect(resolveChatCapability(text, catalogOf(create))).toMatchObject({ arguments: { brief: text, cls: "property" } });
  // With both offered, the order of the intent's ids decides, not that of the catalog.
  // Capabilities other than client.mandate.create take intent.arguments instead of
  // clientArguments().
  const request = { ...create, id: "lp.request.create" };
  expect(resolveChatCapability(text, catalogOf(create, request))).toMatchObject({ arguments: { kind: "mandate" } });
  const byHand = capability("partner.mandates.open", "mandates");
  expect(resolveChatCapability(text, catalogOf(byHand))?.command).toMatchObject({ action: "prepare", draft: text });
});

test("the listings open also while nothing is known of the House's capabilities", () => {
  expect(resolveChatCapability("do you have villas?", catalogOf())?.command).toMatchObject({ key: "zqlistings" });
  expect(resolveChatCapability("show my mandates", catalogOf())).toMatchObject({ unavailable: true });
});

// The rows follow the order of the checks in refusalOf, and the last one finds no capability at
// all. The order shows in the row for DR-1042: "deals" isn't among the native panels either, yet
// the missing record selector is reported first.
test.each<[string, Capability, string]>([
  ["show my mandates", { ...mandates, available: false, reason: "Ask the Desk first." }, "Ask the Desk first."],
  ["show my mandates", { ...mandates, mode: "confirm" }, "execution contract is unavailable"],
  ["show my mandates", { ...mandates, house_modes: ["corporate"] }, "Switch to Corporate to open this workflow."],
  ["show my mandates for Khalid", mandates, "cannot apply this search"],
  ["show deal DR-1042", capability("agent.deals.open", "deals"), "requires its native record selector"],
  ["show my notes", capability("notes.open", "notes"), "no connected panel"],
  ["show my vault", mandates, "not available to your account"],
])("%j is refused with a reason", (text, offered, reason) => {
  expect(resolveChatCapability(text, catalogOf(offered), { nativePanels: ["mandates"] })).toEqual({
    unavailable: true,
    message: expect.stringContaining(reason),
  });
});

test("the corporate mode refuses to buy and to look up homes", () => {
  for (const text of ["find me a villa", "open property DH-204"]) {
    expect(resolveChatCapability(text, catalogOf(listings), { houseMode: "corporate" })).toMatchObject({
      message: expect.stringContaining("This is a real-estate action."),
    });
  }
});

test.each([
  ["I need a translation office for my law firm in Zug", false],
  ["i need a family office in zurich", false],
  ["I need something for our boats", false],
  ["find me a law office in zug", false],
  ["any villas in JVC?", true],
  ["show me offices in Business Bay", true],
])("at the Private Office %j is for the listings: %j", (text, isForListings) => {
  const offered = catalogOf(listings);
  expect(resolveChatCapability(text, offered)).not.toBeNull();
  // Null means that the message is left alone. A refusal that asks to switch modes is not null and
  // so counts as being for the listings.
  expect(resolveChatCapability(text, offered, { houseMode: "corporate" }) !== null).toBe(isForListings);
});

test("the member is offered what works here, in words that open it", () => {
  const catalog = catalogOf(
    capability("documents.search", "documents"),
    capability("client.vault.open", "documents"),
    capability("notes.open", "notes", { house_modes: ["corporate"] }),
    capability("legal.open", "legal"),
    capability("client.mandate.create", "chat_operations", { mode: "confirm" }),
    capability("client.unheard.of", "documents"),
    { ...mandates, available: false },
  );
  // Three of the eight are left, in catalog order. The notes are connected but belong to the
  // corporate mode, "legal" is not a connected panel, client.unheard.of has no prompt and the
  // mandates are unavailable. The documents and chat_operations panels pass without being named
  // here because they are built in.
  expect(suggestedCapabilityCommands(catalog, ["notes", "mandates"]).map(({ prompt }) => prompt)).toEqual([
    "Show my documents",
    "Open my vault",
    "Create a property mandate",
  ]);
});
