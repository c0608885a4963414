import type { DeploymentSettings } from "../src/shell/deploymentSettings";
import type { SiteName } from "./pageBuild";

/** Changes with the pictures, so that browsers and launchers fetch them anew. */
const ICON_VERSION = "20261115c";

const icon = (name: string, size: number) => ({
  src: `/brand/icons/${name}.png?v=${ICON_VERSION}`,
  sizes: `${size}x${size}`,
  type: "image/png",
});

const appNames: Record<SiteName, { name: string; short_name: string }> = {
  client: { name: "Zorv Qent Client Terminal", short_name: "ZQ Client" },
  gate: { name: "Zorv Qent", short_name: "Zorv Qent" },
};

const originOf = (address: string) => new URL(address).origin;

/** The sites that make up the House: its portals, and its public site under both names. */
function houseOrigins({ portalUrls, portalDomain }: DeploymentSettings): string[] {
  const { gate, client, broker, capital, desk } = portalUrls;
  const portals = [gate, client, broker, capital, desk].map(originOf);
  return [...portals, `https://${portalDomain}`, `https://www.${portalDomain}`];
}

const manifest = (page: SiteName, settings: DeploymentSettings) => ({
  ...appNames[page],
  id: "/",
  start_url: "/",
  scope: "/",
  display: "standalone",
  display_override: ["standalone", "minimal-ui"],
  background_color: "#0B0A08",
  theme_color: "#0B0A08",
  orientation: "any",
  scope_extensions: houseOrigins(settings).map((origin) => ({ type: "origin", origin })),
  icons: [
    icon("icon-zq-192", 192),
    icon("icon-zq-512", 512),
    { ...icon("icon-zq-maskable-512", 512), purpose: "maskable" },
  ],
});

/** Lets the House's other sites count this one as part of their app. Browsers differ in the form they read. */
function webAppAssociation(settings: DeploymentSettings) {
  // An app is known by its full address, with the closing slash.
  const apps = houseOrigins(settings).map((origin) => `${origin}/`);
  return {
    web_apps: apps.map((app) => ({ web_app_identity: app, scope: "/" })),
    ...Object.fromEntries(apps.map((app) => [app, { scope: "/" }])),
  };
}

function iosAppAssociation({ nativeAppTeamId, nativeAppPackageId }: DeploymentSettings) {
  const app = `${nativeAppTeamId}.${nativeAppPackageId}`;
  return {
    applinks: { details: [{ appIDs: [app], components: [{ "/": "/*" }] }] },
    webcredentials: { apps: [app] },
  };
}

const androidAppAssociation = ({ nativeAppPackageId, nativeAppCertificate }: DeploymentSettings) => [
  {
    relation: ["delegate_permission/common.handle_all_urls", "delegate_permission/common.get_login_creds"],
    target: {
      namespace: "android_app",
      package_name: nativeAppPackageId,
      sha256_cert_fingerprints: [nativeAppCertificate],
    },
  },
];

/** Who may use the passkeys made at the gate. */
const passkeyOrigins = ({ portalUrls, portalDomain }: DeploymentSettings) => ({
  origins: [...Object.values(portalUrls).map(originOf), `https://auth.${portalDomain}`],
});

/** The small files of a site that depend on its deployment, by path. Platforms look for some below "/.well-known/". */
export function siteFiles(page: SiteName, settings: DeploymentSettings): Record<string, string> {
  const json = (content: unknown) => `${JSON.stringify(content, null, 2)}\n`;
  const webApps = json(webAppAssociation(settings));
  const iosApp = json(iosAppAssociation(settings));
  const androidApp = json(androidAppAssociation(settings));
  const passkeys = json(passkeyOrigins(settings));
  return {
    "site.webmanifest": json(manifest(page, settings)),
    "robots.txt": "User-agent: *\nDisallow: /\n",
    "web-app-origin-association.json": webApps,
    ".well-known/web-app-origin-association": webApps,
    "apple-app-site-association.json": iosApp,
    ".well-known/apple-app-site-association": iosApp,
    "assetlinks.json": androidApp,
    ".well-known/assetlinks.json": androidApp,
    ...(page === "gate" && { "webauthn-origins.json": passkeys, ".well-known/webauthn": passkeys }),
  };
}
