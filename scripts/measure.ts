import { type ChildProcess, spawn } from "node:child_process";
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import { chromium, type Page } from "@playwright/test";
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
