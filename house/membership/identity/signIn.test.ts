/*
 * Plays through mailed codes and links, passwords, two-factor and recovery against a test house,
 * and how they lead into one another. Many replies aren't a session yet but carry an id or token
 * for the next request, which the tests pass on by hand. The clock is faked and can be moved with
 * later, so expiry and authenticator codes are tested without waiting. Each test starts with a new
 * house, so counted tries and spent codes don't carry over.
 */
import { TOTP } from "otpauth";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { asList, asRecord, asText } from "../../../src/session/requests/replyFields";
import { findMemberByEmail, seatsOf } from "../../accounts";
import { linkParameter, openTestHouse, type TestHouse } from "../../testHouse";
import { demoMembers } from "../demoMembers";

/**
 * Taken by position, so the order of demoMembers matters: the first must have two desks, the
 * second an authenticator.
 */
const [layla, daniel] = demoMembers;
const MINUTE = 60_000;

let house: TestHouse;
beforeEach(async () => {
  // Only Date is faked: real timers keep running, so requests can still finish. It is set before
  // the house opens, so that what the house stores at the start follows the same clock.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.UTC(2026, 10, 2, 9) });
  house = await openTestHouse();
});
afterEach(async () => {
  await house.close();
  vi.useRealTimers();
});

const later = (minutes: number) => vi.setSystemTime(Date.now() + minutes * MINUTE);
/**
 * In the order of seatsOf, which the tests below rely on when they take the first or second desk.
 */
const deskIds = (email: string) =>
  seatsOf(house.house.store, String(findMemberByEmail(house.house.store, email)?.id)).map((seat) => seat.account_id);
/**
 * Reads the faked clock, which the house reads too, so both work out the same code.
 */
const authenticatorCode = () => new TOTP({ secret: daniel.authenticatorKey }).generate({ timestamp: Date.now() });

test("a mailed code or its link signs in once, until the next mail or a quarter of an hour later", async () => {
  const start = () =>
    house.post("/auth/email/start", { email: "mei@tanaka.example", mode: "both", portal_hint: "client" });
  const withCode = (otp: string) => house.post("/auth/email/verify", { email: "MEI@tanaka.example", otp });
  const withLink = (magic_token: string) => house.post("/auth/email/verify", { magic_token });

  expect(await start()).toEqual(await house.post("/auth/email/start", { email: "nobody@tanaka.example" }));
  const first = house.latestMail("mei@tanaka.example");
  expect(linkParameter(first, "seat")).toBe("client");
  await start();
  const second = house.latestMail("mei@tanaka.example");
  expect((await withLink(linkParameter(first, "magic"))).status).toBe(400);
  expect((await withCode(second.code)).body).toMatchObject({ token: expect.any(String), ref: "CL-1004" });
  expect((await withCode(second.code)).status).toBe(400);
  // Code and link of one mail are a single proof: using the code has spent the link.
  expect((await withLink(linkParameter(second, "magic"))).status).toBe(400);

  await start();
  // 16 minutes is just past the 15 for which the code is good.
  later(16);
  expect((await withCode(house.latestMail("mei@tanaka.example").code)).status).toBe(400);
  await start();
  expect((await withLink(linkParameter(house.latestMail("mei@tanaka.example"), "magic"))).body.ref).toBe("CL-1004");
});

test.each([["mei@tanaka.example"], ["nobody@tanaka.example"]])(
  "guessing the code of %s ends at the sixth",
  async (email) => {
    await house.post("/auth/email/start", { email });
    const guess = () => house.post("/auth/email/verify", { email, otp: "no code" });
    // Five wrong guesses are answered and the sixth is locked, also for an address without a
    // member.
    for (let tries = 0; tries < 5; tries++) expect((await guess()).status).toBe(400);
    expect((await guess()).status).toBe(423);
  },
);

