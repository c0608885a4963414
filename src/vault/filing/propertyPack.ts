import { firstText, type ReplyRecord } from "../../session/requests/replyFields";
import type { PropertyPack } from "../attachmentRecords";

/** What a listing draft can begin with. */
export interface ListingPrefill {
  community: string;
  building: string;
  unit_no: string;
  beds: string;
  size_sqft: string;
}

/** What the member says when they ask for a listing from a filed property pack. */
export const PROPERTY_PACK_LISTING_PROMPT =
  "Create a live listing from this uploaded property pack in the Vault and ask me any missing details if needed.";

/** A fact as text; a studio has 0 beds, which is a fact too. */
const factText = (value: unknown) => (typeof value === "string" || typeof value === "number" ? String(value) : "");

/** What the facts say for a listing draft; null when they say nothing of it. */
export function prefillFromFields(facts: ReplyRecord): ListingPrefill | null {
  const prefill = {
    community: factText(facts.community),
    building: firstText(facts, "building", "name"),
    unit_no: factText(facts.unit_no),
    beds: factText(facts.beds),
    size_sqft: factText(facts.size_sqft),
  };
  return Object.values(prefill).some(Boolean) ? prefill : null;
}

/** By what a sale knows the papers of its own home; undefined for a passport. */
export function homeOfPaper(facts: ReplyRecord): ReplyRecord | undefined {
  const home = { ...prefillFromFields(facts), title_deed_ref: factText(facts.title_deed_ref) };
  const told = Object.entries(home).filter(([, value]) => value);
  return told.length > 0 ? Object.fromEntries(told) : undefined;
}

export interface PackContextOptions {
  /** The model may ask with a question card. */
  useAskDirective?: boolean;
  /** It came with an earlier message: nothing is to be done about it any more. */
  isEarlier?: boolean;
}

/** Tells the model about a filed property pack and what to do with it. */
export function formatPropertyPackContext(
  pack: PropertyPack | null | undefined,
  folderId: string | null | undefined,
  name: string,
  { useAskDirective = false, isEarlier = false }: PackContextOptions = {},
): string {
  if (!pack) return "";
  if (!pack.is_property_related && !pack.is_property_media) {
    if (!pack.all_vault_ids.length) return "";
    return ` [Vault Folder ID: ${folderId || "filed"} | Vault File IDs: ${pack.all_vault_ids.slice(0, 12).join(", ")}]`;
  }
  const folder = folderId || "pending";
  const media = JSON.stringify(pack.media_vault_ids);
  const state = [
    `[PROPERTY PACK DETECTED — FILED IN VAULT: ${JSON.stringify(name || "Property Pack")}`,
    `folder_id=${folder}`,
    "OCR queued=true",
    `media_vault_ids=${media}`,
    `all_vault_ids=${JSON.stringify(pack.all_vault_ids)}`,
    `detected_facts=${JSON.stringify(pack.detected_facts)}`,
    `missing_required_fields=${JSON.stringify(pack.missing_required_fields ?? [])}`,
    `missing_recommended_fields=${JSON.stringify(pack.missing_recommended_fields ?? [])}`,
  ].join(" | ");
  if (isEarlier) return `\n${state}]`;
  const ask = useAskDirective
    ? "ask concise clarifying questions via a §ASK§ block for any missing required fields before committing,"
    : "ask concise clarifying questions for any missing required fields before committing,";
  return `\n${state}. INSTRUCTION: This property pack is already filed in the Vault under folder_id=${folder} with automatic OCR queued. Summarise the detected property facts clearly, ${ask} and when ready stage/create the Live Listing linked to folder_id=${folder} and media_vault_ids=${media}.]`;
}
