import { deployment } from "./deploymentSettings";

/** The absolute form of an API base: a relative one lies below the page's origin. */
export function absoluteApiBase(base = ""): string {
  const given = base.trim().replace(/\/+$/, "");
  if (/^https?:\/\//i.test(given)) return given;
  const origin = (globalThis.location?.origin ?? "").replace(/\/+$/, "");
  // A page opened from a file or by an app scheme has no origin that a request could go to.
  if (!/^https?:\/\//i.test(origin)) return deployment.publicSite;
  if (!given) return origin;
  return given.startsWith("/") ? origin + given : `${origin}/${given}`;
}

/** The back end's absolute address, without a trailing slash. */
export const API_BASE_URL = absoluteApiBase(deployment.apiBase || "/api");

/** The address of the gate, the private entry. */
export const GATE_URL = deployment.portalUrls.gate;

/** An address's origin, a relative one's being the page's own; "" when it can't be read. */
export function originOf(address: string): string {
  try {
    return new URL(address, globalThis.location?.href).origin;
  } catch {
    return "";
  }
}

/** The only origin that frame messages to the gate are posted to, so that no other parent page receives them. */
export const resolveGateOrigin = (gateUrl = GATE_URL) => originOf(gateUrl) || gateUrl;
