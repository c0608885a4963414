import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { asRecord, firstId, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import type { InstitutionalIntel } from "../intel/institutionalIntel";

const SEAT_PATHS: Readonly<Record<string, string>> = {
  house: "book",
  desk: "book",
  staff: "book",
  admin: "book",
  mlro: "book",
  agent: "agent",
  client: "client",
  capital: "capital",
  investor: "capital",
};

/**
 * Where an audience's listings lie below the API base. Unlike `listingsBaseForRole` it takes the names of portals too,
 * however they are written.
 */
export function resolveListingsBasePath(audience = "broker"): string {
  const name = audience.trim().toLowerCase();
  return `/${(Object.hasOwn(SEAT_PATHS, name) && SEAT_PATHS[name]) || "partner"}/zorv-listings`;
}

/** What a property is called by; "" when it has no reference to ask the House with. */
export const dossierRef = (record: ReplyRecord) => firstId(record, "ref", "listing_ref", "id");

interface DossierSave {
  record: ReplyRecord;
  /** The member's seat, as the host names it. */
  audience: string;
  /** Saves in place of the House's listings. */
  onSaveSpec?: (fieldKey: string, value: unknown, record: ReplyRecord) => unknown;
  /** Changes the open record as it is by then: another field may have been saved meanwhile. */
  change: (next: (open: ReplyRecord) => ReplyRecord) => void;
}

/** Inventory that isn't among the listings yet is saved where its seat keeps it. */
function otherPath(ref: string, audience: string): string {
  if (ref.startsWith("II-")) return `/partner/inventory/${encodeURIComponent(ref)}`;
  return audience === "agent" ? `/agent/listings/${encodeURIComponent(ref)}` : "";
}

const statusOf = (failure: unknown) => (failure instanceof HouseRefusal ? (failure.status ?? 0) : 0);

/** Saves one field of a property, and takes over what the House answers. */
export async function saveDossierField(
  { record, audience, onSaveSpec, change }: DossierSave,
  fieldKey: string,
  value: unknown,
): Promise<unknown> {
  if (onSaveSpec) return onSaveSpec(fieldKey, value, record);
  const ref = dossierRef(record);
  if (!ref) return;
  const patch = async (path: string) =>
    asRecord(await askHouse(path, { method: "PATCH", body: { [fieldKey]: value } }));

  let reply: ReplyRecord;
  try {
    reply = await patch(`${resolveListingsBasePath(audience)}/${encodeURIComponent(ref)}`);
  } catch (failure) {
    const status = statusOf(failure);
    // Nobody answered, or took it and said something unreadable.
    if (status < 400) throw failure;
    const other = otherPath(ref, audience);
    if (!other) throw new Error(`Update failed (${status})`);
    try {
      reply = await patch(other);
    } catch (second) {
      const told = ref.startsWith("II-") ? statusOf(second) : status;
      throw told < 400 ? second : new Error(`Update failed (${told})`);
    }
  }
  change((open) => ({
    ...open,
    ...asRecord(reply.listing),
    ...reply,
    institutional_intel: reply.institutional_intel ?? open.institutional_intel,
    [fieldKey]: value,
  }));
  return reply;
}

/** Has the House work out a property's evidence anew; undefined when its answer holds none. */
export async function requestIntelligence(ref: string, audience: string): Promise<InstitutionalIntel | undefined> {
  const path = `${resolveListingsBasePath(audience)}/${encodeURIComponent(ref)}/intelligence/refresh`;
  const { institutional_intel: intel } = asRecord(await askHouse(path, { method: "POST", mayBeEmpty: true }));
  return isRecord(intel) ? intel : undefined;
}
