import { resolve } from "node:path";
import type { Plugin } from "vite";

const guard = resolve(import.meta.dirname, "../src/shell/startup/chunkReloadGuard.ts");

/**
 * Lets a page outlast a line that breaks for a moment: each `import()` asks twice, wherever it stands, and the document
 * has a script of its own for the case that the first one doesn't come.
 */
export function outlastBrokenLine(bundleScript: (entry: string) => Promise<string>): Plugin {
  return {
    name: "zorv-broken-line",
    apply: "build",
    transform: {
      filter: { id: { include: /\.tsx?$/, exclude: /node_modules/ }, code: /\bimport\("/ },
      handler(code) {
        const asked = code.replace(/\bimport\((".+?")\)/g, "askTwice(() => import($1))");
        return { code: `import { askTwice } from ${JSON.stringify(guard)};\n${asked}`, map: null };
      },
    },
    async transformIndexHtml(html) {
      const script = await bundleScript("web/firstScript.ts");
      return html.replace('<script type="module"', (first) => `<script>${script}</script>\n    ${first}`);
    },
  };
}
