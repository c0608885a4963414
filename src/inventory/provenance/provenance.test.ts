/*
 * Tests the provenance modules through their exported functions, with plain objects as records and
 * no mocks except the clock. Most cases are tables of a record and its expected words, so a
 * changed label or rule shows up as one named row. The later tests check what holds between
 * modules: that fenced views leave out names, and that filter counts agree with the filter itself.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { resolveRoleFencedProvenance } from "./fencedProvenance";
import { normalizeInventoryAudience } from "./inventoryAudience";
import { computeInventoryFilterCounts, matchesInventoryFilter } from "./inventoryFilter";
import { resolveInventoryGroups } from "./inventoryGroups";
import { resolveProvenance } from "./inventoryProvenance";
import { resolveDeliveryStage, resolveWorkflowChips } from "./inventoryStages";

test("every seat has its audience, and who isn't known is a client", () => {
  // " Desk" and "DEVELOPER" cover trimming and case. "constructor" is a key that plain objects
  // inherit, so it would break a lookup that didn't check for own keys.
  const seats = [" Desk", "mlro", "brokerage", "partner", "capital", "DEVELOPER", "constructor", "", undefined];
  expect(seats.map(normalizeInventoryAudience)).toEqual([
    ...["house", "house", "broker", "broker", "investor", "developer", "client", "client", "client"],
  ]);
});

// Each row holds a case name, a record and its groups in order; toEqual compares arrays by
// position, so the order in which derivedGroups adds them matters.
test.each([
  ["what the House names counts", { inventory_groups: ["agent", "x", "agent"], channel: "desk" }, ["agent"]],
  ["also from its provenance", { provenance: { inventory_groups: ["broker"] } }, ["broker"]],
  ["unknown names don't", { inventory_groups: ["x"], org_kind: "Developer", agent_id: 7 }, ["developer", "agent"]],
  ["desk stock without a seat is the House's", { channel: "desk" }, ["zorv_qent_owned"]],
  ["with a seat it is a broker's", { channel: "desk", source_seat: "S-4" }, ["broker"]],
  ["an item of the desk is nobody's", { channel: "desk", source: { kind: "item" } }, []],
  ["a client with a deed sells", { client_id: "C-1", title_deed_ref: "T-1" }, ["client_resale"]],
  ["an investor sells again", { source: { channel: "capital_resale" } }, ["capital_investor_resale"]],
  ["no record, no group", null, []],
])("groups: %s", (_case, record, groups) => {
  expect(resolveInventoryGroups(record)).toEqual(groups);
});

/** What a record's provenance says in words, and what it asks the House to check. */
function told(record: object | null) {
  // Flattens the nested result to its labels and the review flag, so that a row below can state
  // its expectation in a few words.
  const found = resolveProvenance(record);
  return {
    owner: found.owner_seller.label,
    source: found.original_source.label,
    by: found.uploaded_by.label,
    marketing: found.marketing_relationship.label,
    channel: found.ingestion_channel.label,
    publication: found.publication_status.label,
    review: found.source_review_required,
  };
}

// Uses toEqual on the whole summary, so each of the default labels is pinned here; the rows after
// this test name only what differs.
test("a record that says nothing has a provenance of fixed words", () => {
  expect(told(null)).toEqual({
    owner: "Third-party seller (not Zorv Qent-owned)",
    source: "House Desk Filing",
    by: "Zorv Qent Desk",
    marketing: "House Desk / Off-market evaluation",
    channel: "Direct House filing",
    publication: "Unpublished",
    review: false,
  });
});

// In the first row the record's seat "x" is not a field the resolver reads, and "S-1" from
// source_seat appears instead. In the last, the empty owner label gives the fixed "Third-party
// seller" although a client_id is present, because a sent owner replaces the derived one
// altogether.
test.each([
  [
    "a partner's unit that an agent manages",
    { org_name: "Harbour", seat: "x", source_seat: "S-1", agent_id: "A-1", agent_name: "Rana", agent_ref: "R1" },
    {
      owner: "Third-party seller via Harbour",
      source: "Harbour · Seat S-1",
      by: "Rana (R1) · ZQ Agent",
      channel: "Partner portal submission",
    },
  ],
  [
    "a developer's stock",
    { org_name: "Harbour", org_kind: "developer" },
    { owner: "Harbour (Developer Stock)", by: "Harbour" },
  ],
  [
    "a client's home",
    { client_id: 12, client_name: "Layla" },
    { owner: "Layla (Client Seller)", source: "Private Client (Layla)" },
  ],
  [
    "an import from nobody",
    { channel: "CSV" },
    { source: "Unresolved External Feed", channel: "Imported feed", review: true },
  ],
  [
    "a withheld listing",
    { ref: "LI-4", status: "live", withheld: "no permit" },
    { publication: "Withheld (no permit)", marketing: "House Desk / Off-market evaluation" },
  ],
  [
    "a listing on show",
    { ref: "LI-4", withheld: null },
    {
      publication: "Published · Zorv Qent Listing (Marketed by Zorv Qent)",
      marketing: "Marketed & published by Zorv Qent — single point of contact (not ownership)",
    },
  ],
  [
    "what the House says itself",
    {
      client_id: "C-1",
      channel: "csv",
      provenance: {
        owner_seller: { label: "" },
        original_source: { label: "Old feed", resolved: true },
        ingestion_channel: { is_forwarded_or_imported: false },
        publication_status: { published: true, withheld_reason: null },
      },
    },
    { owner: "Third-party seller", source: "Old feed", channel: "Imported feed", review: false },
  ],
])("provenance of %s", (_case, record, words) => {
  // toMatchObject lets a row leave out labels that don't concern it.
  expect(told(record)).toMatchObject(words);
});

