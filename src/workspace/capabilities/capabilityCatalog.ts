import { asList, asRecord, asText, firstText } from "../../session/requests/replyFields";
import { maybeText, record } from "../../session/requests/replyRecords";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";
import { resolveCapabilityActor } from "./capabilityActor";
import { type CapabilitySession, capabilityApiRequest } from "./capabilityRequest";

/** A workflow that the member's words may open as a panel, or prepare as an operation to confirm. */
export interface Capability {
  /** Scope, thing and verb, such as "client.mandate.create". */
  id: string;
  label: string;
  /** "documents" is the document search, "chat_operations" the conversation's action history. */
  panel_id: string;
  mode: "panel" | "confirm";
  /** False for one that the member holds but may not use; `unavailable_reason` or `reason` says why. */
  available?: boolean;
  unavailable_reason?: string;
  reason?: string;
  /** The house modes it may be used in; both without it. */
  house_modes?: string[];
}

/** What the signed-in member may ask the House for. */
export interface CapabilityCatalog {
  version: 1;
  actor: { role: string; sub?: string; account_id?: string; id?: string };
  capabilities: Capability[];
}

const readCapability = record({
  id: asText,
  label: asText,
  panel_id: asText,
  mode: asText,
  available: (value) => value !== false,
  unavailable_reason: maybeText,
  reason: maybeText,
  house_modes: (value) => (Array.isArray(value) ? value.map(asText) : undefined),
});

const isCapability = (value: ReturnType<typeof readCapability>): value is Capability & typeof value =>
  Boolean(value.id && value.label && value.panel_id) && ["panel", "confirm"].includes(value.mode);

/** Reads the catalog whole or not at all: a command on a wrong one could reach another workflow. */
export async function fetchCapabilityCatalog(session: CapabilitySession): Promise<CapabilityCatalog> {
  const { version, actor, capabilities } = asRecord(await capabilityApiRequest("/ai/capabilities", session));
  const role = firstText(asRecord(actor), "role");
  const read = asList(capabilities).map(readCapability);
  if (version !== 1 || !role || !Array.isArray(capabilities) || !read.every(isCapability)) {
    throw new Error("The capability catalog could not be verified. Please reload.");
  }
  return { version, actor: { ...asRecord(actor), role }, capabilities: read };
}

const CAPABILITY_CATALOG_TTL_MS = 300_000;
const capabilityCatalogCache = new Map<string, { value: CapabilityCatalog; ts: number }>();

interface CatalogOwner {
  apiBase: string;
  token: string;
  houseMode: string;
}

function cacheKey({ apiBase, token, houseMode }: CatalogOwner): string {
  const { actorSub, actorRole } = resolveCapabilityActor(token);
  return [apiBase, actorSub, actorRole, houseMode].join("::");
}

/** The catalog read for this member not long ago, if there is one. */
export function readCachedCapabilityCatalog(owner: CatalogOwner): CapabilityCatalog | undefined {
  const key = cacheKey(owner);
  const cached = capabilityCatalogCache.get(key);
  if (cached && Date.now() - cached.ts < CAPABILITY_CATALOG_TTL_MS) return cached.value;
  capabilityCatalogCache.delete(key);
  return undefined;
}

export function cacheCapabilityCatalog(owner: CatalogOwner, catalog: CapabilityCatalog): void {
  capabilityCatalogCache.set(cacheKey(owner), { value: catalog, ts: Date.now() });
}

registerSessionCacheCleaner(() => capabilityCatalogCache.clear());
