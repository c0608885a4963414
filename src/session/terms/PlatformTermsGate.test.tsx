import { StrictMode } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { watchFiles } from "../../ui/files/watchFiles";
import { getStoredToken, readStoredMember, storeMember, storeToken } from "../sessionStore";
import { heldAnswer, refused, standInHouse } from "../standInHouse";
import { PlatformTermsGate } from "./PlatformTermsGate";

const terms = {
  terms_id: "client-terms-1.0",
  version: "1.0",
  role: "client",
  content_hash: "hash-1",
  body_json: {
    clauses: [
      { title: "Your seat", text: "It is personal." },
      { no: "4b", heading: "Fees", body: "None." },
    ],
  },
};
const current = "GET /platform-terms/current";
const outdated = "The platform agreement was updated while open. Please review the refreshed version below.";

const onAccepted = vi.fn<(reply: object) => Promise<void>>(async () => {});
const onDeclined = vi.fn();

beforeEach(() => {
  storeToken("a.b.c");
  storeMember({ role: "client", name: "Mei Tanaka" });
});

afterEach(() => {
  localStorage.clear();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  onAccepted.mockReset();
  onDeclined.mockReset();
});

async function openTerms(answers: Parameters<typeof standInHouse>[0] = {}, role = "client") {
  const sent = standInHouse({ [current]: terms, ...answers });
  const screen = await render(
    <StrictMode>
      <PlatformTermsGate me={{ role, name: "Mei Tanaka" }} onAccepted={onAccepted} onDeclined={onDeclined} />
    </StrictMode>,
  );
  const button = (name: string) => screen.getByRole("button", { name });
  const consent = screen.getByRole("checkbox", { name: "I confirm that I have read" });
  const authority = screen.getByRole("checkbox", { name: "I confirm that I am the authorised" });
  const name = screen.getByLabelText("Full Legal Name of Signatory");
  await expect.element(screen.getByText("Loading your role-specific Zorv Qent agreement…")).not.toBeInTheDocument();
  return {
    screen,
    button,
    consent,
    authority,
    name,
    accept: button("Accept & Continue to Desk"),
    complete: async () => {
      await consent.click();
      await authority.click();
      await name.fill(" Mei Tanaka ");
    },
    /** The bodies sent to one route. */
    bodies: (route: string) =>
      sent.filter((request) => request.route === `POST /platform-terms/${route}`).map(({ body }) => body),
  };
}

test("the member accepts exactly the text on screen, once both declarations and a name are there", async () => {
  const answer = heldAnswer();
  const { screen, button, consent, authority, name, accept, bodies } = await openTerms({
    "POST /platform-terms/accept": answer.answer,
  });
  const text = screen.getByRole("region", { name: "Platform Agreement Text" });
  await expect.element(text).toHaveTextContent("1. Your seatIt is personal.4b. FeesNone.");
  await expect.element(text).toHaveTextContent("Document ID: client-terms-1.0 · Pinned SHA-256: hash-1");

  // The member's own name stands in the field as an example, as if it were filled in.
  const missing = screen.getByText("To continue, please");
  await expect.element(missing).toHaveTextContent("tick both declarations and type your full legal name");
  await consent.click();
  await name.fill("Mei");
  await expect.element(accept).toBeDisabled();
  await expect.element(missing).toHaveTextContent("please tick the other declaration.");
  await authority.click();
  await expect.element(missing).not.toBeInTheDocument();
  await name.fill(" M ");
  await expect.element(accept).toBeDisabled();
  await name.fill(" Mei Tanaka ");
  await userEvent.keyboard("{Enter}");

  await expect.element(button("Recording Acceptance…")).toBeDisabled();
  for (const control of [consent, name, button("Decline & Sign Out")]) await expect.element(control).toBeDisabled();
  answer.give({ id: "acceptance-1" });
  await expect.poll(() => onAccepted.mock.calls).toEqual([[{ id: "acceptance-1" }]]);
  expect(bodies("accept")).toEqual([
    {
      terms_id: "client-terms-1.0",
      content_hash: "hash-1",
      accepted_name: "Mei Tanaka",
      consent: true,
      authority_confirmed: true,
    },
  ]);
});

