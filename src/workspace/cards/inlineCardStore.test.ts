/*
 * Checks how the store takes in, merges and executes the action cards of one conversation. Each
 * test opens a fresh store over a plain session object, feeds it raw cards, and reads the outcome
 * from return values, from inlineCards() or from the cards told to the host. Executions meet
 * canned answers, given by route or through a replaced fetch. Much turns on identity: a card with
 * a known key, id or seq updates that card, and one without joins the last open card of its
 * operation and thread.
 */
import { afterEach, expect, test, vi } from "vitest";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import type { InlineCard } from "./inlineCard";
import { createInlineCardStore } from "./inlineCardStore";
import { normalizeInlineCard } from "./normalizeInlineCard";

afterEach(() => vi.unstubAllGlobals());

/**
 * What is in `host` is laid over the session, so a test can add shownCards. `told` fills in the
 * order in which the store calls onInlineCard.
 */
function openStore(host = {}) {
  const told: InlineCard[] = [];
  const onInlineCard = (card: InlineCard) => told.push(card);
  const session = { apiBase: "https://house.example", token: "t", conversationId: "C-1", onInlineCard, ...host };
  return { told, ...createInlineCardStore(() => session) };
}

const mandate = (fields: object, more = {}) => ({ capability_id: "client.mandate.create", args: fields, ...more });
const EXECUTE = "POST /ai/tools/execute";
/**
 * Ends in the card's seq, a time in milliseconds plus a fraction, which sets it apart from other
 * cards of the same operation and conversation.
 */
const ownKey = expect.stringMatching(/^client\.mandate\.create::C-1::\d/);

test("a card is told what it lacks, whatever its values are called and wherever they stand", () => {
  const { upsertInlineCard } = openStore();
  // The community answers for location, and the price of 0 for budget, since zero is a value. The
  // blank name is dropped, so readiness and bedrooms remain.
  const missing_fields = ["location", "budget", "readiness", "bedrooms", " "];
  const card = upsertInlineCard({ inline_card: mandate({ community: "JVC" }, { max_price_aed: 0, missing_fields }) });
  expect(card).toMatchObject({
    card_type: "operation_confirmation",
    dedup_key: ownKey,
    target_desk: "real_estate_desk",
    missing_fields: ["readiness", "bedrooms"],
    fields: { community: "JVC", max_price_aed: 0, target_desk: "real_estate_desk" },
    status: "pending_confirmation",
  });
  // A plot has no rooms, so bedrooms isn't asked for. The other thread keeps this card from
  // joining the first, whose community and price would answer location and budget.
  expect(
    upsertInlineCard(mandate({ property_type: "Plot" }, { thread_id: "C-2", missing_fields })).missing_fields,
  ).toEqual(["location", "budget", "readiness"]);
});

test("a repeated card brings the first one up to date, and an empty value wipes nothing but rooms", () => {
  const { upsertInlineCard, inlineCards } = openStore();
  const first = upsertInlineCard(mandate({ beds: 2, budget_max_aed: 5, areas: ["JVC"], brief: "Flat" }));
  // Null counts for beds, a room field, but not for the budget. The empty list and the empty text
  // give way to the values already there.
  upsertInlineCard(mandate({ beds: null, budget_max_aed: null, areas: [], brief: "", purpose: "rent" }));
  expect(inlineCards()).toHaveLength(1);
  expect(inlineCards()[0]).toMatchObject({
    seq: first.seq,
    args: { beds: null, budget_max_aed: 5, areas: ["JVC"], brief: "Flat", purpose: "rent" },
  });
  // As soon as the merged values speak of land, a null wipes other fields too, so the budget of 5
  // goes.
  upsertInlineCard(mandate({ asset_class: "Land", budget_max_aed: null }));
  expect(inlineCards()[0]?.args.budget_max_aed).toBeNull();
});

