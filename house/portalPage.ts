import { PORTAL_DEV_PORTS, PORTAL_LABELS, type PortalName } from "../src/shell/portalNames";

/** The page of a desk that isn't part of this product. */
export function portalPage(portal: PortalName): string {
  return `<!doctype html><html lang="en-GB"><meta charset="utf-8"><title>${PORTAL_LABELS[portal]}</title>
<h1>${PORTAL_LABELS[portal]}</h1><p><a href="http://localhost:${PORTAL_DEV_PORTS.gate}/">Back to the gate</a></p></html>`;
}
