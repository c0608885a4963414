/*
 * Runs passkey enrolment and sign-in against a test house opened afresh for each test, with a
 * software authenticator in place of a device. The two helpers fetch a challenge, let the passkey
 * answer it, and return a function that posts the answer, so a test can send the very same proof
 * twice. The shared token belongs to a member signed in by access code and serves for enrolling,
 * listing and changing passkeys.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord, asText } from "../../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../../testHouse";
import { type AskingPage, softPasskey } from "./softAuthenticator";

let house: TestHouse;
let token: string;
beforeEach(async () => {
  house = await openTestHouse();
  token = await house.signIn("ZQ-DANIEL-CREEK");
});
afterEach(() => house.close());

async function enrol(passkey: ReturnType<typeof softPasskey>, page?: AskingPage) {
  const { body } = await house.post("/auth/passkeys/register/options", { label: "Phone" }, token);
  const proof = { challenge_id: body.challenge_id, label: "Phone", credential: passkey.create(body, page) };
  return () => house.post("/auth/passkeys/register/verify", proof, token);
}

/**
 * The challenge is fetched and answered here, but nothing is verified until the returned function
 * is called. Calling it again repeats the same challenge_id and signature.
 */
async function signIn(passkey: ReturnType<typeof softPasskey>, how?: AskingPage & { counter?: number }) {
  const { body } = await house.post("/auth/passkeys/login/options", { email: "daniel@okafor.example" });
  const proof = { challenge_id: body.challenge_id, credential: passkey.get(body, how), trust_device: false };
  return () => house.post("/auth/passkeys/login/verify", proof);
}

test("a passkey signs in on its own, also a member with two-factor, until it is revoked", async () => {
  const passkey = softPasskey();
  expect((await (await signIn(passkey))()).status).toBe(401);
  const verify = await enrol(passkey);
  expect((await verify()).status).toBe(200);
  // The first call has spent the challenge, so the repeat gets 400 before the look-up that would
  // answer 409 for a known credential.
  expect((await verify()).status).toBe(400);

  const enter = await signIn(passkey, { counter: 7, origin: "http://localhost:5195" });
  expect((await enter()).body).toMatchObject({ token: expect.any(String), ref: "CL-1003" });
  expect((await enter()).status).toBe(401);
  // A copy of the authenticator counts on its own.
  expect((await (await signIn(passkey, { counter: 7 }))()).status).toBe(401);
  // The last accepted count was 7, so 7 again is refused and 8 passes.
  expect((await (await signIn(passkey, { counter: 8 }))()).status).toBe(200);

  const [listed] = asList((await house.get("/auth/passkeys", token)).body.passkeys).map(asRecord);
  expect(listed).toMatchObject({ label: "Phone", rp_id: "localhost", backed_up: false, revoked_at: null });
  const path = `/auth/passkeys/${asText(listed?.id)}`;
  const stranger = await house.signIn("ZQ-LAYLA-FAMILY");
  // Another member's passkey looks like one that doesn't exist.
  expect((await house.call("DELETE", path, undefined, stranger)).status).toBe(404);
  expect((await house.call("PATCH", path, { label: "Old phone" }, token)).status).toBe(200);
  expect((await house.call("DELETE", path, undefined, token)).status).toBe(200);
  // 9 would follow 8, so it is the revocation that refuses here.
  expect((await (await signIn(passkey, { counter: 9 }))()).status).toBe(401);
  const [revoked] = asList((await house.get("/auth/passkeys", token)).body.passkeys);
  expect(revoked).toMatchObject({ label: "Old phone", revoked_at: expect.any(String) });
});

test.each<AskingPage>([{ origin: "http://localhost:8080" }, { topOrigin: "http://localhost:8080" }])(
  "a passkey answers the House's own pages only, and none in a foreign page: %o",
  async (page) => {
    const passkey = softPasskey();
    expect((await (await enrol(passkey, page))()).status).toBe(400);
    // A failed enrolment stores nothing, so the same passkey can be enrolled properly before its
    // sign-in is tried from the foreign page.
    await (await enrol(passkey))();
    expect((await (await signIn(passkey, page))()).status).toBe(401);
  },
);
