import { type ChildProcess, spawn } from "node:child_process";
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import { type Browser, type BrowserContext, chromium, type Page } from "@playwright/test";
import { matchChatCapability } from "../src/workspace/capabilities/matching/capabilityMatcher";
import { isVideoCallRequest } from "../src/workspace/capabilities/matching/chatTextPatterns";
import { filtersIn } from "../src/workspace/capabilities/matching/panelIntent";
import { findChromium } from "./chromium.mjs";
import { localFolder } from "./localFolder";

/*
 * Prints what the production build weighs and how fast it answers, on this machine. It is a reading, not a test: other
 * work on the machine shows in it.
 */

const GATE = "http://localhost:5195/";
const TERMINAL = "http://localhost:5190/";
const DESK = "http://localhost:5180";

const desk = (path: string, body: object) =>
  fetch(DESK + path, { method: "POST", headers: { "Content-Type": "application/json" }, body: JSON.stringify(body) });

function line(what: string, value: string, budget = ""): void {
  console.log(`${what.padEnd(58)} ${value.padStart(10)}${budget && `   (budget ${budget})`}`);
}

/** The compressed size of every script that a page has loaded. */
async function scriptSize(page: Page, site: "client" | "gate"): Promise<string> {
  const scripts = await page.evaluate(() =>
    performance
      .getEntriesByType("resource")
      .map(({ name }) => new URL(name).pathname)
      .filter((path) => path.endsWith(".js")),
  );
  const folder = join(localFolder, "pages", site);
  const bytes = [...new Set(scripts)].reduce((sum, path) => sum + gzipSync(readFileSync(join(folder, path))).length, 0);
  return `${Math.round(bytes / 1024)} KB`;
}

/** The longest time from a key press to the next picture while the text is typed. */
async function slowestKey(page: Page, text: string): Promise<number> {
  await page.getByRole("textbox", { name: "Message" }).focus();
  await page.evaluate(() => {
    const seen = { slowest: 0 };
    Object.assign(window, { seen });
    addEventListener(
      "keydown",
      () => {
        const pressed = performance.now();
        requestAnimationFrame(() => {
          setTimeout(() => {
            seen.slowest = Math.max(seen.slowest, performance.now() - pressed);
          });
        });
      },
      true,
    );
  });
  await page.keyboard.type(text, { delay: 30 });
  return page.evaluate(() => (window as unknown as { seen: { slowest: number } }).seen.slowest);
}

/** The longest time without a new picture while something is done and its result appears. */
async function longestFreeze(page: Page, act: () => Promise<unknown>): Promise<string> {
  await page.evaluate(() => {
    const seen = { longest: 0 };
    Object.assign(window, { seen });
    new PerformanceObserver((frames) => {
      for (const { duration } of frames.getEntries()) seen.longest = Math.max(seen.longest, duration);
    }).observe({ type: "long-animation-frame" });
  });
  await act();
  await page.waitForTimeout(300);
  const longest = await page.evaluate(() => (window as unknown as { seen: { longest: number } }).seen.longest);
  // The browser doesn't tell of shorter ones.
  return longest ? `${Math.round(longest)} ms` : "< 50 ms";
}

/** How long the House's workflows take to see whether a long pasted text is meant for them. */
function matchingTime(): string {
  const pasted = "Please open the villa with two bedrooms in Dubai Marina under 3m and show "
    .repeat(1400)
    .slice(0, 100_000);
  const started = performance.now();
  isVideoCallRequest(pasted);
  filtersIn(pasted);
  matchChatCapability(pasted, "client");
  return `${Math.round(performance.now() - started)} ms`;
}

/** The panel beside the long conversation, with more records than any member has. */
async function measurePanel(browser: Browser, signedIn: BrowserContext): Promise<void> {
  const viewport = { width: 1440, height: 900 };
  const storageState = await signedIn.storageState();
  // A worker would fetch past the answers that are exchanged here.
  const page = await browser.newPage({ viewport, storageState, serviceWorkers: "block" });
  const records = (count: number, make: (at: number) => object) => ({
    json: Array.from({ length: count }, (_, at) => make(at + 1)),
  });
  const mandate = (at: number) => ({
    id: `CM-${at}`,
    brief: `A villa with ${at} palms`,
    cls: "property",
    budget_max: at,
  });
  const note = (at: number) => ({
    id: `N${at}`,
    title: `Note ${at}`,
    body: "The lift is booked. ".repeat(20),
    tags: "lift",
  });
  await page.route("**/api/client/mandates/*", (route) => route.fulfill(records(5000, mandate)));
  await page.route(/\/api\/notes(\?|$)/, (route) => route.fulfill(records(1000, note)));
  await page.goto(TERMINAL);
  await page.getByText("Answer 1000.").waitFor();

  const write = async (text: string) => {
    await page.getByRole("textbox", { name: "Message" }).fill(text);
    await page.keyboard.press("Enter");
  };
  const panel = page.getByRole("complementary", { name: "Panel" });
  // Looking for it again would make the browser lay out all that the panel keeps hidden.
  const button = await page.getByRole("button", { name: "Panel", exact: true }).elementHandle();
  const toggle = async () => button?.evaluate((element) => (element as HTMLElement).click());
  const table = async () => {
    await write("show my mandates");
    await panel.getByText("5000 rows").waitFor();
  };
  const notes = async () => {
    await write("open my notes");
    await panel.getByText("Note 1000", { exact: true }).waitFor({ state: "attached" });
  };
  // What is measured is the panel, not the loading of its script.
  await toggle();
  await panel.getByText("OPEN A VAULT DOCUMENT").waitFor();
  line("Longest freeze while a table of 5,000 rows opens", await longestFreeze(page, table), "100 ms");
  line("Longest freeze while a list of 1,000 notes opens", await longestFreeze(page, notes), "100 ms");
  await toggle();
  line("Longest freeze while the panel opens again", await longestFreeze(page, toggle), "100 ms");
  const slowest = await slowestKey(page, "I am typing beside all of my notes ");
  line("Slowest key beside it, in that conversation", `${Math.round(slowest)} ms`, "100 ms");
  await page.close();
}

