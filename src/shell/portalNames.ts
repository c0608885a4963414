import { PORTAL_DEV_PORTS, type PortalName } from "./deploymentSettings";

export { PORTAL_DEV_PORTS, type PortalName };

/** What members read for each portal when they sign in or choose a desk. */
export const PORTAL_LABELS: Record<PortalName, string> = {
  desk: "House Desk",
  client: "Client Private Office",
  broker: "Partner & Agent Desk",
  capital: "Capital LP Desk",
  gate: "Zorv Qent Gate",
};

/** The label of a portal that the House names; one that isn't known here keeps the name it came with. */
export function portalLabel(name: string): string {
  return Object.hasOwn(PORTAL_LABELS, name) ? PORTAL_LABELS[name as PortalName] : name;
}

/** In the order in which an address is matched. */
const portalsInAddresses: readonly PortalName[] = ["desk", "broker", "capital", "gate"];

/** The portal a page belongs to: the one named, else the one its address tells, else the client's. */
export function inferPortalFromLocation(
  explicit = "",
  address: Pick<Location, "hostname" | "pathname" | "port"> | undefined = globalThis.location,
): PortalName {
  const named = explicit.trim().toLowerCase();
  if (Object.hasOwn(PORTAL_LABELS, named)) return named as PortalName;
  if (!address) return "client";
  const host = address.hostname.toLowerCase();
  const path = address.pathname.toLowerCase();
  const matches = (portal: PortalName) =>
    host.includes(portal) ||
    path.startsWith(`/${portal}`) ||
    (portal === "desk" && address.port === String(PORTAL_DEV_PORTS.desk));
  return portalsInAddresses.find(matches) ?? "client";
}
