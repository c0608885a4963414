import { resolve } from "node:path";
import { loadEnv } from "vite";
import { buildPages, SITES } from "../web/pageBuild";
import { localFolder } from "./localFolder";

// The file is for deployments: a House on this machine, or a test, must not lead members to the real gate.
Object.assign(process.env, loadEnv("production", resolve(import.meta.dirname, ".."), "ZQ_"));
await buildPages(SITES);
console.log(`Both pages are built in ${localFolder}/pages: client/ for the terminal's site, gate/ for the gate's.`);
