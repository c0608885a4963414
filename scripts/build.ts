import { join, resolve } from "node:path";
import { loadEnv } from "vite";
import { buildPages, SITES } from "../web/pageBuild";
import { wrongSettings } from "../web/wrongSettings";
import { localFolder } from "./localFolder";

// The file is for deployments: a House on this machine, or a test, must not lead members to the real gate.
const settings = loadEnv("production", resolve(import.meta.dirname, ".."), "ZQ_");
const wrong = wrongSettings(settings);
if (wrong.length > 0) {
  console.error(wrong.join("\n"));
  process.exit(1);
}
Object.assign(process.env, settings);
// Apart from the pages of a House on this machine, which know none of these settings.
const folder = join(localFolder, "sites");
await buildPages(SITES, folder);
console.log(`Both pages are built in ${folder}: client/ for the terminal's site, gate/ for the gate's.`);
