import { afterEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { withAuthenticator } from "../identity/virtualAuthenticator";
import type { ReplyRecord } from "../requests/replyFields";
import { storeToken } from "../sessionStore";
import { heldAnswer, refused, standInHouse } from "../standInHouse";
import { SecurityDevicesModal } from "./SecurityDevicesModal";

// Takes back the globals stubbed during a test, so the next one starts from the browser's own.
afterEach(() => vi.unstubAllGlobals());

/**
 * The answers each test starts from. The ids "s/2" and "p/1" contain a slash to show that ids are
 * escaped in paths, as in "s%2F2". The passkey "p2" carries revoked_at and must not be listed or
 * counted.
 */
const lists = {
  "GET /auth/sessions": {
    sessions: [
      { id: "s1", device_label: "Chrome on Mac", is_current: true, portal: "client", auth_method: "Passkey" },
      { id: "s/2", suspicious: true, portal: "harbour", auth_method: "Password", ip_addr: "86.98.12.7" },
    ],
  },
  "GET /auth/passkeys": {
    passkeys: [
      { id: "p/1", label: "MacBook", rp_id: "house.example", backed_up: true },
      { id: "p2", label: "Lost phone", revoked_at: "2026-12-01T10:00:00Z" },
    ],
  },
  "GET /auth/seats": {
    seats: [
      { account_id: "a1", portal: "client", org_name: "Haddad Family Office", role: "client", is_current: true },
      { account_id: "a2", portal: "broker", org_name: "", role: "agent" },
      // Current too, but not in the portal that shows the dialog.
      { account_id: "a3", portal: "desk", org_name: "", role: "staff", is_current: true },
    ],
  },
};

/**
 * A test's own answers are spread last, so they replace the default for the same route and leave
 * the others standing. The House and the token must be in place before rendering, since the dialog
 * reads its lists on opening.
 */
async function openDialog(answers: Parameters<typeof standInHouse>[0] = {}, token = "a.b.c") {
  const sent = standInHouse({ ...lists, ...answers });
  storeToken(token);
  const onClose = vi.fn();
  const dialog = (open: boolean) => <SecurityDevicesModal open={open} onClose={onClose} currentPortal="client" />;
  const screen = await render(dialog(true));
  // Tabs are found by part of their name, so "Devices" matches "Devices (2)" whatever the count.
  // Buttons are matched whole, so "Save" can't mean "Save Password".
  const tab = (name: string) => screen.getByRole("tab", { name }).click();
  const press = (name: string) => screen.getByRole("button", { name, exact: true }).click();
  const fill = (placeholder: string, text: string) => screen.getByPlaceholder(placeholder).fill(text);
  const setOpen = (open: boolean) => screen.rerender(dialog(open));
  await expect.element(screen.getByRole("dialog")).toBeVisible();
  // Waits until nothing is marked busy, so the opening requests are over and a test can tell its
  // own from them.
  await vi.waitFor(() => expect(document.querySelector("[aria-busy=true]")).toBeNull());
  return { screen, sent, onClose, setOpen, tab, press, fill };
}

type Dialog = Awaited<ReturnType<typeof openDialog>>;

test("the lists tell the member's own device, desk and passkeys apart from the rest", async () => {
  const { screen, tab } = await openDialog();
  const names = screen
    .getByRole("tab")
    .all()
    .map((each) => each.element().textContent);
  // Two passkeys are answered but one is revoked, hence "Passkeys (1)". The tabs for the password
  // and the log carry no count.
  expect(names).toEqual(["Devices (2)", "Passkeys (1)", "Password & 2FA", "Desks (3)", "Security Log"]);

  // The text of neighbouring elements runs together without spaces. The member's own device must
  // end without Trust Device or Revoke, and the other must end with both.
  const [own, other] = screen.getByRole("listitem").all();
  expect(own?.element().textContent).toBe("Chrome on MacCURRENTClient Private Office · Passkey · IP — · Last seen —");
  expect(other?.element().textContent).toBe(
    "BrowserUNRECOGNISED SIGN-INharbour · Password · IP 86.98.12.7 · Last seen —Trust DeviceRevoke",
  );

  await tab("Desks");
  const desks = screen
    .getByRole("listitem")
    .all()
    .map((each) => each.element().textContent?.trim());
  // The third seat is current as well, but in the portal "desk" while the dialog is shown in
  // "client", so it must still offer the button.
  expect(desks).toEqual([
    "Client Private OfficeHaddad Family Office · Role: clientACTIVE DESK",
    "Partner & Agent DeskRole: agentOpen via SSO",
    "House DeskRole: staffOpen via SSO",
  ]);
});

// Each case gives the steps to take, the one request they must cause and the notice that must
// follow.
test.each([
  {
    does: "revokes a device",
    // One button matches, because the row of the current session has none.
    act: ({ press }: Dialog) => press("Revoke"),
    request: { route: "POST /auth/sessions/s%2F2/revoke", body: {} },
    notice: "Device session revoked immediately.",
  },
  {
    does: "signs out the other devices",
    act: ({ press }: Dialog) => press("Sign Out Other Devices"),
    request: { route: "POST /auth/sessions/revoke-others", body: {} },
    notice: "Signed out 0 other active session(s).",
  },
  {
    does: "trusts a device",
    act: ({ press }: Dialog) => press("Trust Device"),
    request: { route: "POST /auth/sessions/s%2F2/trust", body: {} },
    notice: "Device recognised as trusted for 30 days.",
  },
  {
    does: "renames a passkey",
    act: async ({ screen, tab, press }: Dialog) => {
      await tab("Passkeys");
      await press("Rename");
      // The spaces around the name must be gone from the request, which carries "Studio". Enter
      // submits the form in place of the Save button.
      await screen.getByLabelText("Passkey label").fill("  Studio ");
      await userEvent.keyboard("{Enter}");
    },
    request: { route: "PATCH /auth/passkeys/p%2F1", body: { label: "Studio" } },
    notice: "",
  },
  {
    does: "sets a first password",
    act: async ({ tab, press, fill }: Dialog) => {
      await tab("Password");
      // Exactly 12 characters, the shortest password that is accepted. The current password is
      // left blank and must not appear in the request.
      await fill("New password (minimum 12 characters)", "twelve chars");
      await press("Save Password");
    },
    request: { route: "POST /auth/password/set", body: { new_password: "twelve chars", revoke_other_sessions: true } },
    notice: "Argon2id seat password updated.",
  },
])("an action that $does is confirmed and reads the lists again", async ({ act, request, notice }) => {
  const dialog = await openDialog();
  // splice empties the recording array in place and keeps the opening requests, so whatever is in
  // it afterwards was sent by the action.
  const opening = dialog.sent.splice(0);
  await act(dialog);
  // For the rename the expected notice is empty, which may hold at once; the check after this one
  // is then what waits for the action.
  await vi.waitFor(() => expect(dialog.screen.getByRole("status").element().textContent).toBe(notice));
  // The action's request must come first and be followed by the same reads as on opening, in the
  // same order. A request sent twice, or a list not read again, fails here.
  await vi.waitFor(() => expect(dialog.sent).toEqual([request, ...opening]));
});

// Guards the comparison in PasskeysTab's onClose. If the first save simply cleared the id when it
// was answered, the second form would close under the member's hands.
test("a passkey's new name that is slow to be saved leaves the next one's being typed", async () => {
  const { answer, give } = heldAnswer();
  const { screen, tab, press } = await openDialog({
    // Ids may be numbers.
    "GET /auth/passkeys": { passkeys: [7, 8].map((id) => ({ id, label: `Key ${id}` })) },
    "PATCH /auth/passkeys/7": answer,
  });
  await tab("Passkeys");
  await screen.getByRole("button", { name: "Rename" }).first().click();
  // The name is unchanged but not blank, so it is sent, and its answer is held back.
  await press("Save");
  // Key 7 is still shown as a form, so the only Rename button left is that of Key 8.
  await press("Rename");
  await screen.getByLabelText("Passkey label").fill("Studio");
  give({});
  // The button is enabled again once the held action is over, so the field is checked after the
  // late answer has taken effect and not before.
  await expect.element(screen.getByRole("button", { name: "+ Enroll Passkey" })).toBeEnabled();
  await expect.element(screen.getByLabelText("Passkey label")).toHaveValue("Studio");
});

test("a refused action tells why, keeps what was typed, and is forgotten on another tab", async () => {
  const { screen, tab, press, fill } = await openDialog({
    "POST /auth/password/set": refused(400, "The current password is wrong."),
  });
  await tab("Password");
  // Has 11 characters, one too few, so the button must stay disabled and nothing is sent.
  await fill("New password (minimum 12 characters)", "eleven char");
  await expect.element(screen.getByRole("button", { name: "Save Password" })).toBeDisabled();
  await fill("New password (minimum 12 characters)", "a longer house by the sea");
  await press("Save Password");
  await expect.element(screen.getByRole("alert")).toHaveTextContent("The current password is wrong.");
  // Leaving the tab drops the message, and it stays gone on return. The typed password must
  // survive the same round trip.
  await tab("Devices");
  await expect.element(screen.getByRole("alert")).not.toBeInTheDocument();
  await tab("Password");
  await expect
    .element(screen.getByPlaceholder("New password (minimum 12 characters)"))
    .toHaveValue("a longer house by the sea");
});

// Two ways to lose an answer: the fetch itself fails, or a gateway replies 504 without words. In
// both the password may already have been changed, so the alert must not call it refused.
test.each([() => Promise.reject(new TypeError("Failed to fetch")), refused(504, "")])(
  "a new password whose answer is lost isn't said to be refused",
  async (lost) => {
    const { screen, tab, press, fill } = await openDialog({ "POST /auth/password/set": lost });
    await tab("Password");
    await fill("New password (minimum 12 characters)", "a longer house by the sea");
    await press("Save Password");
    await expect.element(screen.getByRole("alert")).toHaveTextContent(/^The House did not answer\. It may have taken/);
  },
);

test("backup codes are shown once, until the dialog closes or two-factor is switched off", async () => {
  // The status answer is a function that reads this variable at each request, so confirming or
  // disabling shows up when the lists are next read.
  let mfa_enabled = false;
  // Gives the same reply for both routes. Only the confirmation makes use of the backup codes in
  // it.
  const switchTo = (on: boolean) => () => {
    mfa_enabled = on;
    return { backup_codes: ["AAAA-BBBB", "CCCC-DDDD"] };
  };
  const { screen, sent, tab, press, fill, setOpen } = await openDialog({
    "GET /auth/mfa/status": () => ({ mfa_enabled, recovery_codes_remaining: 2 }),
    "POST /auth/mfa/totp/enroll": { factor_id: "f1", secret: "KZRA9JBHIH7BG3AP" },
    "POST /auth/mfa/totp/confirm": switchTo(true),
    "POST /auth/mfa/disable": switchTo(false),
  });
  const expectExact = async (code: string) => {
    await expect.element(screen.getByText(code)).toBeVisible();
    // A browser that translates the page leaves it alone.
    await expect.element(screen.getByText(code)).toHaveProperty("translate", false);
  };
  // Goes from the configure button to the codes on screen. The spaces around 123456 are there to
  // be trimmed, which the check on the sent body confirms.
  const activate = async () => {
    await press("Configure Authenticator App");
    await expectExact("KZRA9JBHIH7BG3AP");
    await fill("Enter 6-digit code from app to activate", " 123456 ");
    await press("Activate 2FA");
    await expectExact("CCCC-DDDD");
  };
  // Uses a backup code in place of one from the app; the form takes either.
  const disable = async () => {
    await fill("Current 6-digit 2FA or backup code", "AAAA-BBBB");
    await press("Disable 2FA");
    await expect.element(screen.getByText("Not configured")).toBeVisible();
  };

  await tab("Password");
  await activate();
  expect(sent).toContainEqual({ route: "POST /auth/mfa/totp/confirm", body: { factor_id: "f1", code: "123456" } });
  // The key must leave the screen as soon as it has been confirmed, while the codes stay.
  await expect.element(screen.getByText("KZRA9JBHIH7BG3AP")).not.toBeInTheDocument();
  // Looking at another tab must not lose the codes, since the House won't give them again.
  await tab("Devices");
  await tab("Password");
  await expect.element(screen.getByText("CCCC-DDDD")).toBeVisible();
  await disable();
  await expect.element(screen.getByText("CCCC-DDDD")).not.toBeInTheDocument();

  await activate();
  // With codes on screen, Escape brings up a question and doesn't close the dialog at once.
  await userEvent.keyboard("{Escape}");
  await expect.element(screen.getByRole("alertdialog")).toHaveTextContent("Have you kept it?");
  // Closes the dialog from outside through its open prop. After reopening, the status still says
  // enabled but the codes are gone, as they were held only in the section's state.
  await setOpen(false);
  await expect.element(screen.getByRole("dialog")).not.toBeInTheDocument();
  await setOpen(true);
  await tab("Password");
  await expect.element(screen.getByText("Enabled (2 backup codes remaining)")).toBeVisible();
  await expect.element(screen.getByText("CCCC-DDDD")).not.toBeInTheDocument();
  // The password form asks for a code only while two-factor is on, so this also shows that the
  // status read on reopening reaches it.
  await expect.element(screen.getByPlaceholder("2FA code (if not setting password for first time)")).toBeVisible();
});

// The House switches two-factor on, but the reply with the codes never arrives. The dialog learns
// of it only by reading the status again after the failed call.
test("who switches two-factor on and gets no answer is told how to come by backup codes", async () => {
  let mfa_enabled = false;
  const { screen, tab, press, fill } = await openDialog({
    "GET /auth/mfa/status": () => ({ mfa_enabled, recovery_codes_remaining: 10 }),
    "POST /auth/mfa/totp/enroll": { factor_id: "f1", secret: "KZRA9JBHIH7BG3AP" },
    "POST /auth/mfa/totp/confirm": () => {
      // Set before the rejection, as when a request is carried out and only its answer is lost.
      mfa_enabled = true;
      return Promise.reject(new TypeError("Failed to fetch"));
    },
    "POST /auth/mfa/disable": () => {
      mfa_enabled = false;
      return {};
    },
  });
  await tab("Password");
  await press("Configure Authenticator App");
  await fill("Enter 6-digit code from app to activate", "123456");
  await press("Activate 2FA");
  await expect.element(screen.getByText("If you don't have yours, disable it and configure it again.")).toBeVisible();
  // The House takes no second code for it.
  await expect.element(screen.getByRole("button", { name: "Activate 2FA" })).not.toBeInTheDocument();
  // The advice must be possible to follow: after disabling, the configure button has to be offered
  // again.
  await fill("Current 6-digit 2FA or backup code", "654321");
  await press("Disable 2FA");
  await expect.element(screen.getByRole("button", { name: "Configure Authenticator App" })).toBeVisible();
});

test("a passkey is enrolled under its label, and a dismissed prompt is told in the House's words", async () => {
  // The options the House would send for a new passkey. The timeout is in milliseconds and kept
  // short, so a prompt that nobody touches soon ends by itself.
  const publicKey = {
    challenge: "AAAA",
    rp: { name: "House" },
    user: { id: "AAAA", name: "layla", displayName: "Layla" },
    pubKeyCredParams: [{ type: "public-key", alg: -7 }],
    timeout: 100,
  };
  const { screen, sent, tab, press } = await openDialog({ "POST /auth/passkeys/register/options": { publicKey } });
  await tab("Passkeys");
  const label = screen.getByLabelText("Device label");
  await label.fill(" Studio ");
  const enrol = async (outcome: string) => {
    await press("+ Enroll Passkey");
    // The device must be there until the request has been answered.
    await expect.element(screen.getByText(outcome)).toBeVisible();
  };
  // The authenticator is present but not touched, so the prompt fails and the dialog's own
  // sentence must appear, not the browser's. The label stays exactly as typed, spaces included,
  // and the second try uses it.
  await withAuthenticator(() => enrol("Passkey enrollment cancelled or failed."), { touched: false });
  await expect.element(label).toHaveValue(" Studio ");

  await withAuthenticator(() => enrol("Passkey enrolled for instant cryptographic sign-in."));
  await expect.element(label).toHaveValue("");
  const verified = sent.find(({ route }) => route === "POST /auth/passkeys/register/verify");
  // Typed as " Studio " and sent without the spaces; the field itself was cleared only after the
  // success.
  expect(verified?.body.label).toBe("Studio");
});

test("Escape closes the dialog while an action is under way, and the passkeys' buttons don't wait for it", async () => {
  // The give function isn't taken, so both requests stay unanswered to the end of the test.
  const { answer } = heldAnswer();
  const { screen, sent, onClose, tab, press } = await openDialog({
    "POST /auth/sessions/s%2F2/revoke": answer,
    "DELETE /auth/passkeys/p%2F1": answer,
  });
  await press("Revoke");
  // Another action that goes by the busy flag is held back, in contrast to the passkey's Revoke
  // button used next.
  await expect.element(screen.getByRole("button", { name: "Sign Out Other Devices" })).toBeDisabled();
  await tab("Passkeys");
  sent.length = 0;
  // Both clicks land while the first request is unanswered. Exactly one DELETE may go out,
  // although the device's revocation is still under way too.
  await screen.getByRole("button", { name: "Revoke" }).dblClick();
  expect(sent).toEqual([{ route: "DELETE /auth/passkeys/p%2F1", body: {} }]);
  await userEvent.keyboard("{Escape}");
  // The dialog only reports the wish to close. Its open prop is still true here, so the call
  // itself is what can be checked.
  expect(onClose).toHaveBeenCalledOnce();
});

test("what couldn't be read is neither counted nor said to be none, and can be read again", async () => {
  const failing: Record<string, ReplyRecord> = {
    "GET /auth/sessions": refused(500, "Database is locked"),
    "GET /auth/mfa/status": refused(500, "Database is locked"),
  };
  const { screen, tab, press } = await openDialog(failing);
  // The pattern is anchored at both ends, so even "Devices (0)" would fail: an unread list has no
  // count.
  await expect.element(screen.getByRole("tab", { name: "Devices" })).toHaveTextContent(/^Devices$/);
  await expect.element(screen.getByText("Current session active")).not.toBeInTheDocument();
  await tab("Passkeys");
  // A failed reading is told on the tab it belongs to, and the passkeys were read without trouble.
  await expect.element(screen.getByRole("alert")).not.toBeInTheDocument();
  await tab("Password");
  await expect.element(screen.getByRole("alert")).toHaveTextContent("Unable to load security status.");
  // An unknown status must not be shown as switched off, which is what the separate check of
  // lists.mfa in TwoFactorSection is for.
  await expect.element(screen.getByText("Not configured")).not.toBeInTheDocument();
  // Puts a House that answers in place of the failing one. A single Retry must then bring back the
  // device list as well as the status.
  standInHouse(lists);
  await press("Retry");
  await expect.element(screen.getByText("Not configured")).toBeVisible();
  await expect.element(screen.getByRole("tab", { name: "Devices (2)" })).toBeVisible();
});

test("another desk opens in this tab with the House's code, and nothing can be pressed meanwhile", async () => {
  const { screen, sent, tab } = await openDialog({ "POST /auth/sso/authorize": { sso_code: "code 1" } });
  await tab("Desks");
  // Catches the navigation and cancels it, since leaving would end the test page. The listener has
  // to be in place before the click, and it hands over the address the page was about to open.
  const left = new Promise<string>((resolve) => {
    const stay = (event: Event & { destination?: { url: string } }) => {
      event.preventDefault();
      resolve(event.destination?.url ?? "");
    };
    Reflect.get(window, "navigation").addEventListener("navigate", stay, { once: true });
  });
  const open = screen.getByRole("button", { name: "Open via SSO" }).first();
  await open.click();
  // The space in "code 1" must arrive escaped as %201. The 43 characters after zq_pkce aren't
  // known beforehand, so only their number is checked.
  expect(await left).toMatch(/^http:\/\/localhost:5191\/\?sso=code%201#zq_pkce=.{43}$/);
  // The first button belongs to the second seat, "a2", because the first seat is the active desk
  // and has a chip in its place.
  expect(sent.at(-1)?.body).toMatchObject({ target_portal: "broker", target_account_id: "a2" });
  // The House has answered by now, yet the action is still waiting for pageshow, so the button
  // stays disabled.
  await expect.element(open).toBeDisabled();

  // "Back" shows the page as it was left.
  window.dispatchEvent(new PageTransitionEvent("pageshow", { persisted: true }));
  // The pageshow event resolves the waiting promise, which ends the action and frees the buttons.
  await expect.element(open).toBeEnabled();
});
