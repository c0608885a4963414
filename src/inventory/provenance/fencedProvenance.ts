/*
 * Cuts a property's provenance down to what the viewer's audience may know. The seat is first
 * turned into an audience; the House gets the full result of resolveProvenance, clients and
 * investors get fixed wording, and the remaining audiences learn whether the record is their own
 * and whether the House lists it. All branches return one shape, so a panel can render whichever
 * it gets.
 */
import { asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { type InventoryAudience, normalizeInventoryAudience } from "./inventoryAudience";
import { type InventoryProvenance, resolveProvenance } from "./inventoryProvenance";

/** What one audience may know of a property's provenance. */
export interface RoleFencedProvenance {
  audience: InventoryAudience;
  isHouseConfidential: boolean;
  panelTitle: string;
  /** Null for the House, which sees the provenance itself. */
  representationHeadline: string | null;
  /** Null for everybody else. */
  provenance: InventoryProvenance | null;
  isOwnRecord?: boolean;
  isZazaDudeListing?: boolean;
}

const REPRESENTED = "Published & marketed by Zorv Qent — single point of contact";

/**
 * One truthy flag is enough, and so is the scope "own"; the scope "own_project" alone doesn't
 * count here.
 */
const isOwnRecord = ({ is_own_project, own_project, is_own_upload, my_upload, is_mine, scope }: ReplyRecord) =>
  Boolean(is_own_project || own_project || is_own_upload || my_upload || is_mine) || scope === "own";

const isHouseListing = ({ is_zorv_qent_listing, ref, live_on_zq, house_status, status }: ReplyRecord) =>
  Boolean(is_zorv_qent_listing || live_on_zq) ||
  asText(ref).startsWith("LI-") ||
  house_status === "published" ||
  status === "live";

/** Nothing of owner, source, agent or channel reaches any audience but the House. */
export function resolveRoleFencedProvenance(given: unknown, seat: string = "client"): RoleFencedProvenance {
  const audience = normalizeInventoryAudience(seat);
  if (audience === "house") {
    return {
      audience,
      isHouseConfidential: true,
      panelTitle: "OWNERSHIP, SOURCE & MANDATE PROVENANCE (HOUSE CONFIDENTIAL)",
      representationHeadline: null,
      provenance: resolveProvenance(given),
    };
  }
  // Spread into both returns below, so that neither carries a provenance.
  const fenced = { audience, isHouseConfidential: false, provenance: null };
  // The record isn't read in this branch, so two different properties give a client identical
  // answers.
  if (audience === "client" || audience === "investor") {
    return {
      ...fenced,
      panelTitle: "REPRESENTATION",
      representationHeadline: REPRESENTED,
      isOwnRecord: false,
      isZazaDudeListing: true,
    };
  }
  const record = asRecord(given);
  const isOwn = isOwnRecord(record);
  // Being listed outweighs being one's own: an own upload with status "live" gets the published
  // headline, not the submitted one.
  const isListing = isHouseListing(record);
  return {
    ...fenced,
    panelTitle: "REPRESENTATION & PUBLICATION STATUS",
    representationHeadline:
      isOwn && !isListing ? "Submitted through your workspace for Zorv Qent mandate evaluation" : REPRESENTED,
    isOwnRecord: isOwn,
    isZazaDudeListing: isListing,
  };
}
