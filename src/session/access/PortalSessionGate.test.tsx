import type { ComponentProps } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { GATE_URL } from "../../shell/apiAddresses";
import { hear, raise } from "../../shell/houseEvents";
import { reloadPage } from "../../shell/startup/reloadPage";
import { HOUSE_ROLES } from "../houseRoles";
import { storePendingSsoVerifier } from "../identity/portalSso";
import { getStoredToken, readStoredMember, SESSION_TOKEN_KEY, storeMember, storeToken } from "../sessionStore";
import { receiveToken } from "../tokenHandover";
import { PortalSessionGate } from "./PortalSessionGate";

vi.mock("../../shell/startup/reloadPage", () => ({ reloadPage: vi.fn() }));

/** The House's answer to each path; nothing else can be reached. */
const house: Record<string, () => Response> = {};
window.fetch = async (address) => {
  const answer = house[new URL(String(address)).pathname.replace("/api", "")];
  if (!answer) throw new TypeError("Failed to fetch");
  return answer();
};

const address = location.href;
const tokenOf = (sub: string, signature = "s") => `h.${btoa(JSON.stringify({ sub, role: "client" }))}.${signature}`;
const layla = { role: "client", ref: "CL-1", name: "Layla Haddad" };
/** A success whose connection is lost in the middle of the record. */
const brokenOff = () => new Response('{"role": "client", "na');
const refusal = (status: number) => Response.json({ detail: "Not now." }, { status });

beforeEach(async () => {
  // A narrow window stays here where a wide one would leave for the gate.
  await page.viewport(390, 800);
  house["/auth/me"] = () => Response.json(layla);
});

