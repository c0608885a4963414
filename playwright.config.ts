import { defineConfig, devices } from "@playwright/test";
import { localFolder } from "./scripts/localFolder";
import "./scripts/testLanguage";

const inCI = Boolean(process.env.CI);

/** Member journeys: the built pages in a real browser, each worker with a House of its own. */
export default defineConfig({
  testDir: "journeys",
  testMatch: "*.journey.ts",
  globalSetup: "./journeys/buildPages.ts",
  outputDir: `${localFolder}/journeys`,
  reporter: [["list"]],
  fullyParallel: true,
  forbidOnly: inCI,
  // There the machine is shared. What fails twice is a fault; what fails once is told as flaky.
  retries: inCI ? 1 : 0,
  // A busy machine may take its time; a page that is as expected never waits.
  timeout: 240_000,
  expect: { timeout: 60_000 },
  use: {
    ...devices["Desktop Chrome"],
    viewport: { width: 1440, height: 900 },
    actionTimeout: 60_000,
    // Pictures of every moment would cost a quarter of the time; the page itself is in the trace.
    trace: { mode: "retain-on-failure", screenshots: false },
  },
});
