/*
 * Drives a browser through access code, password, authenticator code, e-mail, passkey and terms,
 * following each attempt until the terminal shows the member's name or the gate or another portal
 * answers. The shared steps come from ./house, while the fields and buttons peculiar to a way in
 * are handled here. The password and e-mail tests open the gate with declined=1 and search within
 * the element labelled by otherWays. Steps within a test build on the session left by those before
 * them, so they can't be reordered.
 */
import { TOTP } from "otpauth";
import {
  addPasskeyDevice,
  choose,
  desk,
  enterWithCode,
  expect,
  expectTerminal,
  GATE,
  newestMail,
  signOut,
  TERMINAL,
  test,
} from "./house";

/**
 * Lookups go through the element with this label, so a button or field of the same name elsewhere
 * on the page can't match.
 */
const otherWays = "Other ways to sign in";

test("a member enters with an access code, reloads, and signs out everywhere", async ({ context, page }) => {
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  await page.reload();
  await expectTerminal(page, "Layla Haddad");

  // A page of the same context shares cookies and storage with the first, so this tab must open
  // the terminal without a code of its own.
  const otherTab = await context.newPage();
  await otherTab.goto(TERMINAL);
  await expectTerminal(otherTab, "Layla Haddad");
  await choose(otherTab, "Security & Active Devices");

  await signOut(page);
  await expect(page).toHaveURL(GATE);
  // Nothing touches this tab between the sign-out and this check, so the notice has to arrive by
  // itself.
  await expect(otherTab.getByText("SIGNED OUT IN ANOTHER TAB", { exact: true })).toBeVisible();
  await otherTab.getByRole("button", { name: "RELOAD" }).click();
  await expect(otherTab).toHaveURL(/localhost:5195/);
});

test("a wrong code is refused and leaves the member where they were", async ({ page }) => {
  await enterWithCode(page, "ZQ-NOBODY");
  await expect(page.getByRole("alert")).toHaveText("That code is not recognised.");
  await expect(page.getByPlaceholder("ACCESS CODE")).toHaveValue("ZQ-NOBODY");
});

test("a password opens a choice of two desks, and the chosen one opens", async ({ page }) => {
  await page.goto(`${GATE}?declined=1`);
  const ways = page.getByLabel(otherWays);
  await ways.getByRole("button", { name: "Password" }).click();
  await ways.getByPlaceholder("Registered seat email").fill("layla@haddad.example");
  await ways.getByPlaceholder("Seat password").fill("a quiet house by the sea");
  await page.keyboard.press("Enter");
  await expect(ways.getByText("Choose Authorised Desk")).toBeVisible();
  await ways.getByRole("button", { name: /Meridian Coast Holdings/ }).click();
  await expectTerminal(page, "Layla Haddad");
  // The name tells who is signed in but not at which desk, so the number in the banner is checked
  // as well.
  await expect(page.getByRole("banner")).toContainText("CL-1002");
});

test("a password with two-factor asks for the authenticator's code", async ({ page }) => {
  await page.goto(`${GATE}?declined=1`);
  const ways = page.getByLabel(otherWays);
  await ways.getByRole("button", { name: "Password" }).click();
  await ways.getByPlaceholder("Registered seat email").fill("daniel@okafor.example");
  await ways.getByPlaceholder("Seat password").fill("seven lanterns at noon");
  await page.keyboard.press("Enter");
  // The code follows from the secret and the clock. With otpauth's defaults it has six digits and
  // changes every 30 seconds, so it is made just before it is typed.
  const code = new TOTP({ secret: "KZIU1IYVWT0YR0EFRRXN0BBEZZYUE1OF" }).generate();
  await ways.getByPlaceholder("6-digit code or XXXX-XXXX backup code").fill(code);
  await ways.getByRole("button", { name: "Verify Two-Factor" }).click();
  await expectTerminal(page, "Daniel Okafor");
});

