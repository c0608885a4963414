import { StrictMode } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { withAuthenticator } from "../identity/virtualAuthenticator";
import { heldAnswer, refused, standInHouse } from "../standInHouse";
import { UniversalAuthControls } from "./UniversalAuthControls";
import type { SignInInputs } from "./useSignInFlow";

afterEach(() => vi.unstubAllGlobals());

const onAuthenticated = vi.fn();

async function openControls(inputs: SignInInputs & { compact?: boolean } = {}) {
  onAuthenticated.mockReset();
  const screen = await render(
    <StrictMode>
      <UniversalAuthControls
        apiBase="https://house.example"
        portalHint="client"
        onAuthenticated={onAuthenticated}
        {...inputs}
      />
    </StrictMode>,
  );
  const press = (name: string) => screen.getByRole("button", { name, exact: true }).click();
  const fill = (placeholder: string, text: string) => screen.getByPlaceholder(placeholder).fill(text);
  return { screen, press, fill };
}

type Controls = Awaited<ReturnType<typeof openControls>>;

async function signInWithPassword({ press, fill }: Controls) {
  await press("Password");
  await fill("Registered seat email", " layla@haddad.example ");
  await fill("Seat password", " a quiet house ");
  await press("Sign In with Password");
}

async function signInWithEmailCode({ press, fill }: Controls) {
  await press("Email Code / Link");
  await fill("Registered seat email", "layla@haddad.example");
  await press("Send Sign-In Code & Link");
  await fill("6-digit email verification code", " 123456 ");
  await press("Verify Code");
}

async function recover({ press, fill }: Controls) {
  await press("Password");
  await press("Reset credentials");
  await fill("Registered seat email", "layla@haddad.example");
  await press("Send Recovery Code");
  await fill("6-digit recovery code", "654321");
  await press("Complete Recovery & Revoke Old Sessions");
}

async function signInWithPasskey({ screen }: Controls) {
  await screen.getByRole("button", { name: "Sign In with" }).click();
}

const twoDesks = {
  // A session that comes with a choice isn't the member's yet.
  token: "too.early.yet",
  requires_seat_choice: true,
  seat_selection_token: "choice",
  seats: [
    { account_id: "a1", portal: "client", org_name: "Haddad Family Office", role: "client" },
    { account_id: "a2", portal: "harbour", org_name: "", role: "agent" },
  ],
};
const session = { token: "a.b.c", role: "agent" };
const deskOrSession = ({ account_id }: { account_id?: unknown }) => (account_id ? session : twoDesks);

test.each([
  {
    way: "a password",
    signIn: signInWithPassword,
    route: "/auth/password/login",
    proof: { email: "layla@haddad.example", password: " a quiet house ", portal_hint: "client" },
  },
  {
    way: "an e-mail code",
    signIn: signInWithEmailCode,
    route: "/auth/email/verify",
    proof: { seat_selector_token: "choice", portal_hint: "client" },
  },
  {
    way: "a sign-in link",
    inputs: { initialMagicToken: "mailed" },
    signIn: async () => {},
    route: "/auth/email/verify",
    proof: { seat_selector_token: "choice", portal_hint: "client" },
  },
  {
    way: "a recovery code",
    signIn: recover,
    route: "/auth/recovery/complete",
    proof: { email: "layla@haddad.example", recovery_code: "654321", issue_session: true },
  },
  {
    way: "a reset link",
    inputs: { initialResetToken: "mailed" },
    signIn: async ({ press, fill }: Controls) => {
      await fill("New password (min 12 chars, optional if enrolling passkey)", "a longer house by the sea");
      await press("Complete Recovery & Revoke Old Sessions");
    },
    route: "/auth/recovery/complete",
    proof: { reset_token: "mailed", new_password: "a longer house by the sea", issue_session: true },
  },
])("after $way the chosen desk is opened with that proof", async ({ inputs, signIn, route, proof }) => {
  const sent = standInHouse({ [`POST ${route}`]: deskOrSession });
  const controls = await openControls(inputs);
  await signIn(controls);

  await expect.element(controls.screen.getByText("Select the Zorv Qent desk you wish to enter.")).toBeVisible();
  await expect.element(controls.screen.getByText("Haddad Family Office · client")).toBeVisible();
  expect(onAuthenticated).not.toHaveBeenCalled();
  await controls.screen.getByRole("button", { name: "harbour agent" }).click();

  await vi.waitFor(() => expect(onAuthenticated).toHaveBeenCalledExactlyOnceWith(expect.objectContaining(session)));
  const device = { trust_device: false, device_id: expect.any(String) };
  expect(sent.at(-1)).toEqual({ route: `POST ${route}`, body: { ...proof, ...device, account_id: "a2" } });
});

