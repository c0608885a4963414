import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import { html, Markup } from "../markup";

const root = resolve(import.meta.dirname, "../..");
const read = (path: string) => readFileSync(resolve(root, path), "utf8");

const font = (family: string, name: string, weight: number) => {
  const file = readFileSync(
    resolve(root, `node_modules/@fontsource/${name}/files/${name}-latin-${weight}-normal.woff2`),
  );
  const source = `url(data:font/woff2;base64,${file.toString("base64")}) format("woff2")`;
  return `@font-face { font-family: "${family}"; font-weight: ${weight}; src: ${source}; }`;
};

/** These pages aren't built, so they carry the product's own style sheets and fonts within them. */
const look = [
  font("Cinzel", "cinzel", 500),
  font("Inter", "inter", 400),
  font("JetBrains Mono", "jetbrains-mono", 500),
  read("src/ui/styles/look.css").replace(/@import [^;]+;/, ""),
  ...["primitives/BrandWordmark", "primitives/PanelSection", "primitives/PortalButton", "fields/Field"].map((name) =>
    read(`src/ui/${name}.module.css`),
  ),
]
  .join("\n")
  .replace(
    'url("./chevron.svg")',
    `url("data:image/svg+xml,${encodeURIComponent(read("src/ui/fields/chevron.svg"))}")`,
  );

/** A whole page of the local House, in the look of the product. */
export const housePage = (page: { title: string; style: string; body: Markup; script: string }): string =>
  html`<!doctype html>
<html lang="en-GB">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="referrer" content="no-referrer">
<meta name="theme-color" content="#0b0a08">
<title>${page.title}</title>
<link rel="icon" href="data:,">
<style>${new Markup(look + page.style)}</style>
</head>
<body>
${page.body}
<script type="module">${new Markup(page.script)}</script>
</body>
</html>`.html;