test("terms that changed meanwhile are shown anew and must be confirmed anew", async () => {
  const versions = [terms, terms, { ...terms, terms_id: "client-terms-2.0", content_hash: "hash-2" }];
  const { screen, consent, authority, name, accept, complete, bodies } = await openTerms({
    [current]: () => versions.shift() ?? {},
    "POST /platform-terms/accept": ({ content_hash }) => (content_hash === "hash-2" ? {} : { status: 409 }),
  });
  await complete();
  await accept.click();

  await expect.element(screen.getByRole("alert")).toHaveTextContent(outdated);
  await expect.element(screen.getByText(/Pinned SHA-256: hash-2$/)).toBeVisible();
  await expect.element(consent).not.toBeChecked();
  await expect.element(authority).not.toBeChecked();
  await expect.element(name).toHaveValue(" Mei Tanaka ");
  await consent.click();
  await authority.click();
  await accept.click();
  await expect.poll(() => onAccepted.mock.calls.length).toBe(1);
  expect(bodies("accept").map(({ content_hash }) => content_hash)).toEqual(["hash-1", "hash-2"]);
});

test("a text that can't be read again stays on screen beneath the reason, and retrying brings the new one", async () => {
  let reads = 0;
  const { screen, button, accept, complete } = await openTerms({
    [current]: () => {
      reads += 1;
      return reads === 3 ? refused(503, "The archive is closed.") : terms;
    },
    "POST /platform-terms/accept": { status: 409 },
  });
  await complete();
  await accept.click();
  await expect.element(screen.getByText("The archive is closed.")).toBeVisible();
  await expect.element(screen.getByText(/Pinned SHA-256: hash-1$/)).toBeVisible();
  await button("Retry").click();
  await expect.element(screen.getByText("The archive is closed.")).not.toBeInTheDocument();
  expect(reads).toBe(4);
});

test.each([
  ["null", () => Response.json(null)],
  ["an empty record", {}],
  ["a text without words", { title: "Terms", content_hash: "hash-1", body_json: { clauses: [{}] } }],
])("%s is no agreement that could be signed", async (_what, nothing) => {
  let answer: object = nothing;
  const { screen, button, accept } = await openTerms({
    [current]: () => (typeof answer === "function" ? answer() : answer),
  });
  await expect.element(screen.getByRole("alert")).toBeVisible();
  expect(accept.query()).toBeNull();
  answer = terms;
  await button("Retry").click();
  await expect.element(accept).toBeVisible();
});

test.each([
  [refused(400, "Your seat is on hold."), "Your seat is on hold."],
  [{ status: 500, detail: { code: 7 } }, "Unable to record platform terms acceptance."],
  [() => Promise.reject(new TypeError("Failed to fetch")), "The House did not answer. It may have taken this"],
  [{}, "Terms acceptance is still pending verification. Please try again."],
])("an acceptance that doesn't open the desk says why, and what was entered stays", async (answer, alert) => {
  onAccepted.mockRejectedValueOnce(new Error("Terms acceptance is still pending verification. Please try again."));
  const { screen, accept, complete } = await openTerms({ "POST /platform-terms/accept": answer });
  await complete();
  await accept.click();
  await expect.element(screen.getByRole("alert")).toHaveTextContent(alert);
  await expect.element(accept).toHaveFocus();
});

