import { spawnSync } from "node:child_process";
import { join } from "node:path";

const tool = (path: string, ...args: string[]) => [join("node_modules", path), ...args];

const steps: [name: string, command: string[]][] = [
  ["types", tool("typescript/bin/tsc", "--noEmit")],
  ["lint", tool("@biomejs/biome/bin/biome", "check")],
  ["functions and views", tool("vitest/vitest.mjs", "run")],
  ["member journeys", tool("@playwright/test/cli.js", "test")],
];

for (const [name, command] of steps) {
  console.log(`\n— ${name}`);
  const done = spawnSync(process.execPath, command, { stdio: "inherit" });
  if (done.status !== 0) {
    console.error(`\nFailed: ${name}`);
    process.exit(done.status ?? 1);
  }
}
