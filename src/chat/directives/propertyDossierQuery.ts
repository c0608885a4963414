import { asList } from "../../session/requests/replyFields";
import { clippedText, exactChoice, plainText, recordOrNull, toFiniteNumber } from "./payloadFields";

const TENURES = ["ready", "offplan", "either"] as const;
const NO_TYPE = ["empty", "any", "none", "null", "all", "either"];
const MAX_AREAS = 6;

/** A property requirement to match with the House's listings. */
export interface PropertyDossierQuery {
  areas: string[];
  budget_max: number | null;
  beds_min: number | null;
  property_type: string | null;
  tenure: (typeof TENURES)[number];
  query: string;
  auto_submit: boolean;
  autoOpenTopMatch: true;
}

function wholeNumber(value: unknown): number | null {
  const number = toFiniteNumber(value);
  return number === null ? null : Math.round(number);
}

function propertyType(value: unknown): string | null {
  const type = clippedText(plainText(value).toLowerCase(), 30);
  if (!type || NO_TYPE.includes(type)) return null;
  return type.includes("land") || type.includes("plot") ? "land" : type;
}

export function normalizePropertyDossier(value: unknown): PropertyDossierQuery | null {
  const payload = recordOrNull(value);
  if (!payload) return null;
  const areas = asList(payload.areas)
    .map((area) => plainText(area).trim())
    .filter(Boolean)
    .slice(0, MAX_AREAS);
  return {
    areas,
    budget_max: wholeNumber(payload.budget_max),
    beds_min: wholeNumber(payload.beds_min),
    property_type: propertyType(payload.property_type),
    tenure: exactChoice(TENURES, plainText(payload.tenure).trim().toLowerCase()) ?? "either",
    query: clippedText(payload.query, 80) || clippedText(areas[0], 80),
    auto_submit: payload.auto_submit !== false,
    autoOpenTopMatch: true,
  };
}
