import { join, resolve } from "node:path";
import { loadEnv } from "vite";
import { buildPages, SITES } from "../web/pageBuild";
import { localFolder } from "./localFolder";

// The file is for deployments: a House on this machine, or a test, must not lead members to the real gate.
Object.assign(process.env, loadEnv("production", resolve(import.meta.dirname, ".."), "ZQ_"));
// Apart from the pages of a House on this machine, which know none of these settings.
const folder = join(localFolder, "sites");
await buildPages(SITES, folder);
console.log(`Both pages are built in ${folder}: client/ for the terminal's site, gate/ for the gate's.`);
