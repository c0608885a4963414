/*
 * Runs the ways into membership against a test house over its routes: an application that the Desk
 * decides on, a recovery of a lost code, and an invitation or referral. The tests take their links
 * from the mails the house sends, as a member would, and then check the status codes, the seats
 * and the sign-ins that follow. Each test gets a house of its own, so requests and spent links
 * don't carry over.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { findMemberByEmail, findSeatByCode, seatsOf } from "../accounts";
import { notifications } from "../notifications/notifications";
import { linkParameter, openTestHouse, type TestHouse } from "../testHouse";
import { accessRequests } from "./accessRequests";
import { type Invitation, sendInvitation } from "./membershipLinks";

let house: TestHouse;
beforeEach(async () => {
  house = await openTestHouse();
});
afterEach(async () => {
  // One test fakes the date; the real clock returns here even if that test fails halfway.
  vi.useRealTimers();
  await house.close();
});

const application = {
  name: "Ada Example",
  email: "Ada@Example.com ",
  nature: "corporate_client",
  company_name: "Example Trading",
  interests: ["corporate-services", "palaces"],
};

/** What the Desk does with the applicant's request. */
const decide = async (email: string, move: "approve" | "decline") => {
  // If no request matches, the id in the path becomes "undefined", and the mistake shows in the
  // status of the answer.
  const request = accessRequests.all(house.house.store).find((each) => each.email === email);
  return house.atDesk(`/requests/${request?.id}/${move}`, {});
};

/** Applies, confirms and is approved; returns the token of the link to the access code. */
async function admit(fields: object = {}): Promise<string> {
  // The order matters because `latestMail` gives the newest mail: the confirmation token has to be
  // read before the approval mails the reveal link to the same address.
  await house.post("/auth/register", { ...application, ...fields });
  const token = linkParameter(house.latestMail("ada@example.com"), "confirm_request");
  await house.post(`/auth/register/confirm/${token}`);
  await decide("ada@example.com", "approve");
  return linkParameter(house.latestMail("ada@example.com"), "reveal");
}

test("a stranger applies, confirms, is approved, claims the code once and signs in with it", async () => {
  expect((await house.post("/auth/register", application)).status).toBe(200);
  // Until the applicant confirms the address, the request exists but can't be approved, and the
  // Desk's list leaves it out.
  expect((await decide("ada@example.com", "approve")).status).toBe(409);
  expect(JSON.stringify(await house.atDesk("/requests"))).not.toContain("ada@example.com");

  const confirm = `/auth/register/confirm/${linkParameter(house.latestMail("ada@example.com"), "confirm_request")}`;
  // "palaces" is missing although it was applied for: `toMatchObject` compares the length of
  // arrays, so the interest has to be dropped.
  const preview = { role: "client", company_name: "Example Trading", interests: ["Corporate Services"] };
  expect((await house.get(confirm)).body.request).toMatchObject(preview);
  // Opening the link a second time still works, since reading doesn't spend it; the post below
  // does, and from then on both answer 410.
  expect((await house.get(confirm)).status).toBe(200);
  expect((await house.post(confirm)).status).toBe(200);
  expect((await house.get(confirm)).status).toBe(410);
  expect((await house.post(confirm)).status).toBe(410);

  expect((await decide("ada@example.com", "approve")).status).toBe(200);
  expect(await decide("ada@example.com", "decline")).toEqual({
    status: 409,
    body: { detail: "That request is already approved." },
  });

  const reveal = `/membership/reveal/${linkParameter(house.latestMail("ada@example.com"), "reveal")}`;
  expect((await house.get(`${reveal}/info`)).body).toMatchObject({
    kind: "membership",
    name: "Ada Example",
    role: "client",
  });
  // Three claims at once must yield a single code. Which of them wins isn't fixed, so the statuses
  // are sorted before they are compared.
  const claims = await Promise.all([1, 2, 3].map(() => house.post(`${reveal}/claim`)));
  expect(claims.map(({ status }) => status).sort()).toEqual([200, 410, 410]);
  expect((await house.get(`${reveal}/info`)).status).toBe(410);

  const code = claims.find(({ status }) => status === 200)?.body.code;
  const signedIn = await house.post("/auth/login", { code });
  expect(signedIn.body).toMatchObject({ role: "client", portal: "client", name: "Ada Example" });
  const seat = findSeatByCode(house.house.store, String(code));
  expect(seat && notifications.of(house.house.store, seat)).toMatchObject([{ title: "Welcome to the House" }]);
  const me = await house.get("/auth/me", String(signedIn.body.token));
  expect(me.body.platform_terms).toEqual({ required: true });
});

// Each row is a nature of business, then the role and the portal it must lead to. The claimed code
// is used to sign in, so the whole path is covered and not just the mapping.
test.each([
  ["private_investor", "investor", "capital"],
  ["family_office", "investor", "capital"],
  ["fund", "investor", "capital"],
  ["brokerage", "broker", "broker"],
  ["developer", "developer", "broker"],
])("an approved %s gets the seat of its desk", async (nature, role, portal) => {
  const { body } = await house.post(`/membership/reveal/${await admit({ nature })}/claim`);
  expect((await house.post("/auth/login", { code: body.code })).body).toMatchObject({ role, portal });
});

