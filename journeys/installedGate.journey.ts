/*
 * Plays members through the gate while the browser claims to run it as an installed app, where the
 * terminal lives in an iframe. Each test first plants the pretence, because an init script reaches
 * only documents that load after it. Steps inside the terminal then go through the frame's
 * locator, which is resolved anew on use and so outlives reloads, while navigation and the
 * keyboard belong to the page. Two tests also open the terminal without the frame, to compare or
 * to watch its requests.
 */
import type { Page } from "@playwright/test";
import {
  addPasskeyDevice,
  choose,
  enterWithCode,
  expect,
  expectTerminal,
  expireSession,
  GATE,
  mailSignIn,
  signOut,
  TERMINAL,
  test,
} from "./house";

/** Headless browsers can't install an app, so the gate is told that it runs as one. */
async function runAsInstalledApp(page: Page): Promise<void> {
  // An init script runs again in each new document of this page, before the document's own
  // scripts, so reloads and later visits keep the pretence. Other pages of the same context don't
  // get it.
  await page.addInitScript(() => {
    // Init scripts run in child frames as well. Leaving here lets the framed terminal see the
    // browser's real display mode.
    if (window.parent !== window) return;
    // Bound to the window because matchMedia throws when it is called without its receiver.
    const real = window.matchMedia.bind(window);
    // "all" matches on any device, so the caller gets a real MediaQueryList with working listeners
    // instead of a hand-made object.
    window.matchMedia = (query) => real(query.includes("display-mode: standalone") ? "all" : query);
  });
}

test("the installed gate keeps the terminal in its own window", async ({ page }) => {
  await runAsInstalledApp(page);
  await enterWithCode(page, "ZQ-DANIEL-CREEK");
  const frame = page.getByTestId("gate-standalone-portal-frame");
  await expect(frame).toBeVisible();
  // Read once without waiting, so it has to follow the visible frame. The address shows that the
  // window itself never left the gate.
  expect(page.url()).toBe(GATE);
  const terminal = frame.contentFrame();
  await expect(
    terminal.getByText("Mandatory Platform Terms").or(terminal.getByRole("textbox", { name: "Message" })),
  ).toBeVisible();

  await page.reload();
  await expect(terminal.getByRole("textbox", { name: "Message" })).toBeVisible();

  // The terminal can't measure what the device covers; the gate tells it.
  await page.evaluate(() => {
    // If the probe is missing, the optional chaining does nothing here and the wait for 44px below
    // fails instead.
    document.querySelector<HTMLElement>("[data-zq-viewport-probe]")?.style.setProperty("padding-top", "44px");
    // Changing a style fires no resize event on the window, so one is sent to make the gate
    // measure again.
    window.dispatchEvent(new Event("resize"));
  });
  await expect(terminal.locator("html")).toHaveAttribute("style", /--zq-safe-top: 44px/);

  // An expired session is renewed inside the frame, which keeps running.
  await expireSession(terminal);
  await terminal.getByPlaceholder("ACCESS CODE").fill("ZQ-DANIEL-CREEK");
  // The keyboard belongs to the page, but the key goes to the focused field, which fill has just
  // focused inside the frame.
  await page.keyboard.press("Enter");
  await expect(terminal.getByRole("dialog", { name: "Session expired" })).toBeHidden();

  await signOut(terminal);
  await expect(page.getByPlaceholder("ACCESS CODE")).toBeVisible();
  // Counts elements instead of asking for a hidden one: the frame has to be gone from the
  // document.
  await expect(frame).toHaveCount(0);
  await page.reload();
  await expect(page.getByRole("button", { name: "Enter", exact: true })).toBeVisible();
});

