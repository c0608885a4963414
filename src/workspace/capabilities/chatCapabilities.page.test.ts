/*
 * Drives the chat capabilities through whole conversations against a House whose answers are
 * scripted by route. `converse` builds and enters a conversation, and collects the requests sent,
 * the panels opened and the words said. Messages go in through `handle`, decisions through
 * `decide` and streamed directives through `applyUiDirective`; the tests then compare what was
 * collected with the live operation and filters. The catalog cache and the page's events outlive a
 * single conversation, so each test ends by leaving and clearing them.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { lastingStorage } from "../../shell/browserStorage";
import { hear } from "../../shell/houseEvents";
import { isPageHeld } from "../../shell/leaveReasons";
import { listingsFilterInForce } from "../panels/listingsChatFilter";
import type { PanelWish } from "../splitView/panelCommand";
import { createChatCapabilities } from "./chatCapabilities";

const CATALOG = "GET /ai/capabilities";
const PROPOSE = "POST /ai/capabilities/proposals";
const CONFIRM = "POST /ai/capabilities/proposals/OP-1/confirm";
/**
 * Has to equal the address that `lookUp` builds, with `kind` before `q`.
 */
const LOOK_UP = "GET /ai/capabilities/resolve-entity?kind=property&q=DH-204";

/**
 * Only the mandate passes "confirm" as its mode, and it is the one that gets proposed instead of
 * just opening a panel.
 */
const capability = (id: string, label: string, panel_id: string, mode = "panel") => ({ id, label, panel_id, mode });
const catalog = {
  version: 1,
  actor: { role: "client" },
  capabilities: [
    capability("client.vault.open", "Open Vault", "documents"),
    capability("chat.operations.open", "Actions", "chat_operations"),
    capability("client.zorv_listings.open", "Listings", "zqlistings"),
    capability("client.mandate.create", "Create a Property Mandate", "chat_operations", "confirm"),
  ],
};
const VILLA = "Find me a villa on the Palm under AED 40 million";
const proposed = { id: "OP-1", capability_id: "client.mandate.create", status: "approval_required" };
/**
 * The spoken receipt is built from these fields: "Recorded client mandate CM-7. Status:
 * submitted."
 */
const record = { entity_type: "client_mandate", id: "CM-7", status: "submitted" };
const recorded = { ...proposed, status: "succeeded", record };

let leave = () => {};
let heard: string[] = [];
beforeEach(() => {
  heard = [];
  // `handle` resets this flag at each message, but tests that only stream directives never call it
  // and would inherit the last value.
  globalThis.__zqZeroMatchTurn = false;
});
// Leaving comes first: it aborts a catalog read that is still under way, which could otherwise
// fill the cache again after it was cleared.
afterEach(() => {
  leave();
  clearAllClientSessionCaches();
  vi.unstubAllGlobals();
});

/**
 * Enters a conversation at once, since `handle` refuses to propose anything while none is open.
 * The given answers are spread last, so a test can replace the catalog or the proposal. An answer
 * that is a function can give something else at each request, which the tests use to play a queue.
 */
function converse(answers: Parameters<typeof standInHouse>[0] = {}) {
  const sent = standInHouse({ [CATALOG]: catalog, [PROPOSE]: proposed, ...answers });
  const opened: PanelWish[] = [];
  const said: string[] = [];
  const onReceipt = vi.fn();
  const capabilities = createChatCapabilities({ token: "t", thread: "C-1", houseMode: "real_estate" }, () => ({
    nativePanels: ["notes", "zqlistings"],
    onOpen: (wish) => opened.push(wish),
    onMessage: (text) => said.push(text),
    // Outcomes and ordinary messages share one list, so an empty `said` means that neither was
    // told.
    onOutcome: ({ text }) => said.push(text),
    onReceipt,
  }));
  const stops = [capabilities.enter(), hear("zq:panel-close", () => heard.push("closed"))];
  leave = () => {
    for (const stop of stops) stop();
  };
  // Request ids show whether the House was asked for the same operation again or for a new one.
  const requestIds = () => sent.filter(({ route }) => route === PROPOSE).map(({ body }) => body.request_id);
  return { ...capabilities, opened, said, onReceipt, requestIds, operation: capabilities.operation.get };
}