test("a mandate with another key of its own is another one", () => {
  const { upsertInlineCard, inlineCards } = openStore();
  upsertInlineCard(mandate({ community: "JVC" }, { dedup_key: "a" }));
  upsertInlineCard(mandate({ community: "London" }, { dedup_key: "b" }));
  upsertInlineCard(mandate({ budget_max_aed: 5 }, { dedup_key: "a" }));
  expect(inlineCards().map(({ args }) => [args.community, args.budget_max_aed])).toEqual([
    ["JVC", 5],
    ["London", undefined],
  ]);
});

test("without a key, a card goes on with the last of its kind, until that is carried out", async () => {
  standInHouse({ [EXECUTE]: { entity_id: "CM-1" } });
  const { upsertInlineCard, confirmOperation, inlineCards } = openStore();
  const { seq } = upsertInlineCard(mandate({ brief: "A" }, { id: "first" }));
  upsertInlineCard(mandate({ brief: "B" }));
  upsertInlineCard({ capability_id: "client.re.lease.record", args: { unit: "1204" } });
  await confirmOperation(seq);
  // The last mandate is confirmed by now, so this starts a new card. The lease in between is
  // another operation and is passed over.
  upsertInlineCard(mandate({ brief: "C" }));
  upsertInlineCard(mandate({ beds: 2 }));
  // An id finds its card even after it was carried out: the brief changes, the status stays
  // confirmed, and the newer mandate keeps its C.
  upsertInlineCard(mandate({ brief: "B, by the sea" }, { id: "first" }));
  expect(inlineCards().map(({ status, fields }) => [status, fields.brief, fields.beds])).toEqual([
    ["confirmed", "B, by the sea", undefined],
    ["pending_confirmation", undefined, undefined],
    ["pending_confirmation", "C", 2],
  ]);
  expect(new Set(inlineCards().map(({ dedup_key }) => dedup_key)).size).toBe(3);
});

// None of these has a capability_id, operation_id or tool_name, so the operation is derived from
// the one field given. Both cards must arrive at the same one, or the second wouldn't find the
// first.
test.each([
  { action_id: "client.mandate.create" },
  { action_id: "client.disposals.submit" },
  { card_type: "unmet_demand_request_form" },
  { mandate_type: "disposal" },
])("a mandate that is known by %j alone is repeated until it is ordered, and the next one has another key", (named) => {
  const { upsertInlineCard, inlineCards } = openStore();
  const first = upsertInlineCard({ ...named, args: { community: "JVC" } });
  expect(upsertInlineCard({ ...named, args: { notes: "Soon" } })).toMatchObject({ seq: first.seq });
  upsertInlineCard({ ...first, status: "confirmed" });
  upsertInlineCard({ ...named, args: { community: "Meydan" } });
  expect(inlineCards().map(({ status }) => status)).toEqual(["confirmed", "pending_confirmation"]);
  expect(new Set(inlineCards().map(({ dedup_key }) => dedup_key)).size).toBe(2);
});

test("a conversation that comes back goes on with the cards that it shows", () => {
  const yesterday = ["a", "b"].map((dedup_key) =>
    normalizeInlineCard(
      mandate({ beds: 2 }, { dedup_key, status: dedup_key === "a" ? "confirmed" : undefined }),
      "",
      "C-1",
    ),
  );
  const shownCards = vi.fn(() => yesterday);
  const { upsertInlineCard } = openStore({ shownCards });
  expect(upsertInlineCard(mandate({ brief: "A" }))).toMatchObject({ dedup_key: "b", fields: { beds: 2, brief: "A" } });
  expect(upsertInlineCard(mandate({}, { dedup_key: "a" }))).toMatchObject({ status: "confirmed", fields: { beds: 2 } });
  // Either sign closes a card: in the second round b is still pending by status but has a
  // confirmation time. The open card that the first round left in the store isn't considered,
  // because shownCards goes before the store's own list.
  for (const carriedOut of [{ status: "confirmed" }, { confirmed_at: "2026-10-01 09:00:00 UTC" }] as const) {
    shownCards.mockReturnValue(yesterday.map((card) => ({ ...card, ...carriedOut })));
    const next = upsertInlineCard(mandate({ brief: "C" }));
    expect(next).toMatchObject({ dedup_key: ownKey, status: "pending_confirmation" });
  }
});

