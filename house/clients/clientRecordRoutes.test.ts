/*
 * Checks client records, notices and the House's customer list through requests to a freshly
 * opened test House. Each test signs its people in by seat code, lets the Desk act, and then reads
 * what the client or the Desk gets back. The expected values rest on the seeded records, so a
 * change to the seeds can break them.
 */
import { expect, test } from "vitest";
import { asList } from "../../src/session/requests/replyFields";
import { openTestHouse } from "../testHouse";

test("the Desk decides how a client stands; the client chooses one preference at a time", async () => {
  const house = await openTestHouse();
  const daniel = await house.signIn("ZQ-DANIEL-CREEK");
  const prefer = (preference: object) => house.call("PUT", "/client/standing/preferences", preference, daniel);
  // This client has no record on file at first, and so a preference is refused with 409 before it
  // is even read.
  expect((await house.get("/client/standing", daniel)).body).toEqual({ on_file: false, channels: [] });
  expect((await prefer({ autonomy: "full" })).status).toBe(409);

  // The tier in small letters and the ceiling as text show that the Desk's input is normalised:
  // "iii" is stored as III and "25000000" as a number.
  const given = { tier: "iii", ceiling: "25000000", market_on_file: "GULF STATES" };
  expect((await house.atDesk("/clients/CL-1003/review", { tier: "IV" })).status).toBe(400);
  await house.atDesk("/clients/CL-1003/review", given);
  // Nothing is given here, so the tier and ceiling from the review must survive the verification.
  await house.atDesk("/clients/CL-1003/verify", {});
  const standing = { on_file: true, tier: "III", kyc: "VERIFIED", ceiling: 25_000_000 };
  expect((await house.get("/client/standing", daniel)).body).toEqual({
    ...{ ...standing, market_on_file: "GULF STATES" },
    channels: [],
  });

  await prefer({ market: "UK" });
  // In turn: no preference, an unknown market, an empty list, a list with one unknown channel, and
  // two preferences at once. None of them may change the record, which the full comparison below
  // confirms.
  for (const wrong of [
    {},
    { market: "Mars" },
    { channels: [] },
    { channels: ["email", "fax"] },
    { market: "EU", autonomy: "full" },
  ]) {
    expect((await prefer(wrong)).status).toBeGreaterThanOrEqual(400);
  }
  const { body } = await prefer({ channels: ["sms", "email"] });
  // The channels keep the order in which the client sent them, and market_on_file is gone because
  // choosing UK replaced the House's own words.
  expect(body).toEqual({ ...standing, market: "UK", channels: ["sms", "email"] });
  await house.close();
});

test("what the Desk decides or writes is told to that client alone, the newest first", async () => {
  const house = await openTestHouse();
  const [layla, daniel] = [await house.signIn("ZQ-LAYLA-FAMILY"), await house.signIn("ZQ-DANIEL-CREEK")];
  // Gives the list on success and the bare status code otherwise, so that one comparison can cover
  // both an allowed and a refused reading.
  const notices = async (client: string, token: string) => {
    const headers = { authorization: `Bearer ${token}` };
    const reply = await house.app.inject({ url: `/api/client/notices/${client}`, headers });
    return reply.statusCode === 200 ? asList(reply.json()) : reply.statusCode;
  };
  expect([await notices("CL-1003", daniel), await notices("CL-1001", daniel)]).toEqual([[], 403]);
  const toAct = asList(await notices("CL-1001", layla)).filter((notice) => Object(notice).pri === "action");
  // Counts all that the new House still wants this client to act on, the seeded notice about her
  // expired proof of address included.
  expect(toAct).toHaveLength(4);

  await house.atDesk("/clients/CL-1003/verify", { tier: "I" });
  await house.atDesk("/notifications", {
    client: "CL-1003",
    title: "Your NOC is ready",
    body: "Sign it.",
    action_required: true,
  });
  // BR-2001 is not the reference of a client, so the notice is refused.
  expect((await house.atDesk("/notifications", { client: "BR-2001", title: "For a broker" })).status).toBe(404);
  // The array must match in length too, so exactly two notices exist. The later one comes first,
  // and the body says "Tier I" alone because a ceiling of 0 is left out.
  expect(await notices("CL-1003", daniel)).toMatchObject([
    { title: "Your NOC is ready", body: "Sign it.", pri: "action", ts: expect.any(Number) },
    { title: "You are verified with the House", body: "Tier I" },
  ]);
  await house.close();
});

test("the House's own people alone read its clients and what it matches them with", async () => {
  const house = await openTestHouse();
  const read = async (path: string, code: string) => {
    const headers = { authorization: `Bearer ${await house.signIn(code)}` };
    return (await house.app.inject({ url: `/api${path}`, headers })).json();
  };
  const customers = await read("/customers", "ZQ-NADIA-DESK");
  // Her name carries the office because she holds more than one client seat.
  expect(customers[0]).toMatchObject({
    id: "CL-1001",
    name: "Layla Haddad (Haddad Family Office)",
    tier: "II",
    kyc: "VERIFIED",
  });
  expect(customers.every(({ interests }: { interests: string[] }) => interests.length > 0)).toBe(true);
  const products: { status: string }[] = await read("/products", "ZQ-NADIA-DESK");
  expect(products).toHaveLength(12);
  expect(products.filter(({ status }) => status === "VERIFICATION PENDING")).toHaveLength(1);
  for (const path of ["/customers", "/products"]) {
    // The helper returns the body whatever the status, so a refusal shows up here as its detail.
    expect(await read(path, "ZQ-LAYLA-FAMILY")).toEqual({ detail: expect.stringContaining("own people") });
  }
  await house.close();
});
