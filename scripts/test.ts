import { spawn } from "node:child_process";
import { join } from "node:path";

const tool = (path: string, ...args: string[]) => [join("node_modules", path), ...args];

const steps: [name: string, command: string[]][] = [
  ["types", tool("typescript/bin/tsc", "--noEmit")],
  ["lint", tool("@biomejs/biome/bin/biome", "check")],
  ["functions and views", tool("vitest/vitest.mjs", "run")],
  ["member journeys", tool("@playwright/test/cli.js", "test")],
];

/** No test is silent for so long. The browser has stopped under one, now and then, and then they wait for it for ever. */
const STANDSTILL_MS = 600_000;

/** Its exit code, or the signal that ended it; null for what has stood still. */
function run(command: readonly string[]): Promise<number | string | null> {
  const colours = process.stdout.isTTY ? { FORCE_COLOR: "1" } : {};
  const child = spawn(process.execPath, command, {
    stdio: ["inherit", "pipe", "inherit"],
    env: { ...process.env, ...colours },
  });
  const standstill = setTimeout(() => child.kill("SIGKILL"), STANDSTILL_MS);
  child.stdout.on("data", (words) => {
    process.stdout.write(words);
    standstill.refresh();
  });
  return new Promise((resolve) => {
    child.on("close", (code, signal) => {
      clearTimeout(standstill);
      resolve(child.killed ? null : (code ?? signal));
    });
  });
}

for (const [name, command] of steps) {
  console.log(`\n— ${name}`);
  let end = await run(command);
  if (end === null) {
    console.error(`\nStood still: ${name}. Once more:`);
    end = await run(command);
  }
  if (end !== 0) {
    console.error(`\nFailed: ${name} (${end ?? "stood still"})`);
    process.exit(1);
  }
}
