import { execFileSync } from "node:child_process";
import { existsSync, readdirSync } from "node:fs";
import { homedir } from "node:os";
import { delimiter, join } from "node:path";

const names = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable", "chrome", "msedge"];
const fixedPlaces = [
  "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome",
  "/Applications/Chromium.app/Contents/MacOS/Chromium",
  "/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge",
  "C:/Program Files/Google/Chrome/Application/chrome.exe",
  "C:/Program Files (x86)/Microsoft/Edge/Application/msedge.exe",
];

/** Where Playwright keeps a browser it has downloaded itself. */
function downloadedChromium() {
  const home = homedir();
  const stores = [
    process.env.PLAYWRIGHT_BROWSERS_PATH,
    join(home, ".cache/ms-playwright"),
    join(home, "Library/Caches/ms-playwright"),
    join(home, "AppData/Local/ms-playwright"),
  ];
  const programs = [
    "chrome-linux/chrome",
    "chrome-linux64/chrome",
    "chrome-mac/Chromium.app/Contents/MacOS/Chromium",
    "chrome-mac-arm64/Google Chrome for Testing.app/Contents/MacOS/Google Chrome for Testing",
    "chrome-win64/chrome.exe",
    "chrome-win/chrome.exe",
  ];
  for (const store of stores) {
    if (!store || !existsSync(store)) continue;
    for (const folder of readdirSync(store).filter((name) => name.startsWith("chromium-"))) {
      const found = programs.map((program) => join(store, folder, program)).find(existsSync);
      if (found) return found;
    }
  }
  return "";
}

/** The Chromium that the tests drive: the CHROMIUM setting, else one on the PATH, else one in its usual place. */
export function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  for (const folder of (process.env.PATH ?? "").split(delimiter)) {
    for (const name of names) {
      const program = join(folder, process.platform === "win32" ? `${name}.exe` : name);
      if (folder && existsSync(program)) return program;
    }
  }
  return fixedPlaces.find(existsSync) ?? downloadedChromium();
}

/** Installs a Chromium: Debian's own package where we may, else Playwright's. */
export function installChromium() {
  const run = (program, args) => execFileSync(program, args, { stdio: ["ignore", "ignore", "inherit"] });
  if (existsSync("/usr/bin/apt-get") && process.getuid?.() === 0) {
    try {
      run("apt-get", ["update", "-qq"]);
      run("apt-get", ["install", "-y", "-qq", "--no-install-recommends", "chromium"]);
      return findChromium();
    } catch {
      // Ubuntu's package needs a snap daemon; Playwright's own build is the next best.
    }
  }
  run(process.execPath, ["node_modules/@playwright/test/cli.js", "install", "--with-deps", "chromium"]);
  return findChromium();
}