test("a lost answer to Confirm leaves the action open, and confirming it again recovers what was recorded", async () => {
  // The 409 carries the recorded receipt beside its `detail`. It can be recovered because
  // `capabilityApiRequest` keeps the whole reply in the refusal it throws.
  const answers = [refused(502, ""), Response.json({ detail: "Decided before.", ...recorded }, { status: 409 })];
  const { handle, decide, operation, opened, said, onReceipt } = converse({ [CONFIRM]: () => answers.shift() ?? {} });
  expect((await handle(VILLA)).message).toMatch(/^Review the proposed action/);
  expect(opened.at(-1)).toMatchObject({ key: "chat_operation", entity_id: "OP-1" });

  // A 502 doesn't tell whether the House recorded anything, so the receipt still awaits approval
  // and nothing is announced.
  await decide("confirm");
  expect(operation()).toMatchObject({ receipt: { status: "approval_required" }, deciding: false });
  expect(operation().error).toMatch(/\(502\)\. Retry this same action to recover its server receipt\.$/);
  expect(said).toEqual([]);

  await decide("confirm");
  expect(operation()).toMatchObject({ receipt: { status: "succeeded" }, error: "" });
  expect(said).toEqual(["Recorded client mandate CM-7. Status: submitted."]);
  // Pressing once more after success must not report the receipt a second time.
  await decide("confirm");
  expect(onReceipt).toHaveBeenCalledTimes(1);
});

test("neither a message nor another receipt takes back a decision that is on its way", async () => {
  const held = heldAnswer();
  const other = { ...proposed, id: "OP-2" };
  const { handle, decide, openReceipt, operation, said } = converse({
    [CONFIRM]: held.answer,
    "GET /ai/capabilities/proposals/OP-2": other,
  });
  await handle(VILLA);
  // Not awaited: the answer is held back so that everything up to `held.give` happens while the
  // decision is on its way.
  const decision = decide("confirm");
  // EXIT asks first.
  expect(isPageHeld()).toBe(true);
  expect((await handle("open my vault")).message).toBe("Opening Vault.");
  expect(operation()).toMatchObject({ receipt: proposed, deciding: true });
  // OP-2 is accepted without complaint, but takes its place only once OP-1 is settled.
  expect(await openReceipt({ ...other, status: "approval_required" })).toBe("");
  // Has no effect while the confirmation runs: OP-2 still awaits approval at the end, and OP-1
  // ends as recorded.
  await decide("reject");

  held.give(recorded);
  await decision;
  expect(isPageHeld()).toBe(false);
  expect(operation()).toMatchObject({ receipt: other, deciding: false, error: "" });
  // The outcome of OP-1 is told although OP-2 is on display by then.
  expect(said).toEqual(["Recorded client mandate CM-7. Status: submitted."]);
});

test.each([
  ["failed", "Mandate desk closed.", "Mandate desk closed."],
  ["refused", undefined, "The action failed. Review its receipt before trying again."],
])(
  "an operation that ends as %s never reads as done, and asking again is a new request",
  async (status, detail, told) => {
    const { handle, decide, operation, said, requestIds } = converse({ [CONFIRM]: { ...proposed, status, detail } });
    await handle(VILLA);
    // Repeating the words before deciding reuses the request id. After the failure a third asking
    // gets a new one, so the ids read a, a, b.
    await handle(VILLA);
    await decide("confirm");
    expect([operation().error, said]).toEqual([told, []]);
    await handle(VILLA);
    const [first, repeated, again] = requestIds();
    expect([repeated === first, again === first]).toEqual([true, false]);
  },
);

test("the same words order nothing twice, until it was withdrawn", async () => {
  const withdrawn = { ...recorded, record: { ...record, status: "withdrawn" } };
  // Three messages use up four answers: the third message meets the withdrawn record and proposes
  // again within the same call.
  const answers = [recorded, recorded, withdrawn, { ...proposed, id: "OP-2" }];
  const { handle, operation, requestIds } = converse({ [PROPOSE]: () => answers.shift() ?? {} });
  await handle(VILLA);
  expect((await handle(VILLA)).message).toMatch(/^This action was already recorded as CM-7/);
  expect((await handle(VILLA)).message).toMatch(/^Review the proposed action/);
  expect(operation().receipt?.id).toBe("OP-2");
  const ids = requestIds();
  // Maps each id to where it first occurs: 0, 0, 0, 3 means that three requests shared one id and
  // the fourth brought its own.
  expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 0, 0, 3]);
});

