/*
 * Plays a member who confirms changes to her property book and checks what each confirmation
 * leaves behind. Both tests send an operation with a dedup_key through confirm, then read the book
 * or its summary over the ordinary routes, so they see what was stored and not only what was
 * replied. A house is opened before each test and closed after it.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord, type ReplyRecord } from "../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../testHouse";

let house: TestHouse;
let layla: string;
beforeEach(async () => {
  house = await openTestHouse();
  layla = await house.signIn("ZQ-LAYLA-FAMILY");
});
afterEach(() => house.close());

const confirm = (operation_id: string, args: object, token = layla) =>
  house.post("/ai/capabilities/execute", { operation_id, arguments: args, args, confirmed: true }, token);
const homeNamed = async (name: string) => {
  const { properties } = (await house.get("/client/re/properties", layla)).body;
  return (
    asList(properties)
      .map(asRecord)
      .find(({ title }) => title === name) ?? {}
  );
};

test("a lease confirmed again isn't recorded again, also when another has taken its place since", async () => {
  const { id: property_id } = await homeNamed("Ironwood Court 1108");
  const lease = { property_id, dedup_key: "first", tenant_name: "Marco Reyes", annual_rent_aed: 140_000 };
  const tenant = async () => asRecord((await homeNamed("Ironwood Court 1108")).lease_info).tenant_name;
  const record = (given: ReplyRecord, token?: string) => confirm("client.re.lease.record", given, token);

  // A refusal must not use up the key: this attempt carries "first" as well, and the next one
  // still records under it, since the key is noted only after the change has gone through.
  expect((await record({ ...lease, annual_rent_aed: 0 })).status).toBe(400);
  const first = await record(lease);
  expect([first.body.entity_id, await tenant()]).toEqual([property_id, "Marco Reyes"]);
  await record({ ...lease, dedup_key: "second", tenant_name: "Tidal Gym" });
  // The key is looked up before anything is changed, so the repeat gets the first outcome again
  // and Marco Reyes doesn't push out Tidal Gym.
  expect((await record(lease)).body).toEqual(first.body);
  expect(await tenant()).toBe("Tidal Gym");
  // A key is its member's own, and so is the home.
  expect((await record(lease, await house.signIn("ZQ-DANIEL-CREEK"))).status).toBe(404);
});

test("an instalment that is confirmed as paid no longer falls due", async () => {
  const overdue = async () => {
    const { upcoming_90d } = (await house.get("/client/re/summary", layla)).body;
    return asList(upcoming_90d).filter((each) => /overdue/.test(String(asRecord(each).title))).length;
  };
  expect(await overdue()).toBe(1);
  const late = asList((await homeNamed("Acacia Rise 907")).milestones).map(asRecord);
  const milestone_id = late.find(({ status }) => status === "overdue")?.id;
  const paid = await confirm("client.re.milestone.paid", { milestone_id, dedup_key: "paid" });
  // Once its status is paid the instalment drops out of the obligations, and its "(overdue)" title
  // with it.
  expect([paid.status, await overdue()]).toEqual([200, 0]);
});
