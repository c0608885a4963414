import { deployment } from "../../shell/deploymentSettings";
import { PORTAL_DEV_PORTS, type PortalName } from "../../shell/portalNames";

const { portalDomain, hostedAppPrefix, hostedAppDomains } = deployment;

/** The public site is no portal: a session must never travel there. */
export const FORBIDDEN_MARKETING_ORIGINS: readonly string[] = [portalDomain, `www.${portalDomain}`].flatMap((host) => [
  `https://${host}`,
  `http://${host}`,
]);

const portalHosts = ["auth", "gate", "desk", "broker", "client", "capital"].map((name) => `${name}.${portalDomain}`);

const isPortalName = (name: string): name is PortalName => Object.hasOwn(PORTAL_DEV_PORTS, name);

/** Whether a host is a portal's site at the hosting service, or a preview of one. */
function isHostedPortal(host: string): boolean {
  const domain = hostedAppDomains.find((each) => host.endsWith(`.${each}`));
  const site = domain ? host.slice(0, -domain.length - 1) : "";
  if (!site.startsWith(`${hostedAppPrefix}-`)) return false;
  const [, name = ""] = /^([a-z]+)(--[a-z0-9-]+)?$/.exec(site.slice(hostedAppPrefix.length + 1)) ?? [];
  return isPortalName(name);
}

const isLoopback = (host: string) => host === "localhost" || host === "127.0.0.1";

/** Scheme and host of a web address, "" for anything else. */
export function normalizeOriginUrl(address: string): string {
  try {
    const { protocol, host } = new URL(address.trim());
    return protocol === "https:" || protocol === "http:" ? `${protocol}//${host}` : "";
  } catch {
    return "";
  }
}

const ownOrigins = Object.values(deployment.portalUrls).map(normalizeOriginUrl);

/** Where each portal's host can be told from its name. */
const isUsualHost = (host: string) => portalHosts.includes(host) || isHostedPortal(host);

/** Whether a session may be handed to this address. */
export function isAllowedPortalOrigin(address: string): boolean {
  const origin = normalizeOriginUrl(address);
  if (!origin || FORBIDDEN_MARKETING_ORIGINS.includes(origin)) return false;
  const { protocol, host, hostname } = new URL(origin);
  if (protocol === "http:") return isLoopback(hostname);
  return isUsualHost(host) || ownOrigins.includes(origin);
}

/** Whether pages of this origin may hand a session on: the gate's and the portals', never what else lies on their domain. */
export function isPortalOrigin(origin: string): boolean {
  if (ownOrigins.includes(origin)) return true;
  return origin.startsWith("https://") && isHostedPortal(new URL(origin).host);
}

/** The part of a window that tells where its page is served. */
interface ServedPage {
  location: { protocol: string; hostname: string };
}

/** The portals that the settings put somewhere of their own. */
const elsewhere: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(deployment.portalUrls).filter(([, address]) => {
    const { protocol, host } = new URL(normalizeOriginUrl(address) || "http://localhost");
    return protocol === "https:" && !isUsualHost(host);
  }),
);

/** Where a portal is served, seen from the current page; "" for a name that is no portal. */
export function resolvePortalBaseUrl(
  portal: string,
  page: ServedPage = window,
  overrides: Readonly<Record<string, string>> = elsewhere,
): string {
  const name = portal.trim().toLowerCase();
  if (!isPortalName(name)) return "";
  const override = overrides[name] ?? "";
  if (isAllowedPortalOrigin(override)) return normalizeOriginUrl(override);
  const { protocol, hostname } = page.location;
  if (isLoopback(hostname)) return `${protocol || "https:"}//${hostname}:${PORTAL_DEV_PORTS[name]}`;
  if (hostname.endsWith(`.${portalDomain}`) && hostname !== `www.${portalDomain}`) {
    return `https://${name}.${portalDomain}`;
  }
  const isOwnPage = Object.values(elsewhere).some((address) => new URL(address).hostname === hostname);
  return isOwnPage
    ? normalizeOriginUrl(deployment.portalUrls[name])
    : `https://${hostedAppPrefix}-${name}.${hostedAppDomains[0]}`;
}