test("a passkey signs in, and its desk is opened by the ticket of the choice", async () => {
  await withAuthenticator(async () => {
    await navigator.credentials.create({
      publicKey: {
        challenge: new Uint8Array(16),
        rp: { name: "House" },
        user: { id: new Uint8Array(8), name: "layla", displayName: "Layla" },
        pubKeyCredParams: [{ type: "public-key", alg: -7 }],
        authenticatorSelection: { residentKey: "required" },
      },
    });
    const sent = standInHouse({
      "POST /auth/passkeys/login/options": { challenge_id: "c1", publicKey: { challenge: "AAAA" } },
      "POST /auth/passkeys/login/verify": twoDesks,
      "POST /auth/email/verify": session,
    });
    const controls = await openControls();
    await controls.screen.getByLabelText("Recognise this device for 30 days").click();
    await signInWithPasskey(controls);
    await controls.screen.getByRole("button", { name: "harbour agent" }).click();
    await vi.waitFor(() => expect(onAuthenticated).toHaveBeenCalledOnce());
    expect(sent.at(-2)?.body).toMatchObject({ challenge_id: "c1", trust_device: true });
    expect(sent.at(-1)?.body).toEqual({
      seat_selector_token: "choice",
      account_id: "a2",
      portal_hint: "client",
      trust_device: true,
      device_id: expect.any(String),
    });
  });
});

test("a passkey prompt that ends without a passkey says so in the House's words", async () => {
  await withAuthenticator(async () => {
    standInHouse({ "POST /auth/passkeys/login/options": { publicKey: { challenge: "AAAA", timeout: 50 } } });
    const controls = await openControls();
    await signInWithPasskey(controls);
    await expect
      .element(controls.screen.getByRole("alert"))
      .toHaveTextContent("Passkey verification was cancelled or timed out.");
    await expect.element(controls.screen.getByRole("button", { name: "Sign In with" })).toBeEnabled();
  });
});

test("a password that doesn't suffice continues with an e-mail code tied to it", async () => {
  const sent = standInHouse({
    "POST /auth/password/login": ({ account_id }) =>
      account_id ? { requires_email_code: true, email_code_ticket: "t1" } : twoDesks,
  });
  const controls = await openControls();
  await signInWithPassword(controls);
  await controls.screen.getByRole("button", { name: "harbour agent" }).click();
  await expect
    .element(controls.screen.getByRole("status"))
    .toHaveTextContent("password sign-in for this address is paused");
  await expect.element(controls.screen.getByPlaceholder("Registered seat email")).toHaveValue("layla@haddad.example");
  await controls.press("Send Sign-In Code & Link");
  await expect.element(controls.screen.getByPlaceholder("6-digit email verification code")).toHaveFocus();
  expect(sent.at(-1)).toMatchObject({
    route: "POST /auth/email/start",
    body: { email: "layla@haddad.example", email_code_ticket: "t1", mode: "both" },
  });
});

test("two-factor keeps a refused code, lets go on Cancel, and may lead to a choice of desks", async () => {
  const sent = standInHouse({
    "POST /auth/password/login": { requires_mfa: true, mfa_challenge_id: 41 },
    "POST /auth/mfa/verify": ({ code }) => (code === "222222" ? twoDesks : refused(400, "That code is wrong.")),
  });
  const controls = await openControls();
  const codeField = "6-digit code or XXXX-XXXX backup code";
  await signInWithPassword(controls);
  await controls.fill(codeField, "111111");
  await userEvent.keyboard("{Enter}");
  await expect.element(controls.screen.getByRole("alert")).toHaveTextContent("That code is wrong.");
  await expect.element(controls.screen.getByPlaceholder(codeField)).toHaveValue("111111");

  await controls.press("Cancel");
  await expect.element(controls.screen.getByRole("alert")).not.toBeInTheDocument();
  await controls.press("Sign In with Password");
  await expect.element(controls.screen.getByPlaceholder(codeField)).toHaveValue("");
  await controls.fill(codeField, " 222222 ");
  await controls.press("Verify Two-Factor");
  expect(sent.at(-1)?.body).toEqual({ mfa_challenge_id: "41", code: "222222" });
  await expect.element(controls.screen.getByText("Choose Authorised Desk")).toHaveFocus();
});

