import { spawn } from "node:child_process";
import { type Browser, type BrowserContextOptions, chromium, type Page } from "@playwright/test";
import { browserLaunch } from "../browserLaunch";

export const GATE = "http://localhost:5195/";
export const TERMINAL = "http://localhost:5190/";
const DESK = "http://localhost:5180";

/** Opens a House of its own, with the pages newly built, until `work` is done. */
export async function withHouse(work: () => Promise<void>): Promise<void> {
  const house = spawn(process.execPath, ["--import", "tsx", "scripts/start.ts", "--memory"], { stdio: "ignore" });
  const isOpen = () =>
    fetch(GATE).then(
      ({ ok }) => ok,
      () => false,
    );
  try {
    while (!(await isOpen())) {
      if (house.exitCode !== null) throw new Error("The House could not open; is another one running?");
      await new Promise((resolve) => setTimeout(resolve, 250));
    }
    await work();
  } finally {
    house.kill();
  }
}

/** Plays the House: a plain request to the Desk's page. */
export const desk = (path: string, body: object) =>
  fetch(DESK + path, { method: "POST", headers: { "Content-Type": "application/json" }, body: JSON.stringify(body) });

export const launchBrowser = () => chromium.launch(browserLaunch);

type SignedIn = Exclude<BrowserContextOptions["storageState"], string | undefined>;

const sessions = new Map<string, Promise<SignedIn>>();

async function signIn(browser: Browser, accessCode: string): Promise<SignedIn> {
  const page = await browser.newPage();
  await page.goto(GATE);
  await page.getByRole("button", { name: "Enter", exact: true }).click();
  await page.getByPlaceholder("ACCESS CODE").fill(accessCode);
  await page.keyboard.press("Enter");
  await page.waitForURL(TERMINAL);
  await page.getByRole("textbox", { name: "Message" }).waitFor();
  const session = await page.context().storageState();
  await page.close();
  return session;
}

/** What a browser keeps of a member's sign-in. */
export function sessionOf(browser: Browser, accessCode: string): Promise<SignedIn> {
  const session = sessions.get(accessCode) ?? signIn(browser, accessCode);
  sessions.set(accessCode, session);
  return session;
}

export interface Visit {
  address: string;
  /** Who has signed in before; nobody when it is left out. */
  accessCode?: string;
  /** How long every request takes at least, in milliseconds. */
  latency?: number;
  /** How many times slower the browser's processor is. */
  slowdown?: number;
  /** JSON that comes in place of the House's answers, by path. */
  answers?: Record<string, unknown>;
}

/** Opens an address in a window that has nothing of it cached. Close its context in the end. */
export async function visit(
  browser: Browser,
  { address, accessCode, latency, slowdown = 1, answers }: Visit,
): Promise<Page> {
  const storageState = accessCode ? await sessionOf(browser, accessCode) : undefined;
  const context = await browser.newContext({
    storageState,
    viewport: { width: 1440, height: 900 },
    // A worker would fetch past the answers that are exchanged.
    serviceWorkers: answers ? "block" : "allow",
  });
  for (const [path, json] of Object.entries(answers ?? {})) {
    await context.route(`**${path}`, (route) => route.fulfill({ json }));
  }
  const page = await context.newPage();
  // A crowded page on a slowed processor takes its time to be ready.
  page.setDefaultTimeout(120_000);
  const devtools = await context.newCDPSession(page);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: slowdown });
  if (latency) {
    const line = { offline: false, latency, downloadThroughput: -1, uploadThroughput: -1 };
    await devtools.send("Network.emulateNetworkConditions", line);
  }
  await page.goto(address);
  return page;
}