test("a catalog or a receipt that can't be believed is told, and the member can try again", async () => {
  // The version must be the number 1, not the text "1". The refused catalog is not cached, so the
  // later message reads it afresh.
  const { handle, opened } = converse({ [CATALOG]: { ...catalog, version: "1" } });
  const refusal = { handled: true, error: true };
  expect(await handle("open my vault")).toEqual({ ...refusal, message: expect.stringContaining("Please reload.") });
  // Asks for no capability, so it goes to the model before the catalog is needed, even while that
  // is broken.
  expect(await handle("What does a villa cost?")).toEqual({ handled: false });
  // Replaces the House under the same conversation. This receipt claims success without a record,
  // and must not pass as done.
  standInHouse({ [CATALOG]: catalog, [PROPOSE]: { ...recorded, record: undefined } });
  expect(await handle(VILLA)).toEqual({ ...refusal, message: expect.stringContaining("No local record was created.") });
  expect(opened).toEqual([]);
});

test("what comes after the member has left the conversation counts no more", async () => {
  const held = heldAnswer();
  const { handle, opened, requestIds } = converse({ [PROPOSE]: held.answer });
  const result = handle(VILLA);
  // Waits until the proposal is really under way; leaving sooner would only interrupt the reading
  // of the catalog.
  await vi.waitFor(() => expect(requestIds()).toHaveLength(1));
  leave();
  held.give(proposed);
  expect(await result).toEqual({ handled: true, stale: true });
  expect(opened).toEqual([]);
});

test("a sentence about homes filters the listings, until another panel opens", async () => {
  const { handle, panelFilters } = converse();
  // The filters are set before any capability is matched, so the listings narrow although the
  // model answers. "2m" becomes 2,000,000.
  expect(await handle("2 bed in JVC under 2m")).toEqual({ handled: false });
  expect(panelFilters.get()).toMatchObject({ bedrooms: 2, community: "JVC", max_price_aed: 2_000_000 });
  await handle("open my vault");
  expect(panelFilters.get()).toEqual({});
});

// `onlyRecord` prefers `ref` to `id`, so the first row gives DH-204 and not 71. Two matches name
// no single record. A failed look-up falls back to "none" without a `query`, which sets it apart
// from a search that found nothing.
test.each([
  [
    { status: "single", match: { id: 71, ref: "DH-204" } },
    { entity_id: "DH-204", resolvedEntity: { status: "single" } },
  ],
  [{ status: "multiple", matches: [{ id: "1" }, { id: "2" }] }, { resolvedEntity: { status: "multiple" } }],
  [{ status: "none" }, { resolvedEntity: { status: "none", query: "DH-204" } }],
  // Nobody has looked for that name.
  [refused(500, "No."), { resolvedEntity: expect.not.objectContaining({ query: "DH-204" }) }],
])("a property asked for by name is looked up: %j", async (answer, found) => {
  const { handle, opened } = converse({ [LOOK_UP]: answer });
  await handle("open property named DH-204");
  // `handle` returns before the look-up ends. The panel opens first as resolving, then again with
  // the answer.
  await vi.waitFor(() => expect(opened).toHaveLength(2));
  expect(opened).toMatchObject([{ resolvingEntity: true }, { key: "zqlistings", resolvingEntity: false, ...found }]);
});

// Lower-case words are only a guess at a name, so the answer is awaited before anything opens.
// Several matches are enough to open the listings; "none" or a failure leaves the sentence to the
// model.
test.each([
  [{ status: "multiple", matches: [{ id: "1" }, { id: "2" }] }, true],
  [{ status: "none" }, false],
  [refused(500, "No."), false],
])("what may be a home's name opens the listings only where the House knows it: %j", async (answer, handled) => {
  // `URLSearchParams` writes the space as a plus sign.
  const asked = "GET /ai/capabilities/resolve-entity?kind=property&q=heron+tower";
  const { handle, opened } = converse({ [asked]: answer });
  expect(await handle("show me property heron tower")).toMatchObject({ handled });
  expect(opened.length > 0).toBe(handled);
});

