import { buildPages } from "../web/pageBuild";
import { localFolder } from "./localFolder";

await buildPages();
console.log(`Both pages are built in ${localFolder}/pages: client/ for the terminal's site, gate/ for the gate's.`);
