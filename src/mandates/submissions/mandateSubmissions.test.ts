import { afterEach, expect, test, vi } from "vitest";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { getMandateDraft, upsertMandateDraft } from "../drafts/mandateDraftStore";
import { followRecords } from "../drafts/mandateNews";
import { normalizeDisposalDraft, normalizePurchaseDraft } from "../records/mandateNormalisers";
import { submitMandate, submitMandateCard } from "./mandateSubmissions";
import type { MandateInWords } from "./submissionBodies";

afterEach(() => void vi.unstubAllGlobals());

const purchase = (draft: object): MandateInWords => ({ type: "purchase", draft: normalizePurchaseDraft(draft) });
const disposal = (draft: object): MandateInWords => ({ type: "disposal", draft: normalizeDisposalDraft(draft) });
const setting = { dedupKey: "key", clientId: "CL-1", conversationId: "C-1", docs: [] };
const deed = { id: "D-1", title: "Deed" };

test.for<[string, MandateInWords, object[], object]>([
  [
    "a price alone, for any place",
    purchase({ budget_max: 15_000_000 }),
    [],
    {
      ...{ client_ref: "CL-1", auto_activate: true, dedup_key: "key", conversation_id: "C-1", tenure: "either" },
      ...{ areas: [], budget_max: 15_000_000, draft_source: "Property in UAE", doc_node_ids: [] },
    },
  ],
  [
    "a studio in two places",
    purchase({ areas: ["Marina, Palm"], beds_min: 0, budget_min: 0, property_type: "apartment" }),
    [deed],
    {
      ...{ client_ref: "CL-1", auto_activate: true, dedup_key: "key", conversation_id: "C-1", tenure: "either" },
      ...{ areas: ["Marina", "Palm"], beds_min: 0, property_type: "apartment", doc_node_ids: ["D-1"] },
      draft_source: "apartment in Marina, Palm",
    },
  ],
  [
    "a sale by its deed and one price",
    disposal({ community: " Marina ", asking_price_aed: "4,500,000", beds: "3 + maid", baths: "2" }),
    [deed],
    {
      ...{ asset_class: "residential", community: "Marina", asking_price_aed: 4_500_000, expectation_aed: 4_500_000 },
      ...{ beds: 3, marketing_preferences: "Off-Market Private Placement", deed_node_id: "D-1" },
      ...{ doc_node_ids: ["D-1"], dedup_key: "key", conversation_id: "C-1" },
    },
  ],
])("the House gets %s", async ([, mandate, docs, body]) => {
  const record = { id: "M-1" };
  const sent = standInHouse({ "POST /client/requirements": record, "POST /client/disposals": record });
  expect(await submitMandateCard(mandate, { ...setting, docs: docs as (typeof deed)[] })).toEqual(record);
  expect(sent.filter(({ route }) => route.startsWith("POST")).map((request) => request.body)).toEqual([body]);
  expect(getMandateDraft("key")).toMatchObject({ status: "confirmed", entity_id: "M-1" });
});

test.each<[known: object, deed: string, isTaken: boolean]>([
  [{ dedup_key: "other", title_deed_ref: "12/2024" }, "12/2024", false],
  [{ doc_node_ids: ["D-1"] }, "12/2024", false],
  [{ doc_node_ids: ["D-1"], title_deed_ref: "PENDING:77" }, "12/2024", false],
  // This very card, whose answer was lost.
  [{ dedup_key: "key", title_deed_ref: "12/2024" }, "12/2024", true],
  [{ dedup_key: "other", title_deed_ref: "12/2024", active: false }, "12/2024", true],
  // One passport goes with two homes.
  [{ doc_node_ids: ["D-1"], title_deed_ref: "99/2020" }, "12/2024", true],
  [{ title_deed_ref: "will follow" }, "will follow", true],
])("beside the sale %j, a home with the deed %j is given to the House: %s", async (sale, title_deed_ref, isTaken) => {
  const record = { id: "DP-2" };
  standInHouse({ "GET /client/disposals/CL-1": [{ id: "DP-1", ...sale }], "POST /client/disposals": record });
  const mandate = disposal({ community: "Marina", title_deed_ref });
  const given = submitMandateCard(mandate, { ...setting, docs: [deed] });
  if (isTaken) expect(await given).toEqual(record);
  else
    await expect(given).rejects.toThrow(
      "The House has this property on record for sale already, as DP-1. To sell another one,",
    );
});

