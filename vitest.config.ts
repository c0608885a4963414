import react from "@vitejs/plugin-react";
import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import type { Reporter, Vite } from "vitest/node";
import { browserLaunch } from "./scripts/browserLaunch.ts";
import { localFolder } from "./scripts/localFolder.ts";
import { callFiles } from "./web/callFiles.ts";
import "./scripts/testLanguage.ts";

const folders = ["src", "web", "house", "scripts"];

/** Names a test when it fails. The usual report waits for the end of its file, which may be minutes later. */
const failures: Reporter = {
  onTestCaseResult(test) {
    if (test.result().state === "failed") console.log(`Failed: ${test.module.relativeModuleId} > ${test.fullName}`);
  },
};

/**
 * In a folder with a space or an umlaut in its path, Vitest looks for what a browser's test mocks from a file that isn't
 * there: the test's address, encoded, behind the root.
 */
const findMocks: Vite.Plugin = {
  name: "zorv-find-mocks",
  enforce: "pre",
  resolveId(name, importer = "", options) {
    const { root } = this.environment.config;
    const address = importer.startsWith(root) ? decodeURIComponent(importer.slice(root.length)) : "";
    const start = address.indexOf(root);
    return start < 0 ? undefined : this.resolve(name, address.slice(start), options);
  },
};

/** Plain functions run in Node; whatever needs a page ("*.page.test.ts", "*.test.tsx") runs in real Chromium. */
export default defineConfig({
  cacheDir: `${localFolder}/vitest`,
  envDir: false,
  envPrefix: "ZQ_",
  test: {
    // Tests fail for what they find, not for how busy the machine is. A shorter limit, of 5 seconds, is only for those
    // that find out whether something stands still: without the fault they take a fraction of it.
    testTimeout: 240_000,
    hookTimeout: 240_000,
    expect: { poll: { timeout: 60_000 } },
    // As for the journeys: on the shared machine a failure counts when it comes twice, and is told either way.
    retry: process.env.CI ? 1 : 0,
    reporters: ["default", failures],
    setupFiles: ["scripts/testDay.ts", "scripts/testPatience.ts"],
    projects: [
      {
        extends: true,
        test: {
          name: "functions",
          include: folders.map((folder) => `${folder}/**/*.test.ts`),
          exclude: ["**/*.page.test.ts"],
        },
      },
      {
        extends: true,
        plugins: [findMocks, react(), callFiles()],
        optimizeDeps: {
          include: [
            "react",
            "react-dom/client",
            "react/jsx-dev-runtime",
            "vitest-browser-react",
            "dompurify",
            "jsonrepair",
            ...["app", "auth", "firestore"].map((part) => `firebase/${part}`),
            "pdf-lib",
            ...["core", "charts", "components", "renderers"].map((part) => `echarts/${part}`),
          ],
          // It says itself which of its imports are no business of the bundler.
          exclude: ["pdfjs-dist"],
        },
        test: {
          name: "views",
          include: folders.flatMap((folder) => [`${folder}/**/*.page.test.ts`, `${folder}/**/*.test.tsx`]),
          setupFiles: ["scripts/emptyBrowser.ts", "src/ui/styles/look.css"],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            viewport: { width: 1280, height: 800 },
            instances: [{ browser: "chromium" }],
            provider: playwright({ launchOptions: browserLaunch, actionTimeout: 60_000 }),
          },
        },
      },
    ],
  },
});
