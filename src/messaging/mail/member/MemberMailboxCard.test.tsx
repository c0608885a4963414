/*
 * Runs the mailbox card in a browser page against a stood-in House, and checks what the member can
 * see and press as well as what is sent. Each test hands standInHouse a table of answers keyed by
 * method and path; some change that same table midway, so that the next request gets another
 * answer. comeBack plays the journey to a mail service and back for the tests that start from a
 * return address.
 */
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { refused, standInHouse } from "../../../session/standInHouse";
import { MemberMailboxCard } from "./MemberMailboxCard";

const STATUS = "GET /member-mail/status";
const DISCOVER = "POST /member-mail/imap/discover";
const CONNECT = "POST /member-mail/imap/connect";

/**
 * Switched on and configured, with no mailbox yet, so the card offers the ways to link one.
 */
const open = {
  enabled: true,
  configured: true,
  providers: { google: true, microsoft: true, imap: true },
  account_email: "layla@family.example",
};
const linked = { provider: "imap", address: "layla@family.example", status: "connected", last_sync: "" };
/**
 * 143 is among the ports the form offers and comes through unchanged; 2525 is not, so the form
 * puts 465 in its place.
 */
const servers = { imap: { host: "imap.family.example", port: 143 }, smtp: { host: "smtp.family.example", port: 2525 } };

const button = (name: string | RegExp) => page.getByRole("button", { name });
const field = (name: string) => page.getByRole("textbox", { name });
/**
 * A password input has no textbox role, so it is found by its label.
 */
const password = () => page.getByLabelText("Password or app password");

afterEach(() => vi.unstubAllGlobals());

test("a mailbox is linked by its password, which is typed anew after a refusal and kept nowhere", async () => {
  const answers = {
    [STATUS]: open as object,
    [DISCOVER]: { route: "imap", complete: false, username: "layla", ...servers },
    [CONNECT]: refused(400, "That password was not accepted."),
  };
  const sent = standInHouse(answers);
  await render(<MemberMailboxCard />);
  await button(/^OTHER EMAIL/).click();
  await expect.element(field("Your email address")).toHaveFocus();
  // The address is filled in from account_email, so Enter alone starts the lookup.
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByText(/We could not find all of your provider's settings/)).toBeVisible();
  await field("Outgoing (SMTP) server").fill(" mail.family.example ");
  await password().fill(" secret ");
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByText("That password was not accepted.")).toBeVisible();
  await expect.element(password()).toHaveValue("");
  await expect.element(field("Username")).toHaveValue("layla");
  // The refusal left the password empty, which alone keeps CONNECT disabled.
  await expect.element(button("CONNECT")).toBeDisabled();

  // The status has to change along with the answer to connecting, because the card reads it again
  // after success and shows the mailbox from it.
  Object.assign(answers, { [STATUS]: { ...open, mailbox: { ...linked, imap: servers } }, [CONNECT]: {} });
  await password().fill(" secret ");
  await button("CONNECT").click();
  await expect
    .element(page.getByText("Connected. Your own address now carries your House correspondence."))
    .toBeVisible();
  await expect.element(page.getByTestId("member-mailbox-imap")).toHaveTextContent("Signed in at imap.family.example.");
  const requests = sent.filter(({ route }) => route === CONNECT).map(({ body }) => body);
  // The refused and the accepted request must be alike: nothing but the password was typed again,
  // and the other fields kept their values.
  expect(requests).toEqual(
    Array(2).fill({
      address: "layla@family.example",
      username: "layla",
      password: " secret ",
      imap: servers.imap,
      smtp: { host: "mail.family.example", port: 465 },
    }),
  );
  expect(JSON.stringify([{ ...localStorage }, { ...sessionStorage }])).not.toContain("secret");
});

test("a password never goes to the servers of another address, nor to a service that asks for consent", async () => {
  const answers = { [STATUS]: open, [DISCOVER]: { route: "imap", complete: true, ...servers } as object };
  const sent = standInHouse(answers);
  await render(<MemberMailboxCard />);
  await button(/^OTHER EMAIL/).click();
  await button("FIND SETTINGS").click();
  await password().fill("secret");
  await field("Your email address").fill("layla@other.example");
  await expect.element(password()).not.toBeInTheDocument();
  await button("FIND SETTINGS").click();
  // The route is IMAP again, so the field is back; it must not have kept what was typed for the
  // address before.
  await expect.element(password()).toHaveValue("");

  Object.assign(answers, { [DISCOVER]: { route: "microsoft", reason: "Microsoft asks for your consent." } });
  await field("Your email address").fill("layla@outlook.example");
  await button("FIND SETTINGS").click();
  await expect.element(page.getByText("Microsoft asks for your consent.")).toBeVisible();
  await expect.element(password()).not.toBeInTheDocument();
  await button("CONNECT MICROSOFT").click();
  await vi.waitFor(() => expect(sent.map(({ route }) => route)).toContain("POST /member-mail/connect/microsoft"));
});

