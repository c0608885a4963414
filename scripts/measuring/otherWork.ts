import { cpus } from "node:os";
import { setTimeout as wait } from "node:timers/promises";

/** A busier machine delays what is measured. */
const BUSY_SHARE = 0.1;

function timeSpent(): { all: number; idle: number } {
  const spent = cpus().map(({ times }) => times);
  const sum = (times: number[]) => times.reduce((one, other) => one + other, 0);
  return { all: sum(spent.flatMap((times) => Object.values(times))), idle: sum(spent.map(({ idle }) => idle)) };
}

/** Whether other programs keep the processors busy. What a measurement leaves behind has two seconds to end. */
export async function isMachineBusy(): Promise<boolean> {
  for (let look = 0; look < 8; look += 1) {
    const before = timeSpent();
    await wait(250);
    const after = timeSpent();
    const all = after.all - before.all;
    // Some machines don't tell.
    if (all === 0 || 1 - (after.idle - before.idle) / all < BUSY_SHARE) return false;
  }
  return true;
}
