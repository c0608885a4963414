import { existsSync } from "node:fs";
import { resolve } from "node:path";
import react from "@vitejs/plugin-react";
import { build, type InlineConfig, type Plugin } from "vite";
import { localFolder } from "../scripts/localFolder";
import { siteFiles } from "./siteFiles";

export type PageName = "client" | "gate";

const root = resolve(import.meta.dirname, "..");

/** Both sites serve their worker under one path, so an installed app keeps its registration. */
const workers: Record<PageName, Record<string, string>> = {
  client: {
    "siteWorker.js": "web/client/workers/siteWorker.ts",
    "desktopPushWorker.js": "web/client/workers/desktopPushWorker.ts",
  },
  gate: { "siteWorker.js": "web/gate/workers/gateWorker.ts" },
};

/** A service worker is one classic script without imports, so each is bundled on its own. */
async function bundleWorker(entry: string): Promise<string> {
  const output = await build({
    configFile: false,
    root,
    logLevel: "warn",
    publicDir: false,
    build: {
      write: false,
      target: "es2022",
      lib: { entry: resolve(root, entry), formats: ["iife"], name: "worker", fileName: () => "worker.js" },
    },
  });
  const bundle = Array.isArray(output) ? output[0] : output;
  if (!bundle || !("output" in bundle)) throw new Error(`${entry} gave no script`);
  return bundle.output[0].code;
}

/** Serves files that are made from settings or sources rather than copied: manifests, association files, workers. */
function madeFiles(page: PageName, mode: string): Plugin {
  const files = new Map<string, () => Promise<string> | string>(Object.entries(siteFiles(page, mode)));
  for (const [name, entry] of Object.entries(workers[page]).filter(([, file]) => existsSync(resolve(root, file)))) files.set(name, () => bundleWorker(entry));
  const typeOf = (name: string) =>
    name.endsWith(".js") ? "text/javascript" : name.endsWith(".txt") ? "text/plain" : "application/json";
  return {
    name: "zorv-made-files",
    async generateBundle() {
      for (const [fileName, make] of files) this.emitFile({ type: "asset", fileName, source: await make() });
    },
    configureServer(server) {
      server.middlewares.use(async (request, response, next) => {
        const name = (request.url ?? "").split("?")[0]?.slice(1) ?? "";
        const make = files.get(name);
        if (!make) return next();
        try {
          const text = await make();
          response.setHeader("Content-Type", typeOf(name));
          response.end(text);
        } catch (error) {
          next(error);
        }
      });
    },
  };
}

export function pageConfig(page: PageName, mode = "production"): InlineConfig {
  return {
    configFile: false,
    mode,
    root: resolve(root, "web", page),
    envDir: root,
    envPrefix: "ZQ_",
    cacheDir: resolve(localFolder, "vite", page),
    logLevel: "warn",
    plugins: [react(), madeFiles(page, mode)],
    build: {
      outDir: resolve(localFolder, "pages", page),
      emptyOutDir: true,
      target: "es2022",
      assetsInlineLimit: 0,
      reportCompressedSize: false,
    },
  };
}

export async function buildPages(): Promise<void> {
  await Promise.all((["client", "gate"] as const).map((page) => build(pageConfig(page))));
}
