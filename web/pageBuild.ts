import { resolve } from "node:path";
import react from "@vitejs/plugin-react";
import { build, type InlineConfig, loadEnv, type Plugin } from "vite";
import { localFolder } from "../scripts/localFolder";
import { type DeploymentSettings, readDeploymentSettings } from "../src/shell/deploymentSettings";
import { outlastBrokenLine } from "./brokenLine";
import { callFiles } from "./callFiles";
import { fileLicenses, LICENSES } from "./fileLicenses";
import { pagePolicy } from "./pagePolicy";
import { pdfFiles } from "./pdfFiles";
import { namedStart, scriptFiles } from "./scriptFiles";
import { siteFiles } from "./siteFiles";

/** The pages that are deployed, each as a site of its own. */
export const SITES = ["client", "gate"] as const;
export type SiteName = (typeof SITES)[number];
/** The House's own people have a page on a developer's machine only. */
export const PAGES = [...SITES, "desk"] as const;
export type PageName = (typeof PAGES)[number];

const root = resolve(import.meta.dirname, "..");

/** Both sites serve their worker under one path, so an installed app keeps its registration. */
const workers: Record<SiteName, Record<string, string>> = {
  client: {
    "siteWorker.js": "web/client/workers/siteWorker.ts",
    "desktopPushWorker.js": "web/client/workers/desktopPushWorker.ts",
  },
  gate: { "siteWorker.js": "web/gate/workers/gateWorker.ts" },
};

/** A page and its workers take the deployment's settings from the environment alone; `npm run build` adds ".env" to it. */
const settingsSource = { envDir: false, envPrefix: "ZQ_" } as const;

/** A service worker is one classic script without imports, as is one that stands in a document: each is bundled on its own. */
export async function bundleScript(entry: string, mode: string): Promise<string> {
  const output = await build({
    ...settingsSource,
    configFile: false,
    mode,
    root,
    logLevel: "warn",
    publicDir: false,
    build: {
      write: false,
      target: "es2022",
      lib: { entry: resolve(root, entry), formats: ["iife"], name: "script", fileName: () => "script.js" },
    },
  });
  const bundle = Array.isArray(output) ? output[0] : output;
  if (!bundle || !("output" in bundle)) throw new Error(`${entry} gave no script`);
  return bundle.output[0].code;
}

const contentTypes: Record<string, string> = {
  js: "text/javascript",
  txt: "text/plain",
  webmanifest: "application/manifest+json",
};

/** Serves files that are made from settings or sources rather than copied: manifests, association files, workers. */
function madeFiles(page: SiteName, settings: DeploymentSettings, mode: string): Plugin {
  const files = new Map<string, () => Promise<string> | string>();
  for (const [name, text] of Object.entries(siteFiles(page, settings))) files.set(name, () => text);
  for (const [name, entry] of Object.entries(workers[page])) files.set(name, () => bundleScript(entry, mode));
  return {
    name: "zorv-made-files",
    async generateBundle() {
      for (const [fileName, make] of files) this.emitFile({ type: "asset", fileName, source: await make() });
    },
    configureServer(server) {
      server.middlewares.use(async (request, response, next) => {
        const name = (request.url ?? "").slice(1).replace(/\?.*/, "");
        const make = files.get(name);
        if (!make) return next();
        try {
          const text = await make();
          response.setHeader("Content-Type", contentTypes[name.split(".").at(-1) ?? ""] ?? "application/json");
          response.end(text);
        } catch (error) {
          next(error);
        }
      });
    },
  };
}

/** What only deployed pages have. */
function sitePlugins(page: SiteName, mode: string): Plugin[] {
  const settings = readDeploymentSettings(loadEnv(mode, settingsSource.envDir, settingsSource.envPrefix));
  return [madeFiles(page, settings, mode), pagePolicy(page, settings), fileLicenses()];
}

/** What a page loads at once, in its order, when no stale build is in the way; what comes together has one file. */
const starts: Record<PageName, string[][]> = {
  client: [
    ["web/client/startClientTerminal.tsx"],
    ["src/portal/TerminalApp.tsx"],
    // A moment later, when nothing else waits.
    [
      "src/meetings/launch/header/HeaderCall.tsx",
      "src/meetings/launch/HomeMeetingCard.tsx",
      "src/meetings/voice/TalkToQentButton.tsx",
      "src/messaging/cache/messageOutbox.ts",
      "src/messaging/notifications/NotificationDrawer.tsx",
    ],
  ],
  gate: [["web/gate/startGate.tsx"]],
  desk: [["web/desk/startDesk.tsx"]],
};

export function pageConfig(page: PageName, mode = "production"): InlineConfig {
  return {
    ...settingsSource,
    configFile: false,
    mode,
    root: resolve(root, "web", page),
    publicDir: resolve(root, "web/public"),
    cacheDir: resolve(localFolder, "vite", page),
    logLevel: "warn",
    // It says itself which of its imports are no business of the bundler.
    optimizeDeps: { exclude: ["pdfjs-dist"] },
    plugins: [
      react(),
      outlastBrokenLine((entry) => bundleScript(entry, mode)),
      pdfFiles(),
      page !== "gate" && callFiles(),
      page === "client" && namedStart(),
      page !== "desk" && sitePlugins(page, mode),
    ],
    build: {
      emptyOutDir: true,
      target: "es2022",
      assetsInlineLimit: 0,
      reportCompressedSize: false,
      license: { fileName: LICENSES },
      rolldownOptions: {
        output: {
          codeSplitting: { groups: scriptFiles(starts[page].map((files) => files.map((file) => resolve(root, file)))) },
        },
        checks: { pluginTimings: false },
      },
      // The chart library is a part of its own, fetched with the first chart.
      chunkSizeWarningLimit: 700,
    },
  };
}

/** Builds pages into a folder, each in one of its own. */
export async function buildPages(pages: readonly PageName[], folder: string): Promise<void> {
  await Promise.all(
    pages.map((page) => {
      const config = pageConfig(page);
      return build({ ...config, build: { ...config.build, outDir: resolve(folder, page) } });
    }),
  );
}
