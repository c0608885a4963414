import { buildPages, SITES } from "../web/pageBuild";
import { localFolder } from "./localFolder";

await buildPages(SITES);
console.log(`Both pages are built in ${localFolder}/pages: client/ for the terminal's site, gate/ for the gate's.`);
