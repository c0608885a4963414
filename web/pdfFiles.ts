import { readdirSync, readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, resolve } from "node:path";
import type { Plugin } from "vite";

const reader = dirname(createRequire(import.meta.url).resolve("pdfjs-dist/package.json"));
const { version } = JSON.parse(readFileSync(resolve(reader, "package.json"), "utf8"));

/**
 * Character maps, fonts and decoders that the PDF reader fetches when a document needs them, for each site that has it.
 * They keep their names, so their folder changes with the version, as the site's other files do with their content.
 */
export function pdfFiles(): Plugin {
  return {
    name: "zorv-pdf-files",
    generateBundle() {
      if (![...this.getModuleIds()].some((id) => id.startsWith(reader))) return;
      for (const folder of ["cmaps", "standard_fonts", "wasm", "iccs"]) {
        for (const file of readdirSync(resolve(reader, folder))) {
          const source = readFileSync(resolve(reader, folder, file));
          this.emitFile({ type: "asset", fileName: `assets/pdf-${version}/${folder}/${file}`, source });
        }
      }
    },
  };
}
