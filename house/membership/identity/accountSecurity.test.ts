/*
 * Checks, through requests to a test House, how sessions, unfamiliar devices and hand-overs
 * between desks behave. Before each test a House is opened and the member with two desks signs in
 * at the first. Their token sits in a shared variable that the listing helper reads when it is
 * called, so a test about another member assigns it anew. The tests lean on the seeded access
 * codes and on the order of that member's seats.
 */
import { createHash } from "node:crypto";
import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord, asText } from "../../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../../testHouse";

let house: TestHouse;
let token: string;
beforeEach(async () => {
  house = await openTestHouse();
  token = await house.signIn("ZQ-LAYLA-FAMILY");
});
afterEach(() => house.close());

const listed = async (path: string, name: string) => asList((await house.get(path, token)).body[name]).map(asRecord);

test("a member sees the sessions of all their desks and ends them one by one or all but their own", async () => {
  // The same member at their second desk, so this session belongs in their list. The broker's
  // session is another member's and must not appear there.
  const coast = await house.signIn("ZQ-LAYLA-COAST");
  const stranger = await house.signIn("ZQ-OMAR-BROKER");
  const sessions = await listed("/auth/sessions", "sessions");
  // Sorting makes the check independent of the order in the reply; false comes before true, as
  // they are compared as text. Three sessions are open, but two are listed.
  expect(sessions.map((session) => session.is_current).sort()).toEqual([false, true]);
  const other = sessions.find((session) => !session.is_current);
  const revoke = (by: string) => house.post(`/auth/sessions/${asText(other?.id)}/revoke`, undefined, by);
  // A stranger gets 404, as if the session did not exist. The owner's revoke after it still
  // succeeds, which shows that the refused one ended nothing.
  expect((await revoke(stranger)).status).toBe(404);
  expect((await revoke(token)).status).toBe(200);
  expect((await house.get("/auth/me", coast)).status).toBe(401);

  const again = [await house.signIn("ZQ-LAYLA-COAST"), await house.signIn("ZQ-LAYLA-FAMILY")];
  // Two, because the earlier session of the second desk has already ended and the one asking is
  // kept.
  expect((await house.post("/auth/sessions/revoke-others", undefined, token)).body).toEqual({ revoked_count: 2 });
  for (const ended of again) expect((await house.get("/auth/me", ended)).status).toBe(401);
  expect((await house.get("/auth/me", token)).status).toBe(200);
  expect((await house.get("/auth/me", stranger)).status).toBe(200);
});

test("a device the member hasn't used before stands out until they recognise it", async () => {
  const email = "omar@saffrongate.example";
  token = await house.signIn("ZQ-OMAR-BROKER");
  // This member is seeded without a password, and the sign-ins below need one so that they can
  // pass a device_id.
  await house.post("/auth/password/set", { new_password: "twelve chars" }, token);
  const signIn = async (device_id: string) => {
    const known = (await listed("/auth/sessions", "sessions")).map((session) => session.id);
    await house.post("/auth/password/login", { email, password: "twelve chars", device_id });
    // The new session is the one whose id was not in the list taken just before signing in.
    return (await listed("/auth/sessions", "sessions")).find((session) => !known.includes(session.id));
  };
  expect((await signIn("zqd_own-device"))?.suspicious).toBe(false);
  const strange = await signIn("zqd_other-device");
  expect(strange?.suspicious).toBe(true);
  // With a limit of 1 the reply holds the newest event, which is the sign-in just made.
  expect((await listed("/auth/security-events?limit=1", "events"))[0]).toMatchObject({
    event_kind: "Signed in from a new device",
    risk_level: "medium",
    portal: "broker",
  });
  await house.post(`/auth/sessions/${asText(strange?.id)}/trust`, undefined, token);
  // Trusting one session carries over to the next sign-in with the same device id, which is a
  // different session.
  expect((await signIn("zqd_other-device"))?.suspicious).toBe(false);
});

test("a hand-over to another desk works once, for that portal and for whoever holds the verifier", async () => {
  const seats = await listed("/auth/seats", "seats");
  expect(seats.map((seat) => seat.is_current)).toEqual([true, false]);
  const code_verifier = "v".repeat(43);
  // Authorize gets the hash alone, while the verifier itself is shown at the exchange. That ties
  // the code to whoever began the hand-over.
  const code_challenge = createHash("sha256").update(code_verifier).digest("base64url");
  const target = { target_portal: "client", target_account_id: seats[1]?.account_id };
  // The extra fields are spread last, so a test can replace any of the valid ones.
  const authorize = (more: object = {}) =>
    house.post("/auth/sso/authorize", { ...target, code_challenge, code_challenge_method: "S256", ...more }, token);
  expect((await authorize({ code_challenge_method: "plain" })).status).toBe(400);
  expect((await authorize({ target_portal: "desk" })).status).toBe(403);

  const exchange = async (sso_code: unknown, more: object = {}) =>
    house.post("/auth/sso/exchange", { sso_code, code_verifier, target_portal: "client", ...more });
  const { sso_code } = (await authorize()).body;
  expect((await exchange(sso_code)).body).toMatchObject({ ref: "CL-1002", token: expect.any(String) });
  expect((await exchange(sso_code)).status).toBe(400);
  for (const wrong of [{ code_verifier: "w".repeat(43) }, { target_portal: "broker" }]) {
    // A fresh code for each round. A failed exchange uses it up as well, so the second try is
    // refused although its values are right.
    const { sso_code: next } = (await authorize()).body;
    expect((await exchange(next, wrong)).status).toBe(400);
    expect((await exchange(next)).status).toBe(400);
  }
});