test("a member with several desks chooses one of their own", async () => {
  const proof = { email: layla.email, password: layla.password };
  const asked = await house.post("/auth/password/login", proof);
  const [family, coast] = deskIds(layla.email);
  expect(asked.body).toMatchObject({
    requires_seat_choice: true,
    seats: [
      { account_id: family, portal: "client", org_name: "Haddad Family Office", role: "client" },
      { account_id: coast, portal: "client", org_name: "Meridian Coast Holdings", role: "client" },
    ],
  });
  expect(asked.body.token).toBeUndefined();
  expect((await house.post("/auth/password/login", { ...proof, account_id: coast })).body.ref).toBe("CL-1002");

  // The token from the first reply stands for the proof, so the password needn't be sent again.
  const choose = (account_id?: string) =>
    house.post("/auth/email/verify", { seat_selector_token: asked.body.seat_selection_token, account_id });
  expect((await choose(deskIds(daniel.email)[0])).status).toBe(403);
  expect((await choose()).status).toBe(400);
  // The refusals for a foreign desk and for none haven't spent the token; this choice does, as the
  // next line shows.
  expect((await choose(family)).body.ref).toBe("CL-1001");
  expect((await choose(family)).status).toBe(400);
});

test("wrong passwords call for a mailed code, then lock, and don't tell who is a member", async () => {
  const login = (email: string, password: string) => house.post("/auth/password/login", { email, password });
  const wrong = await login(layla.email, "wrong");
  expect(wrong.status).toBe(401);
  expect(await login("nobody@haddad.example", "wrong")).toEqual(wrong);
  expect(await login("mei@tanaka.example", "")).toEqual(wrong);

  await login(layla.email, "wrong");
  await login(layla.email, "wrong");
  // The fourth try. Its password is right, but three wrong ones came before.
  const paused = await login(layla.email, layla.password);
  expect(paused.body).toEqual({ requires_email_code: true, email_code_ticket: expect.any(String) });
  // The paused try counted as well, so this is the fifth, and the right password below, as the
  // sixth, is locked out.
  await login(layla.email, "wrong");
  expect((await login(layla.email, layla.password)).status).toBe(423);

  // The ticket ties the mail to the proven password, which is why the session is listed with both
  // methods.
  await house.post("/auth/email/start", { email: layla.email, email_code_ticket: paused.body.email_code_ticket });
  const { code } = house.latestMail(layla.email);
  const [account_id] = deskIds(layla.email);
  const entered = await house.post("/auth/email/verify", { email: layla.email, otp: code, account_id });
  const { sessions } = (await house.get("/auth/sessions", asText(entered.body.token))).body;
  expect(sessions).toMatchObject([{ auth_method: "Password and e-mail" }]);
  // The finished sign-in has cleared the count; otherwise this would still be 423.
  expect((await login(layla.email, layla.password)).body.requires_seat_choice).toBe(true);
});

test("with two-factor on, every proof but a passkey needs a code of the authenticator, each of which works once", async () => {
  const prove = async () => {
    const { body } = await house.post("/auth/password/login", { email: daniel.email, password: daniel.password });
    expect(body).toEqual({ requires_mfa: true, mfa_challenge_id: expect.any(String) });
    return body.mfa_challenge_id;
  };
  const mfa_challenge_id = await prove();
  const verify = (id: unknown, code: string) => house.post("/auth/mfa/verify", { mfa_challenge_id: id, code });
  expect((await verify(mfa_challenge_id, "000")).status).toBe(400);
  const code = authenticatorCode();
  // The wrong code before didn't spend the challenge.
  expect((await verify(mfa_challenge_id, code)).body.ref).toBe("CL-1003");
  // A new challenge but the same code, so it is the code that is refused.
  expect((await verify(await prove(), code)).status).toBe(400);
  later(1);
  // Now the other way round: a minute later the code is new, but the challenge has been spent.
  expect((await verify(mfa_challenge_id, authenticatorCode())).status).toBe(400);

  await house.post("/auth/email/start", { email: daniel.email });
  const byMail = await house.post("/auth/email/verify", {
    email: daniel.email,
    otp: house.latestMail(daniel.email).code,
  });
  expect(byMail.body).toEqual({ requires_mfa: true, mfa_challenge_id: expect.any(String) });
});