afterEach(() => {
  for (const path of Object.keys(house)) delete house[path];
  localStorage.clear();
  history.replaceState(null, "", address);
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const openGate = (portal: Omit<ComponentProps<typeof PortalSessionGate>, "children"> = {}) =>
  render(
    <PortalSessionGate {...portal}>
      <p>The workspace</p>
    </PortalSessionGate>,
  );

type Screen = Awaited<ReturnType<typeof openGate>>;

async function enterCode(screen: Screen, code: string) {
  await screen.getByPlaceholder("ACCESS CODE").fill(code);
  await screen.getByRole("button", { name: /ENTER TERMINAL|CONTINUE WORKSPACE/ }).click();
}

test.each([
  ["a client", () => Response.json(layla), "The workspace", true],
  [
    "a client who has yet to accept the terms",
    () => Response.json({ ...layla, platform_terms: { required: true } }),
    "· Mandatory Platform Terms",
    true,
  ],
  ["an expired session", () => Response.json({}, { status: 401 }), "· SESSION EXPIRED", true],
  ["a broker", () => Response.json({ ...layla, role: "broker" }), "· CLIENT ENTRY", false],
  [
    "a House that can't check it",
    () => Response.json(layla, { status: 500 }),
    "The desk is unreachable right now.",
    true,
  ],
  ["a check that breaks off", brokenOff, "The desk is unreachable right now.", true],
  ["an answer that names nobody", () => Response.json({}), "The desk is unreachable right now.", true],
  ["a firewall's page", () => new Response("<html>", { status: 403 }), "The desk is unreachable right now.", true],
  ["too many questions", () => refusal(429), "The desk is unreachable right now.", true],
  ["a seat that the House has closed", () => refusal(403), "· CLIENT ENTRY", false],
])("opens the right screen for %s", async (_whom, me, shown, kept) => {
  storeToken(tokenOf("layla"));
  house["/auth/me"] = me;
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const screen = await openGate();
  // A House that fails is asked three times.
  await expect.poll(() => vi.advanceTimersByTime(2_000) && screen.getByText(shown).query()).toBeVisible();
  expect(screen.getByText("The workspace").elements()).toHaveLength(shown === "The workspace" ? 1 : 0);
  expect(getStoredToken()).toBe(kept ? tokenOf("layla") : "");
});

const unavailable = () => Response.json({}, { status: 503 });
const noAnswer = () => {
  throw new TypeError("Failed to fetch");
};
const tooLate = () => {
  throw new DOMException("late", "TimeoutError");
};

test.each([
  ["doesn't answer twice", [noAnswer, noAnswer], "The workspace", 3],
  ["fails once", [unavailable], "The workspace", 2],
  ["keeps failing", [noAnswer, unavailable, brokenOff], "The desk is unreachable right now.", 3],
  ["takes too long", [tooLate], "The desk is unreachable right now.", 1],
])("a House that %s at the start costs the member no more than it must", async (_how, answers, shown, checks) => {
  storeToken(tokenOf("layla"));
  let asked = 0;
  house["/auth/me"] = () => {
    asked += 1;
    return answers[asked - 1]?.() ?? Response.json(layla);
  };
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const screen = await openGate();
  await vi.advanceTimersByTimeAsync(2_999);
  expect(asked).toBe(Math.min(checks, 2));
  await vi.advanceTimersByTimeAsync(1);
  await expect.element(screen.getByText(shown)).toBeVisible();
  expect(asked).toBe(checks);
  expect(getStoredToken()).toBe(tokenOf("layla"));
  if (shown !== "The workspace") await screen.getByRole("button", { name: "Retry" }).click();
  await expect.element(screen.getByText("The workspace")).toBeVisible();
});

test.each([
  ["from another portal", () => vi.spyOn(document, "referrer", "get").mockReturnValue(GATE_URL)],
  ["by this tab's own choice of another desk", () => storePendingSsoVerifier("code", "verifier")],
])("a member sent here %s enters with the new session, and is known by name once it is checked", async (_, begin) => {
  begin();
  storeToken(tokenOf("omar"));
  storeMember({ role: "client", ref: "CL-2", name: "Omar" });
  history.replaceState(null, "", "?sso=code#zq_pkce=verifier");
  house["/auth/sso/exchange"] = () => Response.json({ ...layla, token: tokenOf("layla") });
  const knownBefore = vi.fn();
  house["/auth/me"] = () => {
    knownBefore(getStoredToken(), readStoredMember()?.name);
    return Response.json(layla);
  };
  const screen = await openGate();
  await expect.element(screen.getByText("The workspace")).toBeVisible();
  expect(knownBefore).toHaveBeenCalledExactlyOnceWith(tokenOf("layla"), undefined);
  expect(readStoredMember()).toEqual(layla);
  expect(location.href).not.toMatch(/code|verifier/);
});

test.each([
  ["Stay as Omar", "omar"],
  ["Continue as Layla Haddad", "layla"],
])("a stranger's link asks by name before it changes seats: %s", async (choice, person) => {
  vi.spyOn(document, "referrer", "get").mockReturnValue("https://stranger.example/");
  storeToken(tokenOf("omar"));
  storeMember({ role: "client", ref: "CL-2", name: "Omar" });
  history.replaceState(null, "", "?sso=code#zq_pkce=verifier");
  house["/auth/sso/exchange"] = () => Response.json({ ...layla, token: tokenOf("layla") });
  const screen = await openGate();
  const question = screen.getByRole("alertdialog");
  await expect.element(question).toHaveTextContent(/signed in as Omar.*signs you in as Layla Haddad/);
  expect(getStoredToken()).toBe(tokenOf("omar"));
  raise("zq:session-expired");
  await question.getByRole("button", { name: choice }).click();
  await expect.element(screen.getByText("The workspace")).toBeVisible();
  expect(getStoredToken()).toBe(tokenOf(person));
  expect(screen.getByRole("dialog").elements()).toEqual([]);
});

test.each([
  ["one that the House knows", () => Response.json(layla), "renewed"],
  ["a forged one", () => refusal(401), "s"],
])("a link with the member's own session, %s, asks nothing and signs nobody out", async (_, answer, signature) => {
  vi.spyOn(document, "referrer", "get").mockReturnValue("");
  storeToken(tokenOf("layla"));
  receiveToken(tokenOf("layla", "renewed"), false);
  let asked = 0;
  house["/auth/me"] = () => {
    asked += 1;
    return asked === 1 ? answer() : Response.json(layla);
  };
  const screen = await openGate();
  await expect.element(screen.getByText("The workspace")).toBeVisible();
  expect(screen.getByRole("dialog").elements()).toEqual([]);
  expect(getStoredToken()).toBe(tokenOf("layla", signature));
});

test("says why a code wasn't accepted, and lets in whom the House admits without a session", async () => {
  const screen = await openGate();
  for (const [answer, message] of [
    [() => Response.json({}, { status: 401 }), "Invalid access code."],
    [() => Response.json({}, { status: 503 }), "Authentication service temporarily unavailable — please try again."],
    [brokenOff, "Unable to connect to authentication service."],
    [() => Response.json({ role: "broker", token: "b" }), "Access code does not have Client permissions."],
  ] as const) {
    house["/auth/login"] = answer;
    await enterCode(screen, "ZQ-1");
    await expect.element(screen.getByRole("alert")).toHaveTextContent(message);
  }
  house["/auth/login"] = () => Response.json({ gate: "disabled" });
  await enterCode(screen, "ZQ-1");
  await expect.element(screen.getByText("The workspace")).toBeVisible();
  expect(getStoredToken()).toBe("");
});

test.each([
  ["a client", layla, "The workspace", layla],
  ["somebody else", { ...layla, role: "broker" }, "· CLIENT ENTRY", null],
])("an open gate's session is %s's, as the House says", async (_whom, me, shown, member) => {
  house["/auth/login"] = () => Response.json({ gate: "disabled", token: tokenOf("layla") });
  house["/auth/me"] = () => Response.json(me);
  const screen = await openGate();
  await expect.element(screen.getByText(shown)).toBeVisible();
  expect(readStoredMember()).toEqual(member);
});

test("an expired session is renewed over the workspace, also when the member can't be read again", async () => {
  storeToken(tokenOf("layla"));
  storeMember(layla);
  const screen = await openGate();
  await expect.element(screen.getByText("The workspace")).toBeVisible();
  const workspace = screen.getByText("The workspace").element();
  const restored = vi.fn();
  const stopHearing = hear("zq:session-restored", restored);

  raise("zq:session-expired");
  const token = tokenOf("layla", "renewed");
  house["/auth/login"] = () => Response.json({ ...layla, token });
  house["/auth/me"] = brokenOff;
  await enterCode(screen, "ZQ-1");
  await vi.waitFor(() => expect(restored).toHaveBeenCalledExactlyOnceWith({ token, me: layla }));
  stopHearing();
  expect(screen.getByRole("dialog").elements()).toEqual([]);
  expect(screen.getByText("The workspace").element()).toBe(workspace);
  expect([getStoredToken(), readStoredMember()]).toEqual([token, layla]);
});

test("at the House's desk its own people go on after an expired session, and a client's code isn't taken", async () => {
  const nadia = { role: "staff", ref: "ST-1", name: "Nadia Farouk" };
  house["/auth/me"] = () => Response.json(nadia);
  storeToken(tokenOf("nadia"));
  const screen = await openGate({ portal: "desk", admits: HOUSE_ROLES });
  await expect.element(screen.getByText("The workspace")).toBeVisible();
  raise("zq:session-expired");
  house["/auth/login"] = () => Response.json({ ...layla, token: tokenOf("layla") });
  await enterCode(screen, "ZQ-1");
  await expect
    .element(screen.getByRole("alert"))
    .toHaveTextContent("Access code does not have House Desk permissions.");
  house["/auth/login"] = () => Response.json({ ...nadia, token: tokenOf("nadia", "renewed") });
  await enterCode(screen, "ZQ-2");
  await vi.waitFor(() => expect(screen.getByRole("dialog").elements()).toEqual([]));
  expect(getStoredToken()).toBe(tokenOf("nadia", "renewed"));
});

test("a session that ends while new terms are read is renewed, and they are still to be accepted", async () => {
  storeToken(tokenOf("layla"));
  house["/auth/me"] = () => Response.json({ ...layla, platform_terms: { required: true } });
  const screen = await openGate();
  const terms = screen.getByText("· Mandatory Platform Terms");
  await expect.element(terms).toBeVisible();
  raise("zq:session-expired");
  house["/auth/login"] = () => Response.json({ ...layla, token: tokenOf("layla", "renewed") });
  await enterCode(screen, "ZQ-1");
  await expect.element(terms).toBeVisible();
  expect(getStoredToken()).toBe(tokenOf("layla", "renewed"));
});

// The last one: the page keeps its session from then on.
test("what a page still sends goes out as nobody else's until it has made way for who has signed in there", async () => {
  storeToken(tokenOf("layla"));
  const screen = await openGate();
  await expect.element(screen.getByText("The workspace")).toBeVisible();
  raise("zq:session-expired");
  house["/auth/login"] = () => Response.json({ ...layla, ref: "CL-3", token: tokenOf("daniel") });
  await enterCode(screen, "ZQ-3");
  await vi.waitFor(() => expect(reloadPage).toHaveBeenCalledOnce());
  expect(getStoredToken()).toBe(tokenOf("layla"));
  expect(localStorage.getItem(SESSION_TOKEN_KEY)).toBe(tokenOf("daniel"));
});
