import { createHash } from "node:crypto";
import type { Plugin } from "vite";
import { originOf } from "../src/shell/apiAddresses";
import type { DeploymentSettings } from "../src/shell/deploymentSettings";
import type { SiteName } from "./pageBuild";

interface Needs {
  /** The hashes of the scripts that stand in the page itself. */
  scripts?: string;
  /** An open page waits in a worker made from a text for its development server to be back. */
  isLive?: boolean;
}

/** What a site's page may load, run and ask, as a content security policy. */
export function policyOf(page: SiteName, settings: DeploymentSettings, { scripts = "", isLive }: Needs = {}): string {
  const backEnd = originOf(settings.apiBase);
  const backEndLines = backEnd.replace(/^http/, "ws");
  const { gate: _, ...portals } = settings.portalUrls;
  const live = isLive ? "blob:" : "";
  // A map service loads most of its code, styles and fonts from hosts of its own, and starts workers from texts.
  const forMaps = (sources: string) => (settings.mapsScript ? sources : "");

  const directives = {
    client: [
      // The microphone's processor is made from a text, and the back end's map is a script.
      `script-src 'self' ${scripts} 'wasm-unsafe-eval' blob: ${backEnd} ${forMaps("https: 'unsafe-eval'")}`,
      // Letters and documents inherit the policy in their frames. A hash here would forbid all other styles.
      `style-src 'self' 'unsafe-inline' ${forMaps("https:")}`,
      // Replies show pictures, videos and pages of any site.
      `img-src 'self' data: blob: https: ${backEnd}`,
      `media-src 'self' blob: https: ${backEnd}`,
      `frame-src 'self' https:`,
      `font-src 'self' ${forMaps("https: data:")}`,
      // The House names the addresses of call rooms and uploads only when they are needed.
      `connect-src 'self' https: wss: ${backEnd} ${backEndLines} ${forMaps("data: blob:")}`,
      `worker-src 'self' ${forMaps("blob:") || live}`,
    ],
    gate: [
      `script-src 'self' ${scripts}`,
      "style-src 'self' 'unsafe-inline'",
      "img-src 'self' data:",
      // A portal in the installed gate's frame may lead on to another address of the House.
      `frame-src 'self' https: ${Object.values(portals).map(originOf).join(" ")}`,
      "font-src 'self'",
      // A packaged gate asks the public site where no back end is named.
      `connect-src 'self' ${backEnd} ${backEndLines} ${originOf(settings.publicSite)}`,
      `worker-src 'self' ${live}`,
    ],
  };
  return ["default-src 'none'", ...directives[page], "manifest-src 'self'", "form-action 'none'", "base-uri 'none'"]
    .map((directive) => directive.trim().replace(/ +/g, " "))
    .join("; ");
}

/** A browser reads each end of a line as one letter before it compares. */
const hashOf = (script: string) =>
  `'sha256-${createHash("sha256").update(script.replaceAll("\r\n", "\n")).digest("base64")}'`;

/** Writes a site's policy into its page, so that it holds wherever the page is served. */
export function pagePolicy(page: SiteName, settings: DeploymentSettings): Plugin {
  return {
    name: "zorv-page-policy",
    transformIndexHtml: {
      // Last, for the policy names all scripts that the others write into the page.
      order: "post",
      handler(html, { server }) {
        const inline = html.matchAll(/<script(?![^>]*\ssrc=)[^>]*>([\s\S]*?)<\/script>/g);
        const scripts = Array.from(inline, ([, script = ""]) => hashOf(script)).join(" ");
        const policy = policyOf(page, settings, { scripts, isLive: Boolean(server) });
        // The policy governs only what comes after it, but the character set must stand within the first 1,024 bytes.
        return html.replace(
          /<meta charset=.*?>/,
          `$&\n    <meta http-equiv="Content-Security-Policy" content="${policy}" />`,
        );
      },
    },
  };
}