test("two-factor is switched on with a right code, then its backup codes each work once", async () => {
  const token = await house.signIn("ZQ-LAYLA-FAMILY");
  const { factor_id, secret } = (await house.post("/auth/mfa/totp/enroll", { label: "Phone" }, token)).body;
  const confirm = (code: string) => house.post("/auth/mfa/totp/confirm", { factor_id, code }, token);
  // A wrong code leaves two-factor off, and the same factor_id can still be confirmed.
  expect((await confirm("000")).status).toBe(400);
  expect((await house.get("/auth/mfa/status", token)).body.mfa_enabled).toBe(false);
  const confirmed = await confirm(new TOTP({ secret: asText(secret) }).generate({ timestamp: Date.now() }));
  const [first = "", second = ""] = asList(confirmed.body.backup_codes).map(asText);

  const signIn = async (code: string) => {
    const proven = await house.post("/auth/password/login", { email: layla.email, password: layla.password });
    return house.post("/auth/mfa/verify", { mfa_challenge_id: proven.body.mfa_challenge_id, code });
  };
  // A backup code may be typed with a space for its hyphen. The reply is the desk question, so the
  // second factor was accepted.
  expect((await signIn(first.replace("-", " "))).body.requires_seat_choice).toBe(true);
  expect((await signIn(first)).status).toBe(400);
  expect((await house.get("/auth/mfa/status", token)).body).toEqual({
    mfa_enabled: true,
    totp_verified: true,
    recovery_codes_remaining: 9,
  });
  // A backup code used at sign-in can't switch two-factor off either; the second is still good.
  expect((await house.post("/auth/mfa/disable", { code: first }, token)).status).toBe(400);
  expect((await house.post("/auth/mfa/disable", { code: second }, token)).status).toBe(200);
  // With two-factor off the password no longer yields a challenge, so the id sent here is
  // undefined.
  expect((await signIn("")).status).toBe(400);
  expect((await house.get("/auth/mfa/status", token)).body.recovery_codes_remaining).toBe(0);
});

test("recovery asks for the desk first, then sets the password and ends every session", async () => {
  const earlier = await house.signIn("ZQ-LAYLA-FAMILY");
  await house.post("/auth/recovery/start", { email: layla.email });
  const proof = {
    reset_token: linkParameter(house.latestMail(layla.email), "reset"),
    new_password: "another quiet house",
    issue_session: true,
  };
  const complete = (more: object) => house.post("/auth/recovery/complete", { ...proof, ...more });
  // Too short a password is refused before the proof is spent, so the next call can use the same
  // link.
  expect((await complete({ new_password: "too short" })).status).toBe(400);
  expect((await complete({})).body).toMatchObject({ requires_seat_choice: true });
  // Asking for the desk has changed nothing yet: the old session still counts.
  expect((await house.get("/auth/me", earlier)).status).toBe(200);

  const done = await complete({ account_id: deskIds(layla.email)[1] });
  expect(done.body.ref).toBe("CL-1002");
  expect((await house.get("/auth/me", earlier)).status).toBe(401);
  expect((await house.get("/auth/me", asText(done.body.token))).status).toBe(200);
  expect((await complete({ account_id: deskIds(layla.email)[1] })).status).toBe(400);
  const login = (password: string) => house.post("/auth/password/login", { email: layla.email, password });
  expect((await login(layla.password)).status).toBe(401);
  expect((await login(proof.new_password)).status).toBe(200);
});

test("a password is set once with nothing, and changed only with the current one", async () => {
  // Both sessions come from an access code, so the member is signed in before having a password.
  const token = await house.signIn("ZQ-OMAR-BROKER");
  const other = await house.signIn("ZQ-OMAR-BROKER");
  const set = (body: object) => house.post("/auth/password/set", body, token);
  expect((await set({ new_password: "elevenchars" })).status).toBe(400);
  expect((await set({ new_password: "twelve chars", revoke_other_sessions: false })).status).toBe(200);
  expect((await house.get("/auth/me", other)).status).toBe(200);
  // Now there is a password, so leaving out the current one is refused.
  expect((await set({ new_password: "another twelve" })).status).toBe(400);
  const change = { current_password: "twelve chars", new_password: "another twelve", revoke_other_sessions: true };
  expect((await set(change)).status).toBe(200);
  expect((await house.get("/auth/me", other)).status).toBe(401);
  expect((await house.get("/auth/me", token)).status).toBe(200);
  expect(
    asRecord(
      (await house.post("/auth/password/login", { email: "omar@saffrongate.example", password: "another twelve" }))
        .body,
    ).portal,
  ).toBe("broker");
});