/** Runs in the page: a thousand exchanges in the member's current conversation. */
async function writeLongConversation(): Promise<void> {
  const headers = { "Content-Type": "application/json", Authorization: `Bearer ${localStorage.getItem("hpdc_larxr")}` };
  const surface = "client-concierge";
  const current = await fetch(`/api/workspace/chat-threads/current?surface=${surface}`, { headers });
  const { conv_id } = await current.json();
  const answer = "The villa looks out on the park and is vacant on transfer. ".repeat(5);
  for (let at = 1; at <= 1000; at += 1) {
    const exchange = { surface, conv_id, user_text: `Question ${at}`, assistant_text: `Answer ${at}. ${answer}` };
    await fetch("/api/workspace/chat-log", { method: "POST", headers, body: JSON.stringify(exchange) });
  }
}

async function waitForHouse(house: ChildProcess): Promise<void> {
  for (let tries = 0; tries < 240; tries += 1) {
    if (house.exitCode !== null) throw new Error("The House could not open; is another one running?");
    if (
      await fetch(GATE).then(
        ({ ok }) => ok,
        () => false,
      )
    )
      return;
    await new Promise((resolve) => setTimeout(resolve, 250));
  }
  throw new Error("The House didn't open in time.");
}

async function measure(): Promise<void> {
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: ["--disable-background-networking"],
  });
  const page = await browser.newPage({ viewport: { width: 1440, height: 900 } });

  await page.goto(GATE);
  await page.getByRole("button", { name: "Enter", exact: true }).click();
  line("Script of the sign-in screen, compressed", await scriptSize(page, "gate"), "150 KB");
  await page.getByPlaceholder("ACCESS CODE").fill("ZQ-DANIEL-CREEK");
  await page.keyboard.press("Enter");
  await page.waitForURL(TERMINAL);
  await page.getByRole("textbox", { name: "Message" }).waitFor();

  await page.reload();
  await page.getByRole("textbox", { name: "Message" }).waitFor();
  const paint = await page.evaluate(() => performance.getEntriesByName("first-contentful-paint")[0]?.startTime ?? 0);
  line("First paint of the terminal", `${Math.round(paint)} ms`, "1 s");
  line("Script of the terminal with the concierge, compressed", await scriptSize(page, "client"), "350 KB");

  await desk("/concierge/next", {
    text: "A sentence of ordinary length about a quiet villa. ".repeat(400),
    pace_ms: 1,
    pieces: [40],
  });
  await page.getByRole("textbox", { name: "Message" }).fill("Tell me everything");
  await page.keyboard.press("Enter");
  await page
    .getByText(/quiet villa/)
    .first()
    .waitFor();
  const words = "I am typing while a long reply is streaming in ";
  line("Slowest key while 20,000 characters stream in", `${Math.round(await slowestKey(page, words))} ms`, "100 ms");

  await page.getByRole("button", { name: "Stop" }).click();
  await page.evaluate(writeLongConversation);
  const started = Date.now();
  await page.goto(TERMINAL);
  await page.getByText("Answer 1000.").waitFor();
  line("A conversation of 2,000 messages shows its newest", `${Date.now() - started} ms`);
  line("Slowest key in that conversation", `${Math.round(await slowestKey(page, words))} ms`, "100 ms");
  await measurePanel(browser, page.context());
  line("Matching a pasted text of 100,000 characters", matchingTime(), "100 ms");
  await browser.close();
}

const house = spawn(process.execPath, ["--import", "tsx", "scripts/start.ts", "--memory"], { stdio: "ignore" });
try {
  await waitForHouse(house);
  const built = readdirSync(join(localFolder, "pages/client/assets")).length;
  console.log(`Production build with ${built} files, served from this machine\n`);
  await measure();
} finally {
  house.kill();
}