test("the installed gate comes back to the desk that its member has chosen last", async ({ page }) => {
  await runAsInstalledApp(page);
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  const terminal = page.getByTestId("gate-standalone-portal-frame").contentFrame();
  // Evaluated on an element of the frame, so this reads the storage that the terminal sees and not
  // one of the outer page.
  const stored = () => terminal.locator("html").evaluate(() => localStorage.getItem("zorv_me"));
  // The frame may just be leaving for the other desk.
  const seat = () => stored().catch(() => "");
  await choose(terminal, "Security & Active Devices");
  await terminal.getByRole("tab", { name: /Desks/ }).click();
  await terminal.getByRole("button", { name: "Open via SSO" }).click();
  await expect.poll(seat).toContain("CL-1002");
  await expect(terminal.getByRole("textbox", { name: "Message" })).toBeVisible();
  await page.reload();
  await expect(terminal.getByRole("textbox", { name: "Message" })).toBeVisible();
  // One read is enough here, since the visible composer shows that the frame has settled after the
  // reload.
  expect(await seat()).toContain("CL-1002");
});

test("a mail service asks for its consent in the whole window, and the member comes back to their terminal", async ({
  page,
}) => {
  await runAsInstalledApp(page);
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  const terminal = page.getByTestId("gate-standalone-portal-frame").contentFrame();
  await choose(terminal, "Messages & Email");
  await terminal.getByRole("tab", { name: "Email" }).click();
  await terminal.getByRole("button", { name: "Email settings" }).click();
  await terminal.getByRole("button", { name: "CONNECT GOOGLE" }).click();
  // Looked for on the page and not in the terminal: the consent has replaced the whole window,
  // frame included.
  await page.getByRole("link", { name: "Allow" }).click();
  await expect(page.getByText(/^Connected\. Your own address/)).toBeVisible();
  await page.goto(GATE);
  await expect(terminal.getByRole("banner")).toContainText("Layla Haddad");
});

test("a mailed link of somebody else's asks in the gate's window, too, and is gone with its refusal", async ({
  page,
}) => {
  await runAsInstalledApp(page);
  await enterWithCode(page, "ZQ-YUSUF-FAMILY");
  const terminal = page.getByTestId("gate-standalone-portal-frame").contentFrame();
  await expect(terminal.getByRole("banner")).toContainText("Yusuf Haddad");
  await page.goto(await mailSignIn("mei@tanaka.example"));
  // The link was opened by the window, yet the question is expected inside the frame.
  const stay = terminal.getByRole("button", { name: "Stay as Yusuf Haddad" });
  await expect(stay).toBeVisible();

  // Whoever closes the app on the question finds it there again.
  await page.goto(GATE);
  await stay.click();
  await expect(terminal.getByRole("banner")).toContainText("Yusuf Haddad");
  await page.reload();
  await expect(terminal.getByRole("banner")).toContainText("Yusuf Haddad");
});

test("a member's lists are read once, and who signs in after them in the app never sees them", async ({ page }) => {
  await runAsInstalledApp(page);
  const asked: string[] = [];
  // Listening starts before the first visit so that no early request is missed. Only the path is
  // kept, so a different query string still counts as the same list.
  page.on("request", (request) => void asked.push(new URL(request.url()).pathname));
  const enter = async (code: string) => {
    await page.getByPlaceholder("ACCESS CODE").fill(code);
    await page.keyboard.press("Enter");
  };
  await page.goto(TERMINAL);
  await enter("ZQ-LAYLA-FAMILY");
  await expectTerminal(page, "Layla Haddad");
  const holdings = page.getByRole("heading", { name: /^OFF-PLAN HOLDINGS/ });
  await page.getByRole("button", { name: "HOME", exact: true }).click();
  await expect(holdings).toBeVisible();
  for (const list of ["rooms", "disposals", "mandates"]) {
    // The record only grows, so a list that has already been read twice can't come back to one and
    // the poll times out.
    await expect.poll(() => asked.filter((path) => path.startsWith(`/api/client/${list}/`))).toHaveLength(1);
  }

  // This mark lives exactly as long as the document. Its absence at the end shows that the next
  // member got a fresh one, with nothing of the former member left in memory.
  await page.evaluate(() => Object.assign(window, { heldForLayla: true }));
  await expireSession(page);
  await page.getByRole("button", { name: "SIGN OUT / SWITCH CODE" }).click();
  // The new member's own homes take their time.
  await page.route("**/offplan/portfolio", () => {});
  // The portfolio request now stays unanswered, so any holdings on screen could only be the former
  // member's.
  await enter("ZQ-DANIEL-CREEK");
  await expectTerminal(page, "Daniel Okafor");
  // Waiting for this heading first keeps the check for hidden holdings from passing on a page that
  // has yet to render.
  await expect(page.getByRole("heading", { name: "ASK THE HOUSE" })).toBeVisible();
  await expect(holdings).toBeHidden();
  expect(await page.evaluate(() => "heldForLayla" in window)).toBe(false);
});