// The record carries a seller and an organisation by name, which gives the fence something to hold
// back; only the House's view may contain them.
test("only the House gets the provenance; partners read where their own record stands", () => {
  const own = { my_upload: true, org_name: "Harbour", seller_name: "Omar" };
  const seen = (seat: string, record: object = own) => resolveRoleFencedProvenance(record, seat);
  expect(seen("desk").provenance?.owner_seller.label).toBe("Omar");
  for (const seat of ["developer", "partner", "agent", "client", "capital", "", "?"]) {
    // Searching the serialised answer covers every field in it, so a name that slipped into a
    // headline or title would fail too, not just one in the provenance.
    expect(JSON.stringify(seen(seat))).not.toMatch(/Omar|Harbour/);
  }
  const submitted = "Submitted through your workspace for Zorv Qent mandate evaluation";
  // The same own record is seen at two moments: not yet listed it reads as submitted, and with
  // status "live" as published. The scope "own_project" isn't counted as an own record by the
  // fence, so it also reads as published.
  expect(seen("broker").representationHeadline).toBe(submitted);
  const published = "Published & marketed by Zorv Qent — single point of contact";
  expect(seen("broker", { ...own, status: "live" }).representationHeadline).toBe(published);
  expect(seen("broker", { scope: "own_project" }).representationHeadline).toBe(published);
  expect(seen("client").representationHeadline).toBe(published);
});

// The stage depends on the current year, so the clock is fixed for these cases; with the real one,
// "Q4 2028" would stop being off-plan once that year came.
describe("in 2026", () => {
  // A day in the middle of the year is 2026 in every time zone, which matters because getFullYear
  // uses local time.
  beforeEach(() => void vi.useFakeTimers({ now: new Date("2026-06-01") }));
  // Gives the real clock back, so the tests after this block don't run on the fixed date.
  afterEach(() => void vi.useRealTimers());

  test.each([
    [{ tenure: "offplan" }, "OFF-PLAN"],
    [{ tenure: "under construction" }, "OFF-PLAN"],
    [{ project_kind: "Off Plan", completion_status: "ready" }, "OFF-PLAN"],
    [{ completion_status: "Ready", handover: "Q4 2028" }, "READY"],
    [{ handover: "Q4 2028" }, "OFF-PLAN"],
    [{ handover: "2027-05-01" }, "OFF-PLAN"],
    [{ handover: "Q1 2026" }, null],
    [{ tenure: "freehold" }, null],
    [null, null],
  ])("%o is %s", (record, stage) => {
    // The rows also settle precedence: words for off-plan beat words for ready, and both beat the
    // handover year. The current year itself, as in "Q1 2026", decides nothing.
    expect(resolveDeliveryStage(record)).toBe(stage);
  });
});

test("a partner's work on a record becomes chips, one of them for how it stands", () => {
  const labels = (record: object) => resolveWorkflowChips(record).map(({ label }) => label);
  // is_mine would earn "My Upload", but the own project suppresses it; the plain status "draft"
  // counts because the record is the partner's own.
  expect(labels({ scope: "own_project", is_mine: true, created_via: "chat", campaign_id: 3, status: "draft" })).toEqual(
    [...["Own Project", "From Chat", "In Campaign", "Draft"]],
  );
  // workflow_status is the first word said, so the house_status "approved" is ignored; the padding
  // and capitals show that the word is normalised before the lookup.
  expect(labels({ is_mine: true, workflow_status: " Under_Offer ", house_status: "approved" })).toEqual([
    ...["My Upload", "under offer"],
  ]);
  // The same status without a sign of ownership gives no chip at all.
  expect(labels({ status: "draft" })).toEqual([]);
  expect(labels({ live_on_zq: true, workflow_status: "draft" })).toEqual(["Live on Zorv Qent"]);
});

test("records are counted in each of their groups, and the filter finds those counted", () => {
  // The first record counts in two groups. The second has no group but needs a source review,
  // being an import from nobody. The third is desk stock, so its source is resolved, and it gets
  // into the review count through its assignment flag; that makes source_review 2.
  const records = [
    { inventory_groups: ["agent", "broker"] },
    { channel: "import" },
    { channel: "desk", provenance: { assignment_review_required: true } },
  ];
  const counts = computeInventoryFilterCounts(records);
  expect(counts).toMatchObject({ all: 3, agent: 1, broker: 1, zorv_qent_owned: 1, developer: 0, source_review: 2 });
  // Runs over every key that was counted, groups with 0 included, so a filter that finds more or
  // fewer records than its count fails here.
  for (const [key, count] of Object.entries(counts)) {
    expect(records.filter((record) => matchesInventoryFilter(record, key))).toHaveLength(count);
  }
  // Input that isn't a list counts as an empty one instead of throwing.
  expect(computeInventoryFilterCounts("?").all).toBe(0);
});