test.each([
  ["Open DH-204", { status: "single", match: { id: 71, ref: "DH-204" } }, true],
  ["can you open DH-204?", { status: "single", match: { ref: "DH-204" } }, true],
  // A mandate, perhaps.
  ["Open DH-204", { status: "none" }, false],
])("%j opens the home with the list behind it as it was, where the House has one: %j", async (text, answer, isHome) => {
  const { handle, opened, panelFilters } = converse({ [LOOK_UP]: answer });
  await handle("2 bed in JVC under 2m");
  // Taken after the search and compared at the end: a wish with an entity, no query and no filters
  // leaves both as they are.
  const search = [panelFilters.get(), listingsFilterInForce()];
  expect(await handle(text)).toMatchObject({ handled: isHome });
  expect(opened).toMatchObject(isHome ? [{ key: "zqlistings", entity_id: "DH-204", query: "" }] : []);
  expect([panelFilters.get(), listingsFilterInForce()]).toEqual(search);
});

const open = (panel_id: string, more: object = {}) => ({ type: "open_panel", open_panel: { panel_id, ...more } });
const mandateCard = { capability_id: "client.mandate.create", data: { brief: "A villa" } };

// The steps build on each other. `clear` drops the beds before the community is set, and DH-205
// then inherits that community. An empty list of matches closes the panel instead of opening it,
// and leaves no filters for DH-206 to inherit.
test("a streamed directive opens a panel, unless it would show no listing", () => {
  const { applyUiDirective, opened, panelFilters } = converse();
  applyUiDirective(open("notes", { match_count: 0 }));
  applyUiDirective(open("zqlistings", { filters: { beds: 2 }, focus_id: "DH-204" }));
  expect(opened).toMatchObject([{ key: "notes" }, { key: "zqlistings", entity_id: "DH-204", panelMode: "split" }]);
  expect(panelFilters.get()).toMatchObject({ beds: 2 });
  applyUiDirective(open("zqlistings", { clear: true, filters: { community: "JVC" } }));
  expect(panelFilters.get()).toMatchObject({ community: "JVC" });
  expect(panelFilters.get()).not.toHaveProperty("beds");
  // Behind a single home the search goes on.
  applyUiDirective(open("zqlistings", { focus_id: "DH-205" }));
  expect(opened.at(-1)).toMatchObject({ entity_id: "DH-205", filters: { community: "JVC" } });
  expect(heard).toEqual([]);

  applyUiDirective(open("zqlistings", { matched_listing_ids: [] }));
  expect([opened.length, heard]).toEqual([4, ["closed"]]);
  // One that has found nothing doesn't.
  applyUiDirective(open("zqlistings", { focus_id: "DH-206" }));
  expect(opened.at(-1)).toMatchObject({ entity_id: "DH-206", filters: {} });
  expect([opened.length, heard]).toEqual([5, ["closed"]]);
  // Malformed directives only have to pass without throwing.
  for (const nonsense of [null, "open", { type: "open_panel", open_panel: 7 }, { type: "dance" }]) {
    applyUiDirective(nonsense);
  }
});

test("a mandate card takes the place of listings that didn't match; other cards leave them", () => {
  const { applyUiDirective, inlineCards } = converse();
  applyUiDirective({ type: "operation_confirmation", payload: mandateCard });
  expect(heard).toEqual([]);
  // The second card for the same capability keeps the `seq` of the first, so it updates that card
  // in place. Only its `zero_matches` closes the listings.
  expect(applyUiDirective({ type: "inline_card", inline_card: { ...mandateCard, zero_matches: true } })?.seq).toBe(
    inlineCards()[0]?.seq,
  );
  expect(heard).toEqual(["closed"]);
  applyUiDirective({ type: "inline_card", inline_card: { card_type: "viewing_slot" } });
  expect([heard.length, inlineCards().length]).toEqual([1, 2]);
});

test("a task to resume is kept for the member's next visit", () => {
  converse().applyUiDirective({ type: "progress", progress: { id: "d1", label: "Sale" } });
  const kept = '{"id":"d1","label":"Sale","desk":"real_estate"}';
  // The key says "unknown" because the directive arrives before the catalog has told the member's
  // role. `desk` is added on keeping; the directive had none.
  expect(lastingStorage.read("zq_resumable_task_unknown_anon")).toBe(kept);
});
