/*
 * Drives the whole inbox in a real browser against a table of prepared answers, one for each
 * route. `standInHouse` takes that table and gives back the requests that were made, so a test can
 * check both what the member sees and what was sent. Tests change the table between steps to let
 * the mailbox move on. The cases cover drafts and their keys, focus, attachments, reading again on
 * return, late answers and refusals.
 */
import { afterEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { heldAnswer, refused, standInHouse } from "../../../session/standInHouse";
import { BusinessInbox } from "./BusinessInbox";

const INBOX = "/member-mail/business";
const SEND = `POST ${INBOX}/send`;
const LETTER = `GET ${INBOX}/messages/L-1`;
const from = { name: "Ana", address: "ana@x.example" };
const row = (id: string, subject: string) => ({ id, subject, from, date: "2026-12-01T08:00:00Z", unread: true });
/**
 * The role defaults to the id, so `folder("inbox")` gets the role by which the inbox is found.
 */
const folder = (id: string, role = id) => ({ id, name: id.toUpperCase(), role, unread: 0 });

/**
 * "old" comes before "inbox" on purpose: a view that simply opened the first folder would ask for
 * a route that has no answer here. Entries in `more` replace those of the same route.
 */
const answers = (more: Record<string, object> = {}): Record<string, object> => ({
  [`GET ${INBOX}/folders`]: { provider: "imap", address: "me@x.example", folders: [folder("old"), folder("inbox")] },
  [`GET ${INBOX}/messages?folder=inbox`]: { messages: [row("L-1", "Keys")], next: null },
  [LETTER]: { ...row("L-1", "Keys"), to: ["me@x.example"], body: "Who has them?" },
  ...more,
});

// Globals stubbed in one test would otherwise still be in place for the next.
afterEach(() => vi.unstubAllGlobals());

test("an answer stays with its letter, goes out again under its key, and isn't sent until it is confirmed", async () => {
  const given = answers({ [SEND]: refused(503, "Later, please.") });
  const sent = standInHouse(given);
  // A function, since `sent` grows as the test goes on; each call counts anew.
  const letters = () => sent.filter(({ route }) => route === SEND).map(({ body }) => body);
  const screen = await render(<BusinessInbox />);
  await screen.getByText("Keys").click();
  await screen.getByRole("button", { name: "REPLY", exact: true }).click();
  // A locator looks its element up at each use, so this one also finds the field after the letter
  // was closed and reopened.
  const words = screen.getByLabelText("Message");
  await words.fill("I do");
  await screen.getByRole("button", { name: "SEND" }).click();
  await expect.element(screen.getByText("Later, please.")).toBeVisible();

  await screen.getByRole("button", { name: "BACK" }).click();
  await screen.getByText("Keys").first().click();
  await expect.element(words).toHaveValue("I do");
  // Nothing was edited since the refusal, so this must repeat the first request to the letter, key
  // included.
  await screen.getByRole("button", { name: "TRY AGAIN" }).click();
  await vi.waitFor(() => expect(letters()).toHaveLength(2));
  await expect.element(screen.getByText("Later, please.")).toBeVisible();

  // Changed words make another letter: the button reads SEND again and the request needs a new
  // key.
  await words.fill("I do.");
  // Changes the table already in use. 202 means accepted but not finished, so the form has to lock
  // without claiming "Sent."
  Object.assign(given, { [SEND]: () => Response.json({}, { status: 202 }) });
  await screen.getByRole("button", { name: "SEND" }).click();
  await expect.element(screen.getByText(/Being confirmed by your provider/)).toBeVisible();
  await expect.element(words).toBeDisabled();
  expect(screen.getByText("Sent.", { exact: true }).query()).toBeNull();

  const [first, second, third] = letters();
  expect(first).toMatchObject({ kind: "reply", messageId: "L-1", to: ["ana@x.example"], subject: "Re: Keys" });
  // Compares the whole body, and with it `requestKey`.
  expect(second).toEqual(first);
  expect(third?.requestKey).not.toBe(first?.requestKey);
  await screen.getByRole("button", { name: "CLOSE" }).click();
  await expect.element(words).not.toBeInTheDocument();
});

test("recipients are typed to their end; what is moved leaves the list at once, and says so", async () => {
  const given = answers();
  const sent = standInHouse(given);
  const screen = await render(<BusinessInbox />);
  await screen.getByText("Keys").click();
  await screen.getByRole("button", { name: "FORWARD" }).click();
  const to = screen.getByLabelText("To", { exact: true });
  await expect.element(to).toHaveFocus();
  // Typed key by key, not filled in: if the focus jumped to the message once "To" was no longer
  // empty, the rest of the address would land there.
  await userEvent.keyboard("ana@x.example");
  await expect.element(to).toHaveValue("ana@x.example");

  // Set ahead of the move, because the list is read again right after it.
  given[`GET ${INBOX}/messages?folder=inbox`] = { messages: [], next: null };
  await screen.getByRole("button", { name: "MOVE TO…" }).click();
  await userEvent.keyboard("{Enter}");
  await expect.element(screen.getByText("Moved.")).toBeVisible();
  expect(sent.find(({ route }) => route.endsWith("/L-1/move"))?.body).toEqual({ folder: "old" });
  expect(screen.getByText("Keys").query()).toBeNull();
  // A focused element that is removed leaves the focus on the body; the inbox must have put it
  // elsewhere.
  expect(document.activeElement).not.toBe(document.body);
});

test("files go along, the first ten of them, and a letter that is too large can't be sent", async () => {
  // Exactly 25 MB, 26,214,400 bytes, which may still be sent. The one-byte plan added below makes
  // 26,214,401 and disables the button.
  const film = { id: "V-1", name: "film.mov", size: 25 * 1024 * 1024 };
  const sent = standInHouse(answers({ [`GET ${INBOX}/vault-files`]: { files: [film] } }));
  const screen = await render(<BusinessInbox />);
  await screen.getByRole("button", { name: "COMPOSE" }).click();
  await screen.getByLabelText("To", { exact: true }).fill("ana@x.example; ben@x.example");
  const chooser = screen.getByLabelText("ATTACH FILES").first();
  const plans = Array.from({ length: 12 }, (_, at) => new File(["p"], `plan-${at}.pdf`));
  const send = screen.getByRole("button", { name: "SEND" });

  await screen.getByRole("button", { name: "FROM VAULT" }).click();
  await screen.getByRole("checkbox").click();
  await expect.element(send).toBeEnabled();
  await userEvent.upload(chooser, plans.slice(0, 1));
  await expect.element(screen.getByText(/^2\/10 FILES/)).toBeVisible();
  await expect.element(send).toBeDisabled();
  await screen.getByRole("checkbox").click();
  // With the film unticked one plan is left; eleven more would make twelve, and the count stops at
  // ten.
  await userEvent.upload(chooser, plans.slice(1));
  await expect.element(screen.getByText(/^10\/10 FILES/)).toBeVisible();
  await send.click();
  await expect.element(screen.getByText("Sent.", { exact: true })).toBeVisible();
  const form = sent.find(({ route }) => route === SEND)?.body;
  expect(JSON.parse(String(form?.payload))).toMatchObject({ to: ["ana@x.example", "ben@x.example"], vaultFiles: [] });
  expect(form?.files).toBeInstanceOf(File);
});

test("new mail is there when the member returns to the page", async () => {
  const given = answers();
  standInHouse(given);
  const screen = await render(<BusinessInbox />);
  await expect.element(screen.getByText("Keys")).toBeVisible();
  given[`GET ${INBOX}/messages?folder=inbox`] = { messages: [row("L-3", "Roof"), row("L-1", "Keys")], next: null };
  document.dispatchEvent(new Event("visibilitychange"));
  await expect.element(screen.getByText("Roof")).toBeVisible();
});

test("a folder's late answer never shows in another one, and a refusal hides the whole inbox", async () => {
  const late = heldAnswer();
  standInHouse(
    answers({
      [`GET ${INBOX}/messages?folder=inbox`]: late.answer,
      [`GET ${INBOX}/messages?folder=old`]: { messages: [row("L-1", "Roof")], next: null },
      [LETTER]: refused(403, "No."),
    }),
  );
  const screen = await render(<BusinessInbox />);
  await screen.getByRole("button", { name: "OLD", exact: true }).click();
  await expect.element(screen.getByText("Roof")).toBeVisible();
  late.give({ messages: [row("L-2", "Keys")], next: null });
  // An absence can be checked too early. The pause gives the late answer time to show up if it
  // were wrongly let through.
  await new Promise((done) => setTimeout(done, 50));
  expect(screen.getByText("Keys").query()).toBeNull();
  // The letter's own route refuses with 403, and that alone must take the whole inbox away.
  await screen.getByText("Roof").click();
  await expect.element(screen.getByTestId("business-inbox")).not.toBeInTheDocument();
});
