import { existsSync, readFileSync } from "node:fs";
import { resolve } from "node:path";
import type { Plugin } from "vite";

/** Where a site has the licence notices of what it is made of. The bundler writes those of packages that scripts import. */
export const LICENSES = "licenses.md";

const PACKAGE_FOLDER = /^.*node_modules\/(?:@[^/]+\/)?[^/]+(?=\/)/;

/** Adds the packages that a site only has files of, such as fonts. */
export function fileLicenses(): Plugin {
  return {
    name: "zorv-file-licenses",
    generateBundle: {
      order: "post",
      handler(_, bundle) {
        const notices = bundle[LICENSES];
        if (notices?.type !== "asset") throw new Error(`Nothing has written ${LICENSES}`);
        const { root } = this.environment.config;
        const files = Object.values(bundle).flatMap((file) => (file.type === "asset" ? file.originalFileNames : []));
        const folders = new Set(files.flatMap((file) => PACKAGE_FOLDER.exec(file.replaceAll("\\", "/"))?.[0] ?? []));
        for (const folder of folders) {
          const { name, version, license } = JSON.parse(readFileSync(resolve(root, folder, "package.json"), "utf8"));
          const heading = `\n## ${name} - ${version} (${license})\n`;
          if (String(notices.source).includes(heading)) continue;
          const text = resolve(root, folder, "LICENSE");
          notices.source += heading + (existsSync(text) ? `\n${readFileSync(text, "utf8").trim()}\n` : "");
        }
      },
    },
  };
}
