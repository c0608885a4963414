import { resolve } from "node:path";
import { createServer } from "vite";
import type { HouseApi, openApi } from "../house/api";

const folder = (name: string) => resolve(import.meta.dirname, "..", name);
/** Git and editors write several files at once. */
const QUIET_MS = 150;

/** The House as its code reads now: once a file that it is made of has changed, the newer one answers, on the same data. */
export async function openLiveApi(dataFile?: string): Promise<HouseApi> {
  const code = await createServer({
    configFile: false,
    root: folder("house"),
    appType: "custom",
    logLevel: "silent",
    optimizeDeps: { noDiscovery: true },
    server: { middlewareMode: true, hmr: false, ws: false },
  });
  const files = code.environments.ssr.moduleGraph;
  const open: typeof openApi = async (...given) => (await code.ssrLoadModule(folder("house/api.ts"))).openApi(...given);

  let api = await open(dataFile);
  let isBroken = false;
  const changed = new Set<string>();

  async function openAnew(): Promise<void> {
    // Whatever imports a file is read anew with it.
    for (const file of changed) files.onFileChange(file);
    if (isBroken) files.invalidateAll();
    changed.clear();
    try {
      const former = api;
      api = await open(dataFile);
      isBroken = false;
      await former.close();
      console.log("The House has taken in your change.");
    } catch (failure) {
      isBroken = true;
      console.error("The House goes on without your change:", failure instanceof Error ? failure.stack : failure);
    }
  }

  let opening = Promise.resolve();
  let waiting: NodeJS.Timeout | undefined;
  code.watcher.add(folder("src")).on("all", (_event, file) => {
    // What was missing or wrong may be in a file that couldn't be read before.
    if (!isBroken && !files.getModulesByFile(file)) return;
    changed.add(file);
    clearTimeout(waiting);
    waiting = setTimeout(() => {
      opening = opening.then(openAnew);
    }, QUIET_MS);
  });

  return {
    get house() {
      return api.house;
    },
    get app() {
      return api.app;
    },
    get desk() {
      return api.desk;
    },
    close: async () => {
      clearTimeout(waiting);
      await opening;
      await Promise.all([code.close(), api.close()]);
    },
  };
}
