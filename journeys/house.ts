import {
  test as anyTest,
  type BrowserContext,
  expect,
  type FrameLocator,
  type Locator,
  type Page,
} from "@playwright/test";
import { launchBeside, type OwnHouse, openOwnHouse } from "../scripts/ownHouse";
import { clockShift, moveClock } from "../scripts/testClock";
import { pause } from "../src/shell/pause";
import { BUILT_PAGES } from "./buildPages";

export const GATE = "http://localhost:5195/";
export const TERMINAL = "http://localhost:5190/";

moveClock(clockShift);

/** Each worker is a process of its own, with its own House. */
let house: OwnHouse;

/** Plays the House: a plain request to the Desk's page. */
export const desk = <Answer = unknown>(path: string, body?: object) => house.askDesk<Answer>(path, body);

/** The token of a new session in another browser. */
export async function signInElsewhere(code: string): Promise<string> {
  const reply = await house.app.inject({ method: "POST", url: "/api/auth/login", payload: { code } });
  return reply.json().token;
}

/** The files that the pages' server has no more, as after a new build. */
let gone: RegExp | undefined;
export function takeAway(files: RegExp | undefined): void {
  gone = files;
}

/** What Chromium says of a page that needs more than its policy allows; a refused microphone processor is only replaced. */
const BROKEN_POLICY = /violates the following Content Security Policy directive|ScriptProcessorNode is deprecated/;

/** A member's hand takes that long. Whatever comes sooner in the same place is the second half of a double press. */
const BETWEEN_PRESSES_MS = 300;

/** A journey that finds the House as on its first day, and whose pages keep to their policy in every window. */
export const test = anyTest.extend<
  { newHouse: undefined; sameDay: undefined; keptPolicy: undefined },
  { ports: OwnHouse["listensOn"]; handsPace: undefined }
>({
  ports: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the fixtures from the pattern
    async ({}, use) => {
      house = await openOwnHouse(BUILT_PAGES, (path) => gone?.test(path) ?? false);
      await use(house.listensOn);
      await house.close();
    },
    { scope: "worker" },
  ],
  handsPace: [
    async ({ browser }, use) => {
      const page = await browser.newPage();
      const hand: Locator = Object.getPrototypeOf(page.locator("html"));
      await page.close();
      const { click } = hand;
      let free = 0;
      hand.click = async function (this: Locator, ...options) {
        await pause(free - performance.now());
        await click.apply(this, options);
        free = performance.now() + BETWEEN_PRESSES_MS;
      };
      await use(undefined);
      hand.click = click;
    },
    { scope: "worker", auto: true },
  ],
  launchOptions: [async ({ ports }, use) => use(launchBeside(ports)), { scope: "worker" }],
  newHouse: [
    async ({ ports: _ }, use) => {
      takeAway(undefined);
      await desk("/begin-again", {});
      await use(undefined);
    },
    { auto: true },
  ],
  sameDay: [
    async ({ browser }, use) => {
      const turnClock = (context: BrowserContext) => context.addInitScript(moveClock, clockShift);
      browser.on("context", turnClock);
      await use(undefined);
      browser.off("context", turnClock);
    },
    { auto: true },
  ],
  keptPolicy: [
    async ({ browser }, use) => {
      const breaches: string[] = [];
      const listen = (context: BrowserContext) =>
        context.on("console", (message) => {
          if (BROKEN_POLICY.test(message.text())) breaches.push(message.text());
        });
      browser.on("context", listen);
      await use(undefined);
      browser.off("context", listen);
      expect(breaches).toEqual([]);
    },
    { auto: true },
  ],
});

export { expect };

export interface Mail {
  subject: string;
  link: string;
  code: string;
}

/** The newest mail that the House would have sent to an address. */
export async function newestMail(to: string): Promise<Mail> {
  const { mails } = await desk<{ mails: Mail[] }>(`/outbox?to=${encodeURIComponent(to)}`);
  const [newest] = mails;
  if (!newest) throw new Error(`No mail to ${to}`);
  return newest;
}

/** Asks the House to mail a sign-in link, as anybody can for their own seat; answers the link. */
export async function mailSignIn(email: string): Promise<string> {
  await house.app.inject({ method: "POST", url: "/api/auth/email/start", payload: { email } });
  return (await newestMail(email)).link;
}

export async function enterWithCode(page: Page, code: string): Promise<void> {
  await page.goto(GATE);
  await page.getByRole("button", { name: "Enter", exact: true }).click();
  await page.getByPlaceholder("ACCESS CODE").fill(code);
  await page.keyboard.press("Enter");
}

/** The terminal is open for this member. */
export async function expectTerminal(page: Page, member: string): Promise<void> {
  await expect(page).toHaveURL(TERMINAL);
  await expect(page.getByRole("banner")).toContainText(member);
  await expect(page.getByRole("textbox", { name: "Message" })).toBeVisible();
}

const menuOf = (page: Page | FrameLocator) => page.getByRole("button", { name: "Workspace tools and export options" });

/** Chooses from the menu in the terminal's header; a line may end in how much waits there. */
export async function choose(page: Page | FrameLocator, entry: string): Promise<void> {
  await menuOf(page).click();
  await page.getByRole("menuitem", { name: new RegExp(`^${entry}\\s*\\d*$`) }).click();
}

/** Leaves by the header or, where it has no room for the way out, by its menu. */
export async function signOut(page: Page | FrameLocator): Promise<void> {
  const exit = page.getByRole("button", { name: "EXIT", exact: true });
  await menuOf(page).waitFor();
  if (await exit.isVisible()) await exit.click();
  else await choose(page, "Exit / Sign Out");
}

/** The terminal asks the House for something, as it may do at any time: only then it hears how the session stands. */
export async function askSomething(terminal: Page | FrameLocator): Promise<void> {
  await terminal.locator("html").evaluate(() => fetch(`${location.origin}/api/auth/seats`));
}

/** Every member's session ends, and the terminal hears of it. */
export async function expireSession(terminal: Page | FrameLocator): Promise<void> {
  await desk("/sessions/end-all", {});
  await askSomething(terminal);
}

/** A device that keeps passkeys and confirms its owner without asking. */
export async function addPasskeyDevice(context: BrowserContext, page: Page): Promise<void> {
  const devtools = await context.newCDPSession(page);
  await devtools.send("WebAuthn.enable");
  await devtools.send("WebAuthn.addVirtualAuthenticator", {
    options: {
      protocol: "ctap2",
      transport: "internal",
      hasResidentKey: true,
      hasUserVerification: true,
      isUserVerified: true,
      automaticPresenceSimulation: true,
    },
  });
}

/** Ticks both declarations, signs and accepts the platform terms. */
export async function acceptTerms(page: Page, member: string): Promise<void> {
  await expect(page.getByText("Mandatory Platform Terms")).toBeVisible();
  // The field comes with the text and its boxes.
  await page.getByLabel("Full Legal Name of Signatory").fill(member);
  for (const box of await page.getByRole("checkbox").all()) await box.click();
  await page.getByRole("button", { name: "Accept & Continue to Desk" }).click();
}
