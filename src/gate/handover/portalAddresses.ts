import { originOf } from "../../shell/apiAddresses";
import { deployment, type PortalName } from "../../shell/deploymentSettings";

/** A portal that the gate can open for a member. */
export type HandoverPortal = Exclude<PortalName, "gate">;

const { desk, client, broker, capital } = deployment.portalUrls;

export const PORTAL_URLS: Readonly<Record<HandoverPortal, string>> = { desk, client, broker, capital };

export function isHandoverPortal(name: unknown): name is HandoverPortal {
  return typeof name === "string" && Object.hasOwn(PORTAL_URLS, name);
}

/** The portal of that name; whoever belongs to none is received by the House Desk. */
export function handoverPortal(name: string): HandoverPortal {
  return isHandoverPortal(name) ? name : "desk";
}

/** A portal's address with a query and, when there is a session to hand over, its token. */
export function portalAddress(portal: HandoverPortal, query: string, token: string): string {
  const address = PORTAL_URLS[portal];
  const joint = address.includes("?") ? "&" : "?";
  return `${address}${query && joint + query}${token && `#token=${encodeURIComponent(token)}`}`;
}

const publicSite = [`https://${deployment.portalDomain}`, `https://www.${deployment.portalDomain}`];

/** Whose frame messages the gate acts on: the portals and the House's public site. */
export const TRUSTED_FRAME_ORIGINS: ReadonlySet<string> = new Set(
  [...Object.values(PORTAL_URLS), ...publicSite].map(originOf).filter(Boolean),
);
