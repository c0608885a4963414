import { readdirSync, readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, resolve } from "node:path";
import sirv from "sirv";
import type { Plugin } from "vite";

/** What a call fetches for the background behind a member, by the site's folder that has it. These files keep their names. */
const folders = {
  backgrounds: resolve(import.meta.dirname, "rooms"),
  segmentation: dirname(createRequire(import.meta.url).resolve("@mediapipe/selfie_segmentation")),
};
const SERVED = /\.(?:webp|js|wasm|tflite|binarypb)$/;

export function callFiles(): Plugin {
  return {
    name: "zorv-call-files",
    generateBundle() {
      for (const [name, folder] of Object.entries(folders)) {
        for (const file of readdirSync(folder).filter((file) => SERVED.test(file))) {
          const originalFileName = resolve(folder, file);
          const source = readFileSync(originalFileName);
          this.emitFile({ type: "asset", fileName: `${name}/${file}`, originalFileName, source });
        }
      }
    },
    configureServer({ middlewares }) {
      for (const [name, folder] of Object.entries(folders)) {
        const serve = sirv(folder, { dev: true });
        // Nobody after it is asked: a missing file is to be missed, not to be the page.
        middlewares.use(`/${name}`, (request, response) => serve(request, response));
      }
    },
  };
}
