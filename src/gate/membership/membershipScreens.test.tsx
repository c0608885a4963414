import type { ReactElement } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { ConfirmRequestScreen } from "./ConfirmRequestScreen";
import { InvitationScreen } from "./InvitationScreen";
import { RecoverAccessScreen } from "./RecoverAccessScreen";
import { RequestAccessScreen } from "./RequestAccessScreen";
import { RevealAccessCodeScreen } from "./RevealAccessCodeScreen";

const request = vi.fn<typeof fetch>();
const go = vi.fn();
const onUnreachable = vi.fn();
const onCodeClaimed = vi.fn();

beforeEach(() => vi.stubGlobal("fetch", request));
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  vi.resetAllMocks();
});

const offline = () => Promise.reject(new TypeError("offline"));
const says = (body: unknown, status = 200) => Response.json(body, { status });
const page = () => new Response("<h1>Sign in to this network</h1>");

async function open(screen: ReactElement) {
  const view = await render(screen);
  const press = (name: string) => view.getByRole("button", { name, exact: true }).click();
  const fill = (label: string, text: string) => view.getByLabelText(label).fill(text);
  return { view, press, fill };
}

const lastRequest = () => {
  const [address, { method = "GET", body } = {}] = request.mock.lastCall ?? [];
  return {
    route: `${method} ${String(address).replace(API_BASE_URL, "")}`,
    body: body === undefined ? undefined : JSON.parse(String(body)),
  };
};

const application = (initialNature = "") => <RequestAccessScreen go={go} initialNature={initialNature} />;
const recovery = <RecoverAccessScreen go={go} onUnreachable={onUnreachable} />;
const confirmation = <ConfirmRequestScreen token="a/b" go={go} />;
const reveal = <RevealAccessCodeScreen token="a/b" go={go} onCodeClaimed={onCodeClaimed} />;
const invitation = <InvitationScreen token="a/b" go={go} onCodeClaimed={onCodeClaimed} />;

test("an application needs a company's name where one applies, and sends only what was filled in", async () => {
  request.mockResolvedValue(new Response(null));
  const { view, press, fill } = await open(application("brokerage"));
  await fill("Full Name", " Ada Example ");
  await fill("Business Email", "ada@example.com");
  await press("Submit Application");
  await expect.element(view.getByRole("alert")).toHaveTextContent("Company name is required");
  await expect.element(view.getByLabelText("Company Legal Name")).toHaveFocus();
  expect(request).not.toHaveBeenCalled();

  await fill("Company Legal Name", "Example Trading");
  await fill("Country", "  ");
  await view.getByLabelText("Nature of Business").selectOptions("Family Office");
  expect(view.getByLabelText("Company Legal Name").query()).toBeNull();
  for (const interest of ["Ready", "Off-Plan", "Commercial", "Off-Plan"]) await press(interest);
  await press("Submit Application");
  await expect.element(view.getByRole("heading", { name: "Request Received" })).toBeVisible();
  expect(lastRequest()).toEqual({
    route: "POST /auth/register",
    body: {
      name: "Ada Example",
      email: "ada@example.com",
      nature: "family_office",
      company_name: "Example Trading",
      interests: ["ready", "commercial"],
    },
  });
});

test.each([
  ["refused", async () => says({ detail: [{ msg: "bad" }] }, 422), "The desk could not accept that application."],
  ["given up", async () => says({}, 504), "The House did not answer."],
  ["lost", offline, "The House did not answer."],
])(
  "an application keeps its default nature when the address names an unknown one, and stays filled in when %s",
  async (_how, answer, words) => {
    request.mockImplementation(answer);
    const { view, press, fill } = await open(application("palace"));
    await expect.element(view.getByLabelText("Nature of Business")).toHaveValue("private_investor");
    await fill("Full Name", "Ada");
    await fill("Business Email", "ada@example.com");
    await press("Submit Application");
    await expect.element(view.getByRole("alert")).toHaveTextContent(words);
    expect(lastRequest().body.interests).toEqual([]);
    await expect.element(view.getByLabelText("Full Name")).toHaveValue("Ada");
  },
);

test.each([
  [says({}, 429), "Too many recovery requests — please wait before trying again."],
  [says({ detail: "Wait an hour." }, 429), "Wait an hour."],
  [says({ detail: [] }, 400), "Please provide a valid email address."],
  [new DOMException("late", "TimeoutError"), "Recovery request timed out — please try again."],
  [says({ message: "Look into your inbox." }), "Look into your inbox."],
  [new Response(null), "If an active account is registered to that email address, a one-time recovery link"],
])("recovery tells how it went", async (answer, text) => {
  request.mockImplementation(async () => {
    if (answer instanceof Response) return answer;
    throw answer;
  });
  const { view, press, fill } = await open(recovery);
  await fill("Registered Email Address", " ada@example.com ");
  await press("Send Recovery Link");
  await expect.element(view.getByText(text)).toBeVisible();
  expect(lastRequest()).toEqual({ route: "POST /auth/recover", body: { email: "ada@example.com" } });
  expect(onUnreachable).not.toHaveBeenCalled();
});