// Each row gives a name, the changes to the linked mailbox, the labels of the enabled buttons in
// page order, and whether the checkbox can be used; undefined means there is no checkbox.
test.each([
  [
    "google, not approved for business",
    { provider: "google", business: { gmail: false } },
    "SYNC NOW, DISCONNECT",
    false,
  ],
  ["imap", { provider: "imap", business: {} }, "SYNC NOW, DISCONNECT", true],
  ["out of date", { provider: "imap", status: "needs_reconnect" }, "RECONNECT, DISCONNECT", false],
  ["paused", { provider: "imap", status: "paused" }, "DISCONNECT", false],
  ["the House's own", { provider: "workspace" }, "SYNC NOW", undefined],
])("what can be done with a linked mailbox: %s", async (_name, given, offered, mayToggle) => {
  const business = { available: true, allowed: true, ...("business" in given ? given.business : {}) };
  standInHouse({ [STATUS]: { ...open, mailbox: { ...linked, ...given, business } } });
  await render(<MemberMailboxCard />);
  // The queries below read the page once and do not wait, so the mailbox has to be drawn first.
  await expect.element(page.getByTestId("member-mailbox-status")).toBeVisible();
  const enabled = [...document.querySelectorAll<HTMLButtonElement>("button:enabled")];
  expect(enabled.map(({ textContent }) => textContent).join(", ")).toBe(offered);
  const toggle = document.querySelector<HTMLInputElement>("input[type=checkbox]");
  expect(toggle ? !toggle.disabled : undefined).toBe(mayToggle);
});

/** The page comes back from a mail service, after a press on "CONNECT GOOGLE" or by a link that somebody wrote. */
async function comeBack(search: string, hasBegun: boolean, status: object) {
  const address = location.href;
  onTestFinished(() => history.replaceState(null, "", address));
  const answers = { [STATUS]: open as object, "POST /member-mail/connect/google": { url: "https://mail.example/" } };
  standInHouse(answers);
  // Goes through the card's own button, so that the card itself leaves the mark of a begun
  // connection.
  if (hasBegun) {
    const leave = vi.spyOn(window, "open").mockReturnValue(null);
    const before = await render(<MemberMailboxCard />);
    await button(/^CONNECT GOOGLE/).click();
    await expect.poll(() => leave.mock.calls).toEqual([["https://mail.example/", "_top"]]);
    leave.mockRestore();
    // The card reads the address as it mounts, so the return needs a fresh one.
    await before.unmount();
  }
  Object.assign(answers, { [STATUS]: status });
  // Set before the render; the state object lets a test see that cleaning the address leaves the
  // history state alone.
  history.replaceState({ entry: 1 }, "", search);
  await render(<MemberMailboxCard />);
  await expect.element(button(/^CONNECT GOOGLE|^SYNC NOW/)).toBeVisible();
  return answers;
}

// In turn: a refusal and a success that no connection led to, and a success that the status does
// not bear out.
test.each([
  ["?mailbox=refused&reason=Call+this+number", false, open],
  ["?mailbox=connected", false, { ...open, mailbox: linked }],
  ["?mailbox=connected", true, open],
])("%s tells nothing that isn't so", async (search, hasBegun, status) => {
  await comeBack(search, hasBegun, status);
  expect(document.body.textContent).not.toMatch(/Call this number|Connected\. Your own/);
  expect(location.search).toBe("");
});

test("back from a service's page, the member reads once how it went; a mailbox goes after a question", async () => {
  const answers = await comeBack("?mailbox=refused&reason=no+consent&keep=1", true, { ...open, mailbox: linked });
  await expect.element(page.getByText("Connecting failed: no consent.")).toBeVisible();
  expect([location.search, history.state]).toEqual(["?keep=1", { entry: 1 }]);
  await button("DISCONNECT").click();
  await expect.element(button("KEEP")).toHaveFocus();
  Object.assign(answers, { [STATUS]: open });
  await button("CONFIRM DISCONNECT").click();
  await expect.element(page.getByText("Disconnected.")).toBeVisible();
  // The next action wipes the note of the return.
  await expect.element(page.getByText("Connecting failed: no consent.")).not.toBeInTheDocument();
  await expect.element(button(/^CONNECT GOOGLE/)).toBeEnabled();
});