test("an e-mailed code and an e-mailed link each sign in once", async ({ page, browser }) => {
  await page.goto(`${GATE}?declined=1`);
  const ways = page.getByLabel(otherWays);
  await ways.getByRole("button", { name: "Email Code / Link" }).click();
  await ways.getByPlaceholder("Registered seat email").fill("yusuf@haddad.example");
  await page.keyboard.press("Enter");
  const code = ways.getByPlaceholder("6-digit email verification code");
  await expect(code).toBeVisible();
  await code.fill((await newestMail("yusuf@haddad.example")).code);
  await page.keyboard.press("Enter");
  await expectTerminal(page, "Yusuf Haddad");

  // A new context has none of the first one's cookies, so here the link has to sign the member in
  // on its own.
  const elsewhere = await (await browser.newContext()).newPage();
  await elsewhere.goto(`${GATE}?declined=1`);
  const otherWaysThere = elsewhere.getByLabel(otherWays);
  await otherWaysThere.getByRole("button", { name: "Email Code / Link" }).click();
  await otherWaysThere.getByPlaceholder("Registered seat email").fill("yusuf@haddad.example");
  await elsewhere.keyboard.press("Enter");
  // The first mail to this address already exists. Without this wait newestMail could return that
  // one, with a link from the earlier request.
  await expect(otherWaysThere.getByPlaceholder("6-digit email verification code")).toBeVisible();
  const { link } = await newestMail("yusuf@haddad.example");
  await elsewhere.goto(link);
  await expectTerminal(elsewhere, "Yusuf Haddad");
  // This reads the address once and doesn't retry, so it relies on expectTerminal having waited
  // for the terminal first.
  expect(elsewhere.url()).not.toContain("magic");

  // The same link in a third empty context: it was used up above, so the gate must answer with an
  // alert.
  const late = await (await browser.newContext()).newPage();
  await late.goto(link);
  await expect(late.getByRole("alert")).toBeVisible();
});

test("a passkey made in the terminal opens the gate", async ({ context, page }) => {
  await enterWithCode(page, "ZQ-YUSUF-FAMILY");
  await expectTerminal(page, "Yusuf Haddad");
  // The device has to be there before enrolment, and it stays with the page so that it can answer
  // again at the gate.
  await addPasskeyDevice(context, page);
  await choose(page, "Security & Active Devices");
  await page.getByRole("tab", { name: /Passkeys/ }).click();
  await page.getByRole("button", { name: "+ Enroll Passkey" }).click();
  await expect(page.getByText("Passkey enrolled for instant cryptographic sign-in.")).toBeVisible();
  await page.getByRole("button", { name: "Close", exact: true }).click();
  await signOut(page);

  await expect(page).toHaveURL(GATE);
  // Names match by substring unless exact is set, so "Enter" could otherwise also find a longer
  // name containing it.
  await page.getByRole("button", { name: "Enter", exact: true }).click();
  await page.getByRole("button", { name: /Sign In with/ }).click();
  await expectTerminal(page, "Yusuf Haddad");
});

test("the terminal opens only once the terms are accepted", async ({ page }) => {
  await enterWithCode(page, "ZQ-MEI-MARINA");
  await expect(page.getByText("Mandatory Platform Terms")).toBeVisible();
  const accept = page.getByRole("button", { name: "Accept & Continue to Desk" });
  await expect(accept).toBeDisabled();
  // The call to all() takes the boxes present at that moment and doesn't wait. The check for the
  // heading above makes sure that the terms are on the page by then.
  for (const box of await page.getByRole("checkbox").all()) await box.check();
  await page.getByLabel("Full Legal Name of Signatory").fill("Mei Tanaka");

  // The terms change under the member's eyes.
  await desk("/terms/publish", { change: "Notices are also given in the terminal." });
  await accept.click();
  await expect(page.getByText(/The platform agreement was updated while open/)).toBeVisible();
  // The first acceptance was for the old terms, so the boxes are ticked again. A box that is still
  // ticked is left alone by check(), and the signatory's name is not typed a second time.
  for (const box of await page.getByRole("checkbox").all()) await box.check();
  await accept.click();
  await expectTerminal(page, "Mei Tanaka");
  await choose(page, "Account");
  await expect(page.getByText(/Signatory Mei Tanaka/)).toBeVisible();
});

test("another seat's code leads to its own portal, which keeps no token in its address", async ({ page }) => {
  await enterWithCode(page, "ZQ-OMAR-BROKER");
  // A string is compared with the whole address, so a token left in the query or fragment would
  // fail here.
  await expect(page).toHaveURL("http://localhost:5191/");
});