test("declining ends the session on this device even when the House can't be told", async () => {
  const { screen, button, name, complete, bodies } = await openTerms({
    "POST /platform-terms/decline": () => Promise.reject(new TypeError("offline")),
  });
  await complete();
  await button("Decline & Sign Out").click();
  await userEvent.keyboard("{Escape}");
  await expect.element(button("Decline & Sign Out")).toHaveFocus();
  await userEvent.keyboard("{Enter}");
  await name.click();
  await userEvent.keyboard("{Enter}");
  await screen.getByPlaceholder("Optional note or reason for declining").fill(" Not yet ");
  await userEvent.keyboard("{Enter}");

  await expect.element(screen.getByRole("heading", { name: "Platform Terms Not Accepted" })).toHaveFocus();
  expect([getStoredToken(), readStoredMember()]).toEqual(["", null]);
  expect(bodies("decline")).toEqual([{ terms_id: "client-terms-1.0", reason: "Not yet" }]);
  expect(bodies("accept")).toEqual([]);
  expect(onDeclined).not.toHaveBeenCalled();
  await button("Return to Sign In").click();
  expect(onDeclined).toHaveBeenCalledExactlyOnceWith({ declined: true });
});

test.each([
  ["client", "broker", "Private Client", false],
  ["BROKER", "client", "BROKER", true],
  ["", "developer", "Developer Partner", true],
  ["investor", "", "Capital / Limited Partner", false],
  ["", "", "Member", false],
])(
  "terms for %j, read by %j, are labelled %j; asking for an amendment: %j",
  async (termsRole, memberRole, label, partner) => {
    const { screen } = await openTerms({ [current]: { ...terms, role: termsRole } }, memberRole);
    await expect.element(screen.getByText(label, { exact: true })).toBeVisible();
    expect(screen.getByTestId("zq-terms-request-amendment-btn").elements()).toHaveLength(partner ? 1 : 0);
  },
);

test("a partner's amendment request holds back the other answers until it is sent", async () => {
  const answer = heldAnswer();
  const { screen, button, accept, complete, bodies } = await openTerms({
    [current]: { ...terms, role: "broker" },
    "POST /platform-terms/request-amendment": answer.answer,
  });
  await complete();
  await button("Request Amendment").click();
  const field = screen.getByTestId("zq-terms-amendment-input");
  await expect.element(field).toHaveFocus();
  await field.fill("  Clause 4.  ");
  await button("Submit Amendment Request").click();
  await expect
    .element(screen.getByRole("alert"))
    .toHaveTextContent("Please describe the requested amendment (at least 10 characters).");
  await expect.element(field).toHaveValue("  Clause 4.  ");

  await field.fill("Clause 4: thirty days.");
  await button("Submit Amendment Request").click();
  for (const control of [field, accept, button("Decline & Sign Out"), button("Cancel"), button("Submitting…")]) {
    await expect.element(control).toBeDisabled();
  }
  answer.give({});
  await expect.element(screen.getByTestId("zq-terms-amendment-sent")).toBeVisible();
  await expect.element(screen.getByTestId("zq-terms-amendment-panel")).not.toBeInTheDocument();
  await expect.element(accept).toBeEnabled();
  expect(bodies("request-amendment")).toEqual([
    { terms_id: "client-terms-1.0", requested_changes: "Clause 4: thirty days." },
  ]);
  await screen.getByRole("button", { name: "Sign Out", exact: true }).click();
  expect(onDeclined).toHaveBeenCalledExactlyOnceWith({ amendment_requested: true });
  expect(getStoredToken()).toBe("");
});

test.each([
  [{ id: "older terms" }, "/platform-terms/older%20terms/pdf", "older terms.pdf"],
  [{ pdf_url: "/files/terms.pdf" }, "/files/terms.pdf", "zorv-qent-terms.pdf"],
])("the PDF of %j is found", async (reply, path, fileName) => {
  const { saved } = watchFiles({ blockWindows: true });
  const requested = vi.fn(() => ({}));
  const { button } = await openTerms({ [current]: reply, [`GET ${path}`]: requested });
  await button("Download / View PDF").click();
  await expect.poll(() => saved.map((file) => file.name)).toEqual([fileName]);
  expect(requested).toHaveBeenCalledOnce();
});
