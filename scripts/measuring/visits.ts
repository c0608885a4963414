import { connect, createServer } from "node:net";
import { join } from "node:path";
import { type Browser, type BrowserContextOptions, chromium, type Page } from "@playwright/test";
import { buildPages, SITES } from "../../web/pageBuild";
import { localFolder } from "../localFolder";
import { launchBeside, type OwnHouse, openOwnHouse } from "../ownHouse";
import { untilAtRest } from "./pageTimings";

export const GATE = "http://localhost:5195/";
export const TERMINAL = "http://localhost:5190/";

/** How long every request of a browser far away takes at least. */
const LATENCY_MS = 100;

let house: OwnHouse;
let browsers: Record<"near" | "far", Browser>;

/** Passes on what comes to another port, towards the House late. A browser's own emulation leaves out service workers. */
const longLineTo = (port: number) =>
  new Promise<number>((resolve) => {
    const line = createServer((near) => {
      const far = connect(port, "127.0.0.1");
      near.on("data", (sent) => setTimeout(() => far.write(sent), LATENCY_MS)).on("close", () => far.destroy());
      far.on("close", () => near.destroy()).pipe(near);
      for (const end of [near, far]) end.on("error", () => {});
    });
    line.listen(0, "127.0.0.1", () => {
      const address = line.unref().address();
      if (address && typeof address === "object") resolve(address.port);
    });
  });

/** Opens a House of its own, with the pages newly built, until `work` is done. */
export async function withHouse(work: () => Promise<void>): Promise<void> {
  const folder = join(localFolder, "measuredPages");
  await buildPages(SITES, folder);
  house = await openOwnHouse(folder);
  const lines = [...house.listensOn].map(async ([usual, port]) => [usual, await longLineTo(port)] as const);
  browsers = {
    near: await chromium.launch(launchBeside(house.listensOn)),
    far: await chromium.launch(launchBeside(new Map(await Promise.all(lines)))),
  };
  try {
    await work();
  } finally {
    await Promise.all(Object.values(browsers).map((browser) => browser.close()));
    await house.close();
  }
}

/** Plays the House: a plain request to the Desk's page. */
export const desk = (path: string, body: object) => house.askDesk(path, body);

/** Sends requests as a member who has signed in elsewhere. */
export async function askAs(accessCode: string) {
  const ask = async (method: "GET" | "POST", path: string, payload?: object, token = "") => {
    const headers = { authorization: `Bearer ${token}` };
    return (await house.app.inject({ method, url: `/api${path}`, headers, payload })).json();
  };
  const { token } = await ask("POST", "/auth/login", { code: accessCode });
  return (method: "GET" | "POST", path: string, payload?: object) => ask(method, path, payload, token);
}

type SignedIn = Exclude<BrowserContextOptions["storageState"], string | undefined>;

const sessions = new Map<string, Promise<SignedIn>>();

async function signIn(accessCode: string): Promise<SignedIn> {
  const page = await browsers.near.newPage();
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
function sessionOf(accessCode: string): Promise<SignedIn> {
  const session = sessions.get(accessCode) ?? signIn(accessCode);
  sessions.set(accessCode, session);
  return session;
}

export interface Visit {
  address: string;
  /** Who has signed in before; nobody when it is left out. */
  accessCode?: string;
  /** The House is far away: every request takes a while. */
  isFar?: boolean;
  /** The browser has the page's files from a visit before. */
  isSecond?: boolean;
  /** How many times slower the browser's processor is. */
  slowdown?: number;
  /** JSON that comes in place of the House's answers, by path. */
  answers?: Record<string, unknown>;
}

/** Opens an address in a window that has nothing of it cached, unless it is a second visit. Close its context in the end. */
export async function visit({ address, accessCode, isFar, isSecond, slowdown = 1, answers }: Visit): Promise<Page> {
  const storageState = accessCode ? await sessionOf(accessCode) : undefined;
  const context = await browsers[isFar ? "far" : "near"].newContext({
    storageState,
    viewport: { width: 1440, height: 900 },
    // A worker would fetch past the answers that are exchanged.
    serviceWorkers: answers ? "block" : "allow",
  });
  for (const [path, json] of Object.entries(answers ?? {})) {
    await context.route(`**${path}`, (route) => route.fulfill({ json }));
  }
  if (isSecond) {
    const first = await context.newPage();
    await first.goto(address);
    await untilAtRest(first);
    await first.close();
  }
  const page = await context.newPage();
  // A crowded page on a slowed processor takes its time to be ready.
  page.setDefaultTimeout(120_000);
  const devtools = await context.newCDPSession(page);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: slowdown });
  await page.goto(address);
  return page;
}
