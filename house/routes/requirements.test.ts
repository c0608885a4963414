import { expect, test } from "vitest";
import { openTestHouse } from "../testHouse";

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
  const file = (more: object) => house.post("/client/requirements", { ...wish, dedup_key: "a", ...more }, daniel);
  const mandates = async () => {
    const headers = { authorization: `Bearer ${daniel}` };
    return (await house.app.inject({ url: "/api/client/mandates/CL-1003", headers })).json();
  };
  const draft = await file({ auto_activate: false });
  expect(draft.body).toMatchObject({ id: expect.stringMatching(/^CM-/), matches_computed: expect.any(Number) });
  expect(await mandates()).toEqual([]);
  expect((await file({ auto_activate: true })).body.id).toBe(draft.body.id);
  expect(await mandates()).toMatchObject([
    {
      brief: "2-bedroom ready apartment in Dubai Marina, up to AED 3,000,000",
      budget_max: 3_000_000,
      status: "active",
    },
  ]);
  expect((await file({ areas: [], budget_max: null })).status).toBe(422);
  await house.close();
});
