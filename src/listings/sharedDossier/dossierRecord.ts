/*
 * Answers the questions the rest of the dossier asks about a record: what it is called, whether it
 * is land, who may edit it, which evidence it carries, and what the page and the map need to know
 * of it. The functions only read the record and build new objects. Since the same fact may stand
 * under several names, they take the first usable one, and title and reference fall back step by
 * step so that a heading is never empty.
 */
import type { InventoryAudience } from "../../inventory/provenance/inventoryAudience";
import {
  asNumber,
  asRecord,
  asText,
  firstId,
  firstPresent,
  firstText,
  isRecord,
  type ReplyRecord,
} from "../../session/requests/replyFields";
import { formatAedPrice, formatHandoverLabel, joinUniqueSegments, unitLabel } from "../../ui/formats/propertyText";
import type { ActivePropertyContext } from "../../workspace/activePropertyContext";
import { evidenceContext } from "../activeProperty";
import type { InstitutionalIntel } from "../intel/institutionalIntel";
import { dossierRef } from "./dossierRequests";

/** The reference as it is shown. */
export const shownRef = (record: ReplyRecord) => dossierRef(record) || "PROPERTY";

/**
 * With no title, project, building or unit to join, the reference stands in, and "PROPERTY" where
 * that is missing too.
 */
export function dossierTitle(record: ReplyRecord): string {
  const place = [firstText(record, "title", "project"), record.building, unitLabel(firstId(record, "unit_no"))];
  return joinUniqueSegments(place) || shownRef(record);
}

const LAND_TYPES = ["land", "plot"];

/**
 * The three class fields must be exactly "land", whereas property_type may also be "plot" and is
 * compared without regard to case.
 */
export const isLand = ({ asset_mode, lifecycle_category, asset_class, property_type }: ReplyRecord) =>
  [asset_mode, lifecycle_category, asset_class].includes("land") ||
  LAND_TYPES.includes(asText(property_type).toLowerCase());

/** Partners and agents change their own records, the House every one. */
export function mayEdit({ can_edit, is_own, own }: ReplyRecord, audience: InventoryAudience): boolean {
  // One truthy flag is enough. An audience outside the three named below can't edit even its own
  // record.
  const isOwn = Boolean(can_edit || is_own || own);
  return audience === "house" || (isOwn && ["agent", "broker", "developer"].includes(audience));
}

/**
 * An entry that is no record is passed over, so a malformed first one doesn't hide the second.
 */
export const intelOf = ({ institutional_intel, intel }: ReplyRecord): InstitutionalIntel | undefined =>
  [institutional_intel, intel].find(isRecord);

/** What the page hears of the open property. */
export function dossierContext(record: ReplyRecord, audience: InventoryAudience): ActivePropertyContext {
  const price = asNumber(firstPresent(record, "price", "asking_price")) ?? null;
  const evidence = evidenceContext(intelOf(record));
  // The House's own valuation is withheld from other audiences, and serves below only where the
  // evidence has no estimate.
  const ownValue = audience === "house" ? asNumber(record.house_valuation) : undefined;
  // Order matters: the evidence is spread over the record's fields, and estimated_value_aed comes
  // after it so that the fallback isn't overwritten. Missing numbers become null.
  return {
    id: firstId(record, "id") || shownRef(record),
    ref: shownRef(record),
    title: dossierTitle(record),
    community: asText(record.community),
    building: asText(record.building),
    project: asText(record.project),
    unit_no: firstId(record, "unit_no"),
    unit_type: firstText(record, "unit_type", "property_type"),
    beds: asNumber(record.beds) ?? null,
    baths: asNumber(record.baths) ?? null,
    size_sqft: asNumber(firstPresent(record, "size_sqft", "sqft")) ?? null,
    price,
    currency: "AED",
    priceFormatted: formatAedPrice(price),
    tenure: asText(record.tenure),
    payment_plan: asText(record.payment_plan),
    handover: formatHandoverLabel(record.handover),
    ...evidence,
    estimated_value_aed: evidence.estimated_value_aed ?? ownValue ?? null,
  };
}

/** Where a property lies, with what is near it, as the map takes it. */
export function surroundingsOf(record: ReplyRecord) {
  const intel = asRecord(record.institutional_intel);
  const nearby = asRecord(intel.nearby_intel);
  const location = asRecord(intel.location_intelligence);
  const places = [record.nearby_places, nearby.places].find(Array.isArray) ?? [];
  // The null check is needed because typeof null is "object" as well.
  const hubs = [
    record.hub_distances,
    record.hub_distances_km,
    location.hub_distances,
    location.hub_distances_km,
    nearby.hub_distances_km,
  ].find((distances) => typeof distances === "object" && distances !== null);
  const lat = asNumber(record.lat);
  const lng = asNumber(record.lng);
  // The subject needs both coordinates, and 0 is a valid one because the test is for undefined. A
  // place without an id is named by its position, such as "place-0", so that id holds only while
  // the order does.
  return {
    subjectPoint: lat === undefined || lng === undefined ? undefined : { lat, lng, name: dossierTitle(record) },
    places: places.map(asRecord).map((place, at) => ({
      ...place,
      id: firstId(place, "id", "place_id") || `place-${at}`,
      name: firstText(place, "name", "title"),
      lat: asNumber(place.lat),
      lng: asNumber(place.lng),
    })),
    hubDistances: hubs as ReplyRecord | undefined,
  };
}