test("a card that another window has confirmed with other terms shows those that the House has", async () => {
  const recorded = { id: "M-9", dedup_key: "twice", areas: ["Marina"], budget_max: 9_000_000 };
  standInHouse({ "POST /client/requirements": { id: "M-9" }, "GET /client/requirements/CL-1": [recorded] });
  const own = purchase({ areas: ["Marina"], budget_max: 4_100_000 });
  expect(await submitMandateCard(own, { ...setting, dedupKey: "twice" })).toEqual(recorded);
  expect(getMandateDraft("twice")?.draft).toMatchObject({ budget_max: 9_000_000 });
});

test.for<[string, MandateInWords]>([
  ["Please provide at least a preferred location, maximum budget", purchase({ property_type: "villa", brief: " " })],
  ["Please specify the property location", disposal({ community: " ", title_deed_ref: "1/2024" })],
  ["Please provide a Title Deed reference", disposal({ community: "Marina" })],
])("nothing is sent that lacks what the House needs: %s", async ([words, mandate]) => {
  const sent = standInHouse();
  await expect(submitMandateCard(mandate, setting)).rejects.toThrow(words);
  expect(sent).toEqual([]);
});

test.for<[object, string]>([
  [refused(422, "The budget is too low."), "The budget is too low."],
  [{ status: 409, detail: { detail: "Another desk has it." } }, "Another desk has it."],
  [{ status: 500 }, "Disposal Mandate could not be submitted (500)."],
  [{ status: 201 }, "The House did not answer."],
  [{ status: 200, message: "Try again at noon." }, "Try again at noon."],
])("a mandate counts only with the House's id: %o", async ([reply, words]) => {
  standInHouse({ "POST /client/disposals": reply });
  const mandate = disposal({ community: "Marina", title_deed_ref: "1/2024" });
  await expect(submitMandateCard(mandate, { ...setting, dedupKey: words })).rejects.toThrow(words);
  expect(getMandateDraft(words)).toBeNull();
});

test("what is changed of a sale right after the press waits for the next draft", async () => {
  const list = heldAnswer();
  const record = { id: "DP-1", dedup_key: "pressed", asking_price_aed: 4_000_000 };
  standInHouse({ "GET /client/disposals/CL-1": list.answer, "POST /client/disposals": record });
  upsertMandateDraft("pressed", { mandate_type: "disposal", typed: { asking_price_aed: "4000000" } });
  const given = submitMandate("disposal", "CL-1", { dedup_key: "pressed", asking_price_aed: 4_000_000 });
  upsertMandateDraft("pressed", { typed: { asking_price_aed: "4200000" } });
  list.give([]);
  await given;
  const rest = { draft: { asking_price_aed: "4200000" } };
  expect(getMandateDraft("pressed")).toMatchObject({
    status: "confirmed",
    draft: { asking_price_aed: "4000000" },
    rest,
  });
});

test("what is sent for a draft that was withdrawn elsewhere waits for the next one", async () => {
  const record = { id: "CM-1", dedup_key: "over", lifecycle_state: "withdrawn", budget_max: 2_000_000 };
  standInHouse({ "GET /client/requirements/CL-1": [record], "POST /client/requirements": record });
  upsertMandateDraft("over", { typed: { budget_max: 3_000_000 } });
  await submitMandate("purchase", "CL-1", { dedup_key: "over", budget_max: 3_000_000 });
  expect(getMandateDraft("over")).toMatchObject({ status: "confirmed", rest: { draft: { budget_max: 3_000_000 } } });
});

test("a draft follows what the House has under its key: saved terms after a reload, and what was recorded", async () => {
  const row = { id: "CM-1", dedup_key: "kept", status: "draft", areas: ["Marina"], doc_node_ids: ["D-1"] };
  upsertMandateDraft("kept", { draft: { areas: ["Deira"] }, docs: [deed] });
  followRecords("purchase", [row]);
  expect(getMandateDraft("kept")).toMatchObject({
    status: "draft",
    entity_id: "CM-1",
    draft: { areas: ["Marina"] },
    docs: [deed],
  });
  upsertMandateDraft("kept", { draft: { areas: ["Palm"] } });
  followRecords("purchase", [row]);
  expect(getMandateDraft("kept")?.draft.areas).toEqual(["Palm"]);
  followRecords("purchase", [{ ...row, status: "active" }]);
  expect(getMandateDraft("kept")).toMatchObject({ status: "confirmed", draft: { areas: ["Marina"] } });
});
