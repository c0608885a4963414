import type { Browser } from "@playwright/test";
import { crowdReadings } from "./measuring/crowdReadings";
import { panelReadings } from "./measuring/panelReadings";
import { longTalk, type Reading } from "./measuring/reading";
import { startReadings } from "./measuring/startReadings";
import { talkReadings, writeLongTalk } from "./measuring/talkReadings";
import { launchBrowser, type Visit, visit, withHouse } from "./measuring/visits";

/*
 * Prints how fast the production build answers on this machine, also with the browser's processor slowed fourfold, and
 * what it weighs. Every reading begins in a browser that has nothing cached. They are no tests: other work on the
 * machine shows in them. `npm run measure -- scroll` takes only those with this word.
 */

const word = (process.argv[2] ?? "").toLowerCase();
const readings = [...startReadings, ...talkReadings, ...panelReadings, ...crowdReadings].filter(({ what }) =>
  what.toLowerCase().includes(word),
);

const line = (what: string, ...columns: string[]) =>
  console.log(what.padEnd(54) + columns.map((text) => text.padStart(16)).join(""));

async function read(browser: Browser, from: Visit, take: Reading["take"]): Promise<string> {
  const page = await visit(browser, from);
  const value = await take(page);
  await page.context().close();
  return String(Math.round(value));
}

await withHouse(async () => {
  const browser = await launchBrowser();
  if (readings.some(({ from }) => from?.accessCode === longTalk.accessCode)) await writeLongTalk(browser);
  line("", "", "slowed fourfold", "should be");
  for (const { what, budget, from, take } of readings) {
    const value = await read(browser, from ?? { address: "about:blank" }, take);
    const isSlower = from && /ms|frames/.test(budget);
    line(what, value, isSlower ? await read(browser, { ...from, slowdown: 4 }, take) : "", budget);
  }
  await browser.close();
});