test("a network's own page has sent no recovery link", async () => {
  request.mockResolvedValue(page());
  const { press, fill } = await open(recovery);
  await fill("Registered Email Address", "ada@example.com");
  await press("Send Recovery Link");
  await vi.waitFor(() => expect(onUnreachable).toHaveBeenCalledOnce());
});

test("an unreachable House is told only to a member who still waits for it", async () => {
  const failures: (() => void)[] = [];
  request.mockImplementation(() => new Promise((_, reject) => failures.push(() => reject(new TypeError("offline")))));
  const ask = async () => {
    const { view, press, fill } = await open(recovery);
    await fill("Registered Email Address", "ada@example.com");
    await press("Send Recovery Link");
    return view;
  };
  await (await ask()).unmount();
  failures[0]?.();
  await ask();
  expect(onUnreachable).not.toHaveBeenCalled();
  failures[1]?.();
  await vi.waitFor(() => expect(onUnreachable).toHaveBeenCalledOnce());
});

const goneTexts = [
  [confirmation, "This link has already been used or has expired."],
  [reveal, "This link has already been claimed, superseded, or has expired."],
  [invitation, "This invitation has already been used or has expired."],
] as const;

test.each(goneTexts)("a link that can't be read counts as gone", async (screen, text) => {
  for (const answer of [async () => says({}, 410), offline]) {
    request.mockImplementation(answer);
    const { view } = await open(screen);
    await expect.element(view.getByText(text)).toBeVisible();
    await view.unmount();
  }
});

test("an applicant sees what they confirm, and can try again when the House doesn't answer", async () => {
  const asked = { role: "investor", company_name: "", interests: ["ready"], submitted_at: "2026-11-02T10:30:59Z" };
  request.mockResolvedValueOnce(says({ request: asked })).mockImplementationOnce(offline);
  const { view, press } = await open(confirmation);
  await expect.element(view.getByRole("list")).toBeVisible();
  expect(
    view
      .getByRole("listitem")
      .elements()
      .map((line) => line.textContent),
  ).toEqual(["Seat requested: Limited Partner", "Interests: ready", "Submitted: 2026-11-02 10:30 UTC"]);
  await press("Confirm My Request");
  await expect.element(view.getByRole("alert")).toHaveTextContent("The House did not answer.");
  request.mockResolvedValueOnce(new Response(null));
  await press("Confirm My Request");
  await expect.element(view.getByText("Thank you.")).toBeVisible();
  await expect.poll(() => document.activeElement).toHaveTextContent("Thank you.");
  expect(lastRequest()).toEqual({ route: "POST /auth/register/confirm/a%2Fb", body: undefined });
});

test("a confirmation without details shows none", async () => {
  request.mockResolvedValue(page());
  const { view } = await open(confirmation);
  await expect.element(view.getByRole("button", { name: "Confirm My Request" })).toBeVisible();
  expect(view.getByRole("list").query()).toBeNull();
});

test("an access code is revealed on request, and isn't called copied when it wasn't", async () => {
  request.mockResolvedValueOnce(says({ kind: "recover", role: "broker", expires: "2026-11-02T10:30:00Z" }));
  const { view, press } = await open(reveal);
  await expect.element(view.getByRole("heading", { name: "Account Recovery" })).toBeVisible();
  await expect.element(view.getByText("Valid until 2026-11-02 10:30 UTC")).toBeVisible();
  for (const answer of [page(), says({ name: "Ada" })]) {
    request.mockResolvedValueOnce(answer);
    await press("Reveal My Access Code");
    await expect.element(view.getByRole("alert")).toHaveTextContent("The House did not answer.");
  }
  request.mockResolvedValueOnce(says({ name: "Ada", code: "ZQ-1" }));
  await press("Reveal My Access Code");
  expect(lastRequest()).toEqual({ route: "POST /membership/reveal/a%2Fb/claim", body: undefined });

  const write = vi.spyOn(navigator.clipboard, "writeText").mockRejectedValueOnce(new DOMException("no"));
  await press("Copy Code");
  await expect.element(view.getByRole("alert")).toHaveTextContent("copy it by hand");
  expect(String(getSelection())).toBe("ZQ-1");
  await expect.element(view.getByText("ZQ-1")).toHaveProperty("translate", false);
  write.mockResolvedValueOnce();
  await press("Copy Code");
  await expect.element(view.getByRole("button", { name: "Copied" })).toBeVisible();
  expect(write).toHaveBeenLastCalledWith("ZQ-1");
  await press("Enter the House");
  expect(onCodeClaimed).toHaveBeenCalledExactlyOnceWith("ZQ-1");
});

