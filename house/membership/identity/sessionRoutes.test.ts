/*
 * Exercises access codes and the sessions they open through requests to a test house that is
 * opened anew for each test. Some tests also reach into its store, to look up a seat, issue a code
 * or switch the gate. Signing in gives a token that later requests carry; their statuses then show
 * what the token may still do after a new code, a logout or while terms wait.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { decodeTokenPayload } from "../../../src/session/sessionStore";
import { findSeatByCode, issueAccessCode } from "../../accounts";
import { switchAccessGate } from "../../sessions";
import { linkParameter, openTestHouse, type TestHouse } from "../../testHouse";

let house: TestHouse;
beforeEach(async () => {
  house = await openTestHouse();
});
afterEach(() => house.close());

test("an access code opens its own seat, however it is typed, and no other code opens anything", async () => {
  const { status, body } = await house.post("/auth/login", { code: " zq layla-COAST " });
  expect(status).toBe(200);
  expect(body).toMatchObject({ role: "client", ref: "CL-1002", name: "Layla Haddad", portal: "client" });
  const seat = findSeatByCode(house.house.store, "ZQ-LAYLA-COAST");
  // The payload can be read without the signing key, so this checks the claims, not the signature.
  expect(decodeTokenPayload(String(body.token))).toMatchObject({
    sub: seat?.account_id,
    role: "client",
    ref: "CL-1002",
    org_id: seat?.org_id,
  });
  // Nothing, the beginning of a real code, and the SQL wildcard, which would match some seat if
  // codes were compared with LIKE.
  for (const code of ["", "ZQ-LAYLA", "%"]) {
    expect(await house.post("/auth/login", { code })).toEqual({ status: 401, body: { detail: expect.any(String) } });
  }
  expect((await house.post("/auth/login")).status).toBe(401);
});

test("a new access code ends the former one but no session", async () => {
  const token = await house.signIn("ZQ-DANIEL-CREEK");
  const seat = findSeatByCode(house.house.store, "ZQ-DANIEL-CREEK");
  const code = issueAccessCode(house.house.store, String(seat?.account_id));
  expect((await house.post("/auth/login", { code: "ZQ-DANIEL-CREEK" })).status).toBe(401);
  expect((await house.post("/auth/login", { code })).status).toBe(200);
  // The session was opened with the former code but doesn't depend on it afterwards.
  expect((await house.get("/auth/me", token)).status).toBe(200);
});

test("with the access gate off an empty code is enough", async () => {
  switchAccessGate(house.house.store, "off");
  const { body } = await house.post("/auth/login", { code: "" });
  expect(body).toMatchObject({ gate: "disabled", role: "client" });
  expect((await house.get("/auth/sessions", String(body.token))).status).toBe(200);
});

test("a session counts until it is signed out, and only with the House's own signature", async () => {
  const token = await house.signIn("ZQ-LAYLA-FAMILY");
  expect((await house.get("/auth/me", token)).body).toEqual({
    role: "client",
    org: { allow_private: true },
    partner_buyer_paths_closed: false,
    ref: "CL-1001",
    name: "Layla Haddad",
    platform_terms: { required: false },
  });
  // The middle part, the claims, is skipped: below it is replaced by claims with the admin role
  // under the old signature.
  const [head, , signature] = token.split(".");
  const otherClaims = Buffer.from(JSON.stringify({ ...decodeTokenPayload(token), role: "admin" })).toString(
    "base64url",
  );
  // No token, malformed ones, changed claims, and a signature with one character too many.
  for (const forged of ["", "x", "a.b.c", `${head}.${otherClaims}.${signature}`, `${token}x`]) {
    expect((await house.get("/auth/me", forged)).status).toBe(401);
  }
  expect((await house.post("/auth/logout", undefined, token)).status).toBe(200);
  expect((await house.get("/auth/me", token)).status).toBe(401);
  // Logging out again is no error, though the token itself is refused by now.
  expect((await house.post("/auth/logout", undefined, token)).status).toBe(200);
});

test("while the terms wait, a seat can only look at itself, read them, and leave", async () => {
  const token = await house.signIn("ZQ-MEI-MARINA");
  expect((await house.get("/auth/me", token)).body.platform_terms).toEqual({ required: true });
  // 428 says that something must be done first; the session itself is good, as the next two
  // requests show.
  expect((await house.get("/auth/sessions", token)).status).toBe(428);
  expect((await house.get("/platform-terms/current", token)).status).toBe(200);
  expect((await house.post("/auth/logout", undefined, token)).status).toBe(200);
});

test("a lost code is replaced by mail, and the reply doesn't tell who is a member", async () => {
  const known = await house.post("/auth/recover", { email: "Daniel@okafor.example" });
  expect(await house.post("/auth/recover", { email: "nobody@okafor.example" })).toEqual(known);
  const token = linkParameter(house.latestMail("daniel@okafor.example"), "reveal");
  const claimed = await house.post(`/membership/reveal/${token}/claim`);
  expect((await house.post("/auth/login", { code: claimed.body.code })).body.ref).toBe("CL-1003");
  expect((await house.post("/auth/recover", { email: "" })).status).toBe(400);
  for (const email of ["daniel@okafor.example", "nobody@okafor.example"]) {
    // The requests above already counted once for each address, so four more make five and the
    // sixth is refused. The capital letter in the first one doesn't start a count of its own.
    for (let tries = 1; tries < 5; tries++) await house.post("/auth/recover", { email });
    expect((await house.post("/auth/recover", { email })).status).toBe(429);
  }
});