test("another member's session asks as the app opens again, and none that has been signed out comes back", async ({
  context,
  page,
}) => {
  await runAsInstalledApp(page);
  await enterWithCode(page, "ZQ-LAYLA-FAMILY");
  const terminal = page.getByTestId("gate-standalone-portal-frame").contentFrame();
  const member = terminal.getByRole("banner");
  await expect(member).toContainText("Layla Haddad");
  // She closes it without EXIT.
  await page.goto("about:blank");
  // Shares cookies and storage with the app's page but lacks its init script, so it behaves as an
  // ordinary browser tab.
  const browser = await context.newPage();
  await enterWithCode(browser, "ZQ-YUSUF-FAMILY");
  await expectTerminal(browser, "Yusuf Haddad");
  await page.goto(GATE);
  await terminal.getByRole("button", { name: "Stay as Yusuf Haddad" }).click();
  await expect(member).toContainText("Yusuf Haddad");

  // The browser's session is one of its own, and the app's goes with it.
  await page.goto("about:blank");
  await enterWithCode(browser, "ZQ-YUSUF-FAMILY");
  await expectTerminal(browser, "Yusuf Haddad");
  await signOut(browser);
  await expect(browser.getByRole("button", { name: "Enter", exact: true })).toBeVisible();
  await page.goto(GATE);
  await expect(terminal.getByPlaceholder("ACCESS CODE")).toBeVisible();
  // Checked after the code field has appeared, when the frame has rendered: a deliberate sign-out
  // must not be told as an expiry.
  await expect(terminal.getByText("SESSION EXPIRED")).toHaveCount(0);

  await enterWithCode(browser, "ZQ-LAYLA-FAMILY");
  await expectTerminal(browser, "Layla Haddad");
  await page.reload();
  await expect(member).toContainText("Layla Haddad");
});

test("a passkey that is made in the installed gate signs in there, and in a terminal on a page of its own", async ({
  context,
  page,
}) => {
  await runAsInstalledApp(page);
  await addPasskeyDevice(context, page);
  await enterWithCode(page, "ZQ-YUSUF-FAMILY");
  const terminal = page.getByTestId("gate-standalone-portal-frame").contentFrame();
  await choose(terminal, "Security & Active Devices");
  await terminal.getByRole("tab", { name: /Passkeys/ }).click();
  await terminal.getByRole("button", { name: "+ Enroll Passkey" }).click();
  await expect(terminal.getByText("Passkey enrolled for instant cryptographic sign-in.")).toBeVisible();
  await terminal.getByRole("button", { name: "Close", exact: true }).click();

  await expireSession(terminal);
  await terminal.getByRole("button", { name: /Sign In with/ }).click();
  await expect(terminal.getByRole("dialog", { name: "Session expired" })).toBeHidden();

  // The same passkey is now used with the terminal as the top document, after it was made and
  // tried inside the frame.
  await page.goto(TERMINAL);
  await expireSession(page);
  await page.getByRole("button", { name: /Sign In with/ }).click();
  await expectTerminal(page, "Yusuf Haddad");
});