test("a link that was claimed elsewhere meanwhile offers the recovery", async () => {
  request.mockResolvedValueOnce(says({ kind: "membership" })).mockResolvedValueOnce(says({}, 410));
  const { view, press } = await open(reveal);
  await expect.element(view.getByRole("heading", { name: "Your Access Code" })).toBeVisible();
  await press("Reveal My Access Code");
  await press("Recover Access Code");
  expect(go).toHaveBeenCalledExactlyOnceWith("recover");
});

test.each([
  [confirmation, "Confirm My Request", 503],
  [reveal, "Reveal My Access Code", 503],
  [reveal, "Reveal My Access Code", 429],
])("a House that can't answer a press now has used up no link", async (screen, name, status) => {
  request.mockResolvedValueOnce(says({})).mockResolvedValueOnce(says({ detail: "Not now." }, status));
  const { view, press } = await open(screen);
  await press(name);
  const told = view.getByRole("alert");
  await expect.element(told).toHaveTextContent("The desk could not complete that request. Please try again.");
  request.mockResolvedValueOnce(says({}, 410));
  await press(name);
  await expect.element(view.getByText(/^This link has already been/)).toBeVisible();
});

test.each([
  [{}, "The desk has extended a position to you. Confirm your details"],
  [{ org: "Gate Trading", invited_by: "Layla" }, "extended a position to you with Gate Trading. Confirm your details"],
  [{ referral: true }, "A member has invited you to apply to the House. The desk reviews"],
  [
    { referral: true, invited_by: "Layla", invited_by_org: "Haddad", org: "Gate Trading" },
    "Layla of Haddad has invited you to apply to the House and join Gate Trading. The desk reviews",
  ],
])("an invitation %j says who invites to what", async (told, text) => {
  request.mockResolvedValue(says(told));
  const { view } = await open(invitation);
  await expect.element(view.getByLabelText("Full Name")).toBeVisible();
  expect(document.body).toHaveTextContent(text);
});

test("an invited person gets a code; a lost answer, or one without a code, leaves the form as it is", async () => {
  request.mockResolvedValueOnce(says({ name: "Ben" }));
  const { view, press, fill } = await open(invitation);
  await expect.element(view.getByLabelText("Full Name")).toHaveValue("Ben");
  await fill("Full Name", " Ben Example ");
  for (const [answer, words] of [
    [offline, "The House did not answer. It may have taken this"],
    [async () => page(), "The House did not answer. It may have taken this"],
    [async () => says({}, 410), "The invitation could not be completed."],
  ] as const) {
    request.mockImplementationOnce(answer);
    await press("Accept the Invitation");
    await expect.element(view.getByRole("alert")).toHaveTextContent(words);
  }
  request.mockResolvedValueOnce(says({ name: "Ben Example", pending: false, code: 700412 }));
  await press("Accept the Invitation");
  await press("Enter the House");
  expect(onCodeClaimed).toHaveBeenCalledExactlyOnceWith("700412");
  expect(lastRequest()).toEqual({ route: "POST /membership/invite/a%2Fb/accept", body: { name: "Ben Example" } });
});

test.each([
  [410, true],
  [503, false],
])("after a lost answer the invitation is read again: a %i shows that it is used up: %s", async (status, isSpent) => {
  request.mockResolvedValueOnce(says({ name: "Ben" }));
  const { view, press } = await open(invitation);
  request.mockImplementationOnce(offline).mockImplementation(async () => says({}, status));
  await press("Accept the Invitation");
  const recover = view.getByRole("button", { name: "Recover Access Code" });
  await vi.waitFor(() => expect(lastRequest().route).toBe("GET /membership/invite/a%2Fb"));
  if (isSpent) {
    await recover.click();
    expect(go).toHaveBeenCalledExactlyOnceWith("recover");
  } else {
    await expect.element(view.getByRole("alert")).toHaveTextContent("The House did not answer. It may have taken this");
    expect(recover.query()).toBeNull();
  }
});

test("one whom a member introduced applies to the desk", async () => {
  request.mockResolvedValueOnce(says({ name: "Cy", referral: true }));
  const { view, press, fill } = await open(invitation);
  await fill("Company · Optional", "Gate Trading");
  request.mockResolvedValueOnce(says({ name: "Cy", pending: true }));
  await press("Submit my Application");
  await expect.element(view.getByText(/^Thank you, Cy\. Your application is with the desk\./)).toBeVisible();
  expect(lastRequest().body).toEqual({ name: "Cy", company_name: "Gate Trading" });
});