test("a recovery hands over its session, or leads back to the password with everything spent", async () => {
  const recovery = { role: "client", portal: "client", session: { token: "n.e.w" } };
  standInHouse({ "POST /auth/recovery/complete": ({ recovery_code }) => (recovery_code ? {} : recovery) });
  const byCode = await openControls();
  await recover(byCode);
  await expect
    .element(byCode.screen.getByRole("status"))
    .toHaveTextContent("Credentials rotated and active sessions revoked. You may now sign in.");
  await expect.element(byCode.screen.getByPlaceholder("Seat password")).toBeVisible();
  await byCode.press("Reset credentials");
  await expect.element(byCode.screen.getByRole("button", { name: "Send Recovery Code" })).toBeVisible();
  expect(onAuthenticated).not.toHaveBeenCalled();
  await byCode.screen.unmount();

  const byLink = await openControls({ initialResetToken: "mailed" });
  await expect.element(byLink.screen.getByPlaceholder("Registered seat email")).not.toBeInTheDocument();
  await byLink.press("Complete Recovery & Revoke Old Sessions");
  await vi.waitFor(() => expect(onAuthenticated).toHaveBeenCalledOnce());
  expect(onAuthenticated.mock.lastCall?.[0]).toMatchObject({ token: "n.e.w", role: "client", portal: "client" });
  await byLink.press("Back to password sign-in");
  await byLink.press("Reset credentials");
  await expect.element(byLink.screen.getByRole("button", { name: "Send Recovery Code" })).toBeVisible();
});

test("a refusal comes into sight on a small window", async () => {
  await page.viewport(360, 240);
  standInHouse({ "POST /auth/password/login": refused(401, "") });
  const controls = await openControls();
  await signInWithPassword(controls);
  await expect.element(controls.screen.getByText("Those credentials could not be verified.")).toBeInViewport();
  await page.viewport(1280, 800);
});

test("a lost connection is told as one, not as a wrong password", async () => {
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("Failed to fetch")));
  const controls = await openControls();
  await signInWithPassword(controls);
  await expect
    .element(controls.screen.getByRole("alert"))
    .toHaveTextContent("Unable to connect to authentication service.");
});

test("a recovery by code needs the address and the code", async () => {
  const sent = standInHouse();
  const { press, fill } = await openControls();
  await press("Password");
  await press("Reset credentials");
  await fill("Registered seat email", "layla@haddad.example");
  await press("Send Recovery Code");
  await press("Complete Recovery & Revoke Old Sessions");
  expect(sent.map(({ route }) => route)).toEqual(["POST /auth/recovery/start"]);
});

test("one sign-in at a time, and its reply counts after the member has opened another panel", async () => {
  const { answer, give } = heldAnswer();
  const sent = standInHouse({ "POST /auth/password/login": answer });
  const controls = await openControls();
  await signInWithPassword(controls);
  await expect.element(controls.screen.getByRole("button", { name: "Signing In…" })).toBeDisabled();
  await controls.screen.getByPlaceholder("Seat password").click();
  await userEvent.keyboard("{Enter}{Enter}");
  await controls.press("Email Code / Link");
  await expect.element(controls.screen.getByRole("button", { name: "Dispatching…" })).toBeDisabled();
  expect(sent).toHaveLength(1);
  give(session);
  await vi.waitFor(() => expect(onAuthenticated).toHaveBeenCalledOnce());
});

test("a sign-in link is tried once and says when it is spent", async () => {
  const { answer, give } = heldAnswer();
  const sent = standInHouse({ "POST /auth/email/verify": answer });
  const { screen } = await openControls({ initialMagicToken: "mailed", compact: true });
  await expect.element(screen.getByRole("status")).toHaveTextContent("Verifying one-time Zorv Qent sign-in link…");
  give(refused(400, ""));
  await expect.element(screen.getByRole("alert")).toHaveTextContent("Authentication failed (400)");
  await expect.element(screen.getByRole("status")).toBeEmptyDOMElement();
  await expect.element(screen.getByLabelText("Recognise this device for 30 days")).not.toBeInTheDocument();
  expect(sent).toEqual([
    {
      route: "POST /auth/email/verify",
      body: { magic_token: "mailed", portal_hint: "client", trust_device: false, device_id: expect.any(String) },
    },
  ]);
});
