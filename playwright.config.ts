import { defineConfig, devices } from "@playwright/test";
import { browserLaunch } from "./scripts/browserLaunch";
import { localFolder } from "./scripts/localFolder.ts";

const inCI = Boolean(process.env.CI);

/** Member journeys: the built pages in a real browser against a local House of their own, kept in memory. */
export default defineConfig({
  testDir: "journeys",
  testMatch: "*.journey.ts",
  outputDir: `${localFolder}/journeys`,
  reporter: [["list"]],
  fullyParallel: false,
  workers: 1,
  forbidOnly: inCI,
  // A busy machine may take its time; a page that is as expected never waits.
  timeout: 120_000,
  expect: { timeout: 20_000 },
  use: {
    ...devices["Desktop Chrome"],
    viewport: { width: 1440, height: 900 },
    baseURL: "http://localhost:5190",
    trace: "retain-on-failure",
    launchOptions: browserLaunch,
  },
  webServer: {
    command: "node --import tsx scripts/start.ts --memory",
    url: "http://localhost:5195/",
    reuseExistingServer: false,
    stdout: "ignore",
    timeout: 120_000,
  },
});
