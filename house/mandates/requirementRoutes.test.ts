/*
 * Runs the purchase requirement routes against a test house, signed in as one client. The tests
 * follow a mandate from draft to active under one key, count listings for each property type, read
 * a brief written in words, and edit a mandate that came without a form. Each test opens a house
 * of its own and closes it at the end, so the key "a" can be used again.
 */
import { expect, test } from "vitest";
import { extractClientMandateIntake } from "../../src/chat/intents/listingFilters";
import { MANDATE_BRIEF_EXAMPLE } from "../../src/mandates/records/mandateRecords";
import { findSeatByCode } from "../accounts";
import { openTestHouse } from "../testHouse";
import { recordMandateWish } from "./mandates";

test("what a client looks for becomes a mandate, one for its key, once it isn't a draft any more", async () => {
  const house = await openTestHouse();
  const daniel = await house.signIn("ZQ-DANIEL-CREEK");
  const wish = {
    areas: ["Dubai Marina"],
    beds_min: 2,
    budget_max: 3_000_000,
    property_type: "apartment",
    tenure: "ready",
  };
  // Members of the argument win over the wish and the key, so each call sends the whole form again
  // with a few changes. The key stays "a" unless a call names another.
  const file = (more: object) => house.post("/client/requirements", { ...wish, dedup_key: "a", ...more }, daniel);
  const ask = async (path: string) => {
    const headers = { authorization: `Bearer ${daniel}` };
    return (await house.app.inject({ url: `/api${path}`, headers })).json();
  };
  const mandates = () => ask("/client/mandates/CL-1003");
  const draft = await file({ auto_activate: false });
  expect(draft.body).toMatchObject({ id: expect.stringMatching(/^CM-/), matches_computed: expect.any(Number) });
  // The draft exists by now, but mandatesOf leaves drafts out of this list.
  expect(await mandates()).toEqual([]);
  // A draft takes what is said with its activation; from then on it stands.
  expect((await file({ auto_activate: true, beds_min: 3 })).body.id).toBe(draft.body.id);
  // This call would be active too, but the mandate is no longer a draft, so recordMandate returns
  // it unchanged. That is why the brief below says 3 bedrooms and not 4.
  expect((await file({ beds_min: 4 })).body.id).toBe(draft.body.id);
  expect(await mandates()).toMatchObject([
    {
      brief: "3-bedroom ready apartment in Dubai Marina, up to AED 3,000,000",
      budget_max: 3_000_000,
      status: "active",
    },
  ]);
  // With no area and no budget the wish isn't placed, and type, bedrooms and tenure don't make up
  // for that. The refusal comes before anything is recorded, so key "b" is still free for the next
  // call.
  const nothing = { areas: [], budget_max: null, dedup_key: "b" };
  expect((await file(nothing)).status).toBe(422);
  // The sourcing conditions are enough to file it: they become the brief in place of a composed
  // sentence.
  await file({ ...nothing, auto_activate: false, sourcing_conditions: "Only on a quiet lane" });
  // Unlike the mandates list, this one holds drafts, and a draft is resumable.
  expect(await ask("/client/requirements/CL-1003")).toMatchObject([
    { dedup_key: "a", status: "active", areas: ["Dubai Marina"], beds_min: 3 },
    { dedup_key: "b", status: "draft", resumable: true, sourcing_conditions: "Only on a quiet lane" },
  ]);
  for (const path of ["requirements", "mandates"]) {
    expect((await house.get(`/client/${path}/CL-1001`, daniel)).status).toBe(403);
  }
  await house.close();
});

test("a mandate for any type that its form offers finds what the House has of it", async () => {
  const house = await openTestHouse();
  const daniel = await house.signIn("ZQ-DANIEL-CREEK");
  // "plot" comes from the listings.
  for (const property_type of ["apartment", "villa", "townhouse", "penthouse", "land", "plot", "commercial"]) {
    // The budget alone makes the wish placed, so no area is needed and listings of the type are
    // searched everywhere. A key for each type gives each its own mandate.
    const wish = { property_type, budget_max: 90_000_000, dedup_key: property_type };
    const { matches_computed } = (await house.post("/client/requirements", wish, daniel)).body;
    expect(matches_computed, property_type).toBeGreaterThan(0);
  }
  await house.close();
});

test("the Desk reads a brief's places, budget, type and bedrooms", async () => {
  const house = await openTestHouse();
  const daniel = await house.signIn("ZQ-DANIEL-CREEK");
  const { body } = await house.post("/client/requirements/draft", { text: MANDATE_BRIEF_EXAMPLE }, daniel);
  expect(body.draft).toMatchObject({
    areas: ["Dubai Marina", "Business Bay"],
    budget_max: 3_000_000,
    property_type: "apartment",
    beds_min: 2,
  });
  await house.close();
});

test.each([
  ["I want to buy a 2 bedroom apartment in Dubai Marina up to 3 million", {}, "2-bedroom apartment in Dubai Marina"],
  ["I want to buy an off-plan villa anywhere but JVC, no studios", {}, "Off-plan villa"],
  ["I want to buy villas in JLT", {}, "Villa in JLT"],
  ["I rent in JVC and want to buy a studio there", {}, "Studio in JVC"],
  ["I want to buy a studio in JVC", { areas: ["Downtown Dubai"] }, "Studio in Downtown Dubai"],
])("“%s”, told in words, keeps what is wanted when its form is changed", async (brief, changed, wanted) => {
  const house = await openTestHouse();
  const daniel = await house.signIn("ZQ-DANIEL-CREEK");
  const { account_id = "" } = findSeatByCode(house.house.store, "ZQ-DANIEL-CREEK") ?? {};
  const given = { brief, ...extractClientMandateIntake(brief) };
  // Recorded as a card would be, without terms, so the form's members have to be read back out of
  // the brief by termsOf. The changed budget then replaces the "3 million" told in words, and
  // changed areas replace the place named there.
  const { id } = recordMandateWish(house.house.store, { account_id }, "a", given);
  await house.call("PATCH", `/client/requirements/${id}`, { budget_max: 3_500_000, ...changed }, daniel);
  const { linked_mandate } = (await house.get(`/client/requirements/${id}/detail`, daniel)).body;
  expect(linked_mandate).toEqual({ brief: `${wanted}, up to AED 3,500,000` });
  await house.close();
});
