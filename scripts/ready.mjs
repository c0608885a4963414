// Runs before every command with nothing but Node: brings the packages, and for tests a Chromium, up to date.
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import { findChromium, installChromium } from "./chromium.mjs";

// The paths below are relative, so this makes them hold wherever the command was started.
process.chdir(join(dirname(fileURLToPath(import.meta.url)), ".."));

const [major = 0, minor = 0] = process.versions.node.split(".").map(Number);
// Passes 20.19 and 22.12, but refuses 22.11 and the whole of 21 and 23.
if (!((major === 20 && minor >= 19) || (major === 22 && minor >= 12) || major >= 24)) {
  console.error(`This project runs on Node 20.19+, 22.12+ or 24+, not on ${process.versions.node}.`);
  process.exit(1);
}

const stamp = "node_modules/.installed-lock";
const lock = createHash("sha256").update(readFileSync("package-lock.json")).digest("hex");
// The stamp keeps the lock file's hash from the last install that succeeded; while both agree, npm
// is skipped.
if (!existsSync(stamp) || readFileSync(stamp, "utf8") !== lock) {
  console.log("Installing packages…");
  const npm = process.platform === "win32" ? "npm.cmd" : "npm";
  const done = spawnSync(npm, ["ci", "--no-audit", "--no-fund", "--loglevel=error"], {
    stdio: "inherit",
    shell: process.platform === "win32",
  });
  // Leaving before the stamp is written makes the next run install again. The status is null when
  // npm was killed or couldn't start, which counts as 1.
  if (done.status !== 0) process.exit(done.status ?? 1);
  writeFileSync(stamp, lock);
}

if (process.argv.includes("--chromium") && !findChromium()) {
  console.log("Installing Chromium for the tests…");
  if (!installChromium()) {
    console.error("No Chromium was found. Install one, or name it in the setting CHROMIUM.");
    process.exit(1);
  }
}
