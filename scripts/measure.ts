import { bookReadings } from "./measuring/bookReadings";
import { crowdReadings } from "./measuring/crowdReadings";
import { liveReadings } from "./measuring/liveReadings";
import { mandateReadings } from "./measuring/mandateReadings";
import { officeReadings } from "./measuring/officeReadings";
import { isMachineBusy } from "./measuring/otherWork";
import { panelReadings } from "./measuring/panelReadings";
import { longTalk, type Reading } from "./measuring/reading";
import { startReadings } from "./measuring/startReadings";
import { talkReadings, writeLongTalk } from "./measuring/talkReadings";
import { type Visit, visit, withHouse } from "./measuring/visits";

/*
 * Prints how fast the production build answers on this machine, also with the browser's processor slowed fourfold, and
 * what it weighs. Every reading begins in a browser that has nothing cached, but for second visits. They are no tests:
 * other work on the machine shows in them, and is told. `npm run measure -- scroll` takes only those with this word.
 */

const word = (process.argv[2] ?? "").toLowerCase();
const readings = [
  ...startReadings,
  ...talkReadings,
  ...panelReadings,
  ...mandateReadings,
  ...bookReadings,
  ...officeReadings,
  ...crowdReadings,
  ...liveReadings,
].filter(({ what }) => what.toLowerCase().includes(word));

const line = (what: string, ...columns: string[]) =>
  console.log(what.padEnd(54) + columns.map((text) => text.padStart(16)).join(""));

let wasBusy = false;
let isDoubtful = false;

/** The value, with a question mark when other programs were at work before or after it was taken. */
async function read(from: Visit, take: Reading["take"]): Promise<string> {
  const page = await visit(from);
  const value = Math.round(await take(page));
  await page.context().close();
  const before = wasBusy;
  wasBusy = await isMachineBusy();
  if (!before && !wasBusy) return String(value);
  isDoubtful = true;
  return `${value} ?`;
}

await withHouse(async () => {
  if (readings.some(({ from }) => from?.accessCode === longTalk.accessCode)) await writeLongTalk();
  wasBusy = await isMachineBusy();
  line("", "", "slowed fourfold", "should be");
  for (const { what, budget, from, take } of readings) {
    const isSlower = from && /ms|frames/.test(budget);
    try {
      const value = await read(from ?? { address: "about:blank" }, take);
      line(what, value, isSlower ? await read({ ...from, slowdown: 4 }, take) : "", budget);
    } catch (failure) {
      // The others can be taken all the same.
      process.exitCode = 1;
      line(what, "failed", "", budget);
      console.error(failure);
    }
  }
});
if (isDoubtful) console.log("\n? Other programs were at work. Measure this again on a quiet machine.");