// "toString" is a name that plain objects inherit, so a careless lookup of the nature would accept
// it. The 301 characters are one more than the limit.
test.each([
  [{ name: " " }, "Please enter your full name."],
  [{ email: "ada" }, "Please enter a valid email address."],
  [{ nature: "toString" }, "Please choose the nature of your business."],
  [{ nature: "fund", company_name: " " }, "Company name is required for your nature of business."],
  [{ markets: "x".repeat(301) }, "Please shorten what you entered (at most 300 characters)."],
])("an application with %j is refused and mails nothing", async (fields, detail) => {
  expect(await house.post("/auth/register", { ...application, ...fields })).toEqual({ status: 400, body: { detail } });
  // `latestMail` throws when there is no mail to that address, which proves that nothing was sent.
  expect(() => house.latestMail("ada@example.com")).toThrow();
});

test("a link ends after its time, and a recovery link replaces both an older link and the old code", async () => {
  const first = await admit();
  const { body } = await house.post(`/membership/reveal/${first}/claim`);
  const recover = async () => {
    await house.post("/auth/recover", { email: "ada@example.com" });
    return `/membership/reveal/${linkParameter(house.latestMail("ada@example.com"), "reveal")}`;
  };
  const older = await recover();
  const newer = await recover();
  // Asking again withdraws the earlier link, even though nobody used it.
  expect((await house.get(`${older}/info`)).status).toBe(410);
  expect((await house.get(`${newer}/info`)).body.kind).toBe("recover");

  // A recovery link lasts 24 hours, so 25 hours on it has ended. Only `Date` is faked; timers keep
  // running, so the requests can still finish.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 25 * 60 * 60_000 });
  expect((await house.post(`${newer}/claim`)).status).toBe(410);
  // The link ended unclaimed, so the old code still signs in. It is the claim of a new link that
  // replaces it, as the next steps show.
  expect((await house.post("/auth/login", { code: body.code })).status).toBe(200);

  const replaced = await house.post(`${await recover()}/claim`);
  expect((await house.post("/auth/login", { code: body.code })).status).toBe(401);
  expect((await house.post("/auth/login", { code: replaced.body.code })).status).toBe(200);
});

const invitation: Invitation = {
  name: "Ben",
  email: "ben@example.com",
  nature: "corporate_client",
  org: "Haddad Family Office",
  referral: false,
  invited_by: "",
  invited_by_org: "",
};

test("an invited person takes their seat and gets its code once", async () => {
  sendInvitation(house.house.store, invitation);
  const path = `/membership/invite/${linkParameter(house.latestMail("ben@example.com"), "invite")}`;
  expect((await house.get(path)).body).toMatchObject({ name: "Ben", referral: false, org: "Haddad Family Office" });
  // A refused name doesn't use up the invitation: the same link is accepted right after.
  expect((await house.post(`${path}/accept`, { name: "" })).status).toBe(400);
  const accepted = await house.post(`${path}/accept`, { name: "Ben Example", phone: "+971 50 000 0000" });
  expect(accepted.body).toMatchObject({ name: "Ben Example", pending: false });
  // This code belongs to a seat in the invited organisation, so equal `org_id`s show that the
  // newcomer joined it and no second organisation of that name was made.
  const colleague = findSeatByCode(house.house.store, "ZQ-LAYLA-FAMILY");
  expect(findSeatByCode(house.house.store, String(accepted.body.code))).toMatchObject({
    role: "client",
    org_id: colleague?.org_id,
  });
  expect((await house.post(`${path}/accept`, { name: "Ben Example" })).status).toBe(410);
});

test("an invitation to no organisation opens a seat of one's own", async () => {
  // The returned link is used directly here, without a look into the mail.
  const link = sendInvitation(house.house.store, { ...invitation, org: "" });
  const path = `/membership/invite/${new URL(link).searchParams.get("invite")}/accept`;
  const { body } = await house.post(path, { name: "Ben Example" });
  expect(findSeatByCode(house.house.store, String(body.code))).toMatchObject({ org_id: "" });
});

test("a referral ends as a request to the Desk, and joins the organisation it names; the member then holds two desks", async () => {
  // The address belongs to someone who already holds a broker's seat, so approval has to add a
  // desk to that member.
  sendInvitation(house.house.store, {
    ...invitation,
    email: "omar@saffrongate.example",
    referral: true,
    invited_by: "Ada",
  });
  const path = `/membership/invite/${linkParameter(house.latestMail("omar@saffrongate.example"), "invite")}`;
  // `toEqual` also rules out an access code in the answer: a referral gives no seat yet.
  expect((await house.post(`${path}/accept`, { name: "Omar", company_name: "Gate Trading" })).body).toEqual({
    name: "Omar",
    pending: true,
  });
  // The request waits for the Desk at once, without a confirmation mail, and stands before the one
  // that was there already.
  expect((await house.atDesk("/requests")).body.requests).toMatchObject([
    { status: "waiting", details: { company_name: "Gate Trading", referral: "Ada" } },
    { name: "Amara Osei" },
  ]);
  await decide("omar@saffrongate.example", "approve");
  const member = findMemberByEmail(house.house.store, "omar@saffrongate.example");
  const colleague = findSeatByCode(house.house.store, "ZQ-LAYLA-FAMILY");
  // The new seat is in the organisation the invitation named, not in the "Gate Trading" that was
  // typed in on accepting.
  expect(seatsOf(house.house.store, member?.id ?? "")).toMatchObject([
    { role: "broker" },
    { role: "client", org_id: colleague?.org_id },
  ]);
});
