import { deployment } from "../deploymentSettings";
import { hasStandaloneParameter, isFramedPage } from "../displayMode";

/** What the device covers on each side of the screen, in pixels. */
export interface SafeInsets {
  top: number;
  right: number;
  bottom: number;
  left: number;
}

const MAX_SAFE_INSET_PX = 160;

const HOSTED_SITES = ["gate", "client", "broker", "capital", "desk", "www", "prod"];

/** A whole number of pixels within reason, whatever was given. */
export function clampInset(value: unknown): number {
  const inset = Number(value);
  return Number.isFinite(inset) && inset > 0 ? Math.min(Math.round(inset), MAX_SAFE_INSET_PX) : 0;
}

/** The insets that the gate gave the portal in its frame by address; it sends later ones by message. */
export function readParentSafeAreaParams(): SafeInsets {
  const given = new URLSearchParams(isFramedPage() && hasStandaloneParameter() ? window.location.search : "");
  return {
    top: clampInset(given.get("sat")),
    right: clampInset(given.get("sar")),
    bottom: clampInset(given.get("sab")),
    left: clampInset(given.get("sal")),
  };
}

/** Whether the name of a site at the hosting service, or of a preview of it, is one of ours. */
function isHouseSite(name: string, { hostedAppPrefix, hostedPublicSite } = deployment): boolean {
  const site = name.replace(/--[a-z\d-]+$/, "");
  return site !== "" && [hostedPublicSite, ...HOSTED_SITES.map((each) => `${hostedAppPrefix}-${each}`)].includes(site);
}

function readOrigin(origin: unknown): URL | undefined {
  try {
    return typeof origin === "string" ? new URL(origin) : undefined;
  } catch {
    return undefined;
  }
}

/** Whether a page of this origin is one of the House's, so that its messages may be trusted. */
export function isTrustedZorvOrigin(origin: unknown, settings = deployment): boolean {
  const { protocol, hostname } = readOrigin(origin) ?? {};
  if (!hostname) return false;
  // In a deployment, whatever a member runs on their own machine is a stranger's page.
  const isDeveloped = settings.portalUrls.gate.startsWith("http:");
  if (protocol === "http:") return isDeveloped && ["localhost", "127.0.0.1", "[::1]"].includes(hostname);
  if (protocol !== "https:") return false;
  const { portalDomain, hostedAppDomains } = settings;
  if (hostname === portalDomain || hostname.endsWith(`.${portalDomain}`)) return true;
  return hostedAppDomains.some(
    (domain) => hostname.endsWith(`.${domain}`) && isHouseSite(hostname.slice(0, -domain.length - 1), settings),
  );
}