test("a card is executed with what the member added, and keeps the House's reference", async () => {
  // The 405 sends the execution on to the second route. There the reference comes from
  // mandate_ref, which is looked at before id.
  const sent = standInHouse({
    [EXECUTE]: refused(405, "Method Not Allowed"),
    "POST /ai/capabilities/execute": { record: { id: 0, mandate_ref: "CM-7", target_desk: "villas_desk" } },
  });
  const { upsertInlineCard, confirmOperation, inlineCards, told } = openStore();
  const { seq } = upsertInlineCard(mandate({ brief: "Villa" }, { operation_id: "mandate.new" }));
  const result = await confirmOperation(seq, { budget: 5 });

  expect(result).toMatchObject({ ok: true, ref: "CM-7", target_desk: "villas_desk" });
  expect(sent.map(({ route }) => route)).toEqual([EXECUTE, "POST /ai/capabilities/execute"]);
  const args = { brief: "Villa", target_desk: "real_estate_desk", budget: 5 };
  expect(sent[1]?.body).toEqual(sent[0]?.body);
  expect(sent[1]?.body).toEqual({
    tool_name: "client.mandate.create",
    capability_id: "client.mandate.create",
    operation_id: "mandate.new",
    arguments: args,
    args,
    confirmed: true,
    dedup_key: ownKey,
    thread_id: "C-1",
    conversation_id: "C-1",
    target_desk: "real_estate_desk",
  });
  const confirmed_at = expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d UTC$/);
  expect(inlineCards()[0]).toMatchObject({ status: "confirmed", entity_id: "CM-7", args, confirmed_at });
  expect(told.map(({ status }) => status)).toEqual(["pending_confirmation", "processing", "confirmed"]);
});

test.each([
  ["refuses", { status: 422, detail: { message: "No such area." } }, "No such area."],
  ["says that it failed", { ok: false, error: "The desk is closed." }, "The desk is closed."],
  ["says nothing", { status: 500 }, "Request submission failed (500)"],
])("when the House %s, the card can be tried again with all that was entered", async (_, answer, error) => {
  standInHouse({ [EXECUTE]: answer });
  const { upsertInlineCard, confirmOperation, inlineCards } = openStore();
  const { seq } = upsertInlineCard(mandate({}));
  expect(await confirmOperation(seq, { brief: "Villa" })).toMatchObject({ ok: false, error, args: { brief: "Villa" } });
  // The brief was given only on confirming. It is in the card because confirmOperation writes its
  // args there with every change of status.
  expect(inlineCards()[0]).toMatchObject({ status: "error", retry_ready: true, error, fields: { brief: "Villa" } });
});

test("an answer that isn't one confirms nothing", async () => {
  // A Response has status 200 unless told otherwise, so the failure has to come from the body.
  vi.stubGlobal("fetch", async () => new Response("<html>Welcome</html>"));
  const { upsertInlineCard, confirmOperation } = openStore();
  expect(await confirmOperation(upsertInlineCard(mandate({})))).toMatchObject({ ok: false });
});

test("the outcome of a card stays out of the next conversation", async () => {
  const { answer, give } = heldAnswer();
  standInHouse({ [EXECUTE]: answer });
  const { upsertInlineCard, confirmOperation, inlineCards, clear, told } = openStore();
  const confirming = confirmOperation(upsertInlineCard(mandate({})));
  // Puts a new object in place of the conversation, by which the pending execution later notices
  // that its own was left.
  clear();
  upsertInlineCard(mandate({}));
  give({ entity_id: "CM-1" });
  expect(await confirming).toMatchObject({ ok: true, entity_id: "CM-1" });
  // The caller still learns the outcome, but the host doesn't: without that check it would be told
  // of a confirmed card that is in no list any more.
  expect([inlineCards()[0]?.status, told.at(-1)?.status]).toEqual(["pending_confirmation", "pending_confirmation"]);
});
