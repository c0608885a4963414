import { groupedFigure } from "./moneyText";

/** Numbers also come as texts. */
function numberIn(value: unknown): number | undefined {
  const number = typeof value === "string" && value.trim() ? Number(value) : value;
  return typeof number === "number" && Number.isFinite(number) ? number : undefined;
}

/** The same above zero: what is free or has no size isn't told. */
export function positiveNumber(value: unknown): number | undefined {
  const number = numberIn(value);
  return number && number > 0 ? number : undefined;
}

const oneLine = (value: unknown) =>
  String(value ?? "")
    .replace(/\s+/g, " ")
    .trim();

interface PriceOptions {
  fallback?: string | null;
  /** Writes millions as "AED 1.25M". */
  compact?: boolean;
}

/** A price as property views write it; what isn't above zero has none. */
export function formatAedPrice(value: unknown, { fallback = "POA", compact = false }: PriceOptions = {}): string {
  const price = numberIn(value) ?? 0;
  if (price <= 0) return fallback ?? "";
  if (!compact || price < 1_000_000) return `AED ${groupedFigure(Math.round(price))}`;
  // Multiplied first, a half that isn't quite one would be rounded up.
  return `AED ${Number((price / 1_000_000).toFixed(2))}M`;
}

/** A date as the quarter that it lies in; any other text as it is written. */
export function formatHandoverLabel(value: unknown): string {
  const text = String(value ?? "").trim();
  const [, year = "", month = ""] = /^(\d{4})-(\d{2})-\d{2}(?:[T ].*)?$/.exec(text) ?? [];
  const isMonth = Number(month) >= 1 && Number(month) <= 12;
  return Number(year) > 0 && isMonth ? `Q${Math.ceil(Number(month) / 3)} ${Number(year)}` : text;
}

/** Joins what describes a property, saying nothing twice. */
export function joinUniqueSegments(parts: unknown, separator = " · "): string {
  if (!Array.isArray(parts)) return String(parts ?? "").trim();
  const taken = new Map<string, string>();
  for (const part of parts) {
    for (const piece of String(part ?? "").split("·")) {
      const segment = oneLine(piece).replace(/^(unit) unit /i, "$1 ");
      if (segment && !taken.has(segment.toLowerCase())) taken.set(segment.toLowerCase(), segment);
    }
  }
  return [...taken.values()].join(separator);
}

/** A unit's number as it is called: "Unit 1204", also when it is written so. A plot has its own word. */
export function unitLabel(unitNo: unknown, word = "Unit"): string {
  const unit = oneLine(unitNo);
  return !unit || /^(?:unit|plot)\b/i.test(unit) ? unit : `${word} ${unit}`;
}

interface UnitSpecs {
  unitType?: unknown;
  unit_type?: unknown;
  beds?: unknown;
  sqft?: unknown;
  size_sqft?: unknown;
  floor?: unknown;
  uppercase?: boolean;
}

function typeAndBeds(type: string, beds: number | undefined): string {
  if (beds === undefined) return type;
  const words = beds === 0 ? "Studio" : `${beds} BR`;
  if (!type) return words;
  const said = beds === 0 ? /studio/i : new RegExp(`(^|[^\\d.])${beds}[\\s-]*(br|beds?|bedrooms?)\\b`, "i");
  return said.test(type) ? type : `${type} · ${words}`;
}

/** Type, bedrooms, size and floor in one line: of a record, or given one by one. */
export function formatUnitSpecs(unit: unknown, bedsOrOptions?: unknown, options: UnitSpecs = {}): string {
  const isRecord = typeof unit === "object" && unit !== null;
  const specs: UnitSpecs = isRecord
    ? { ...unit, uppercase: (unit as UnitSpecs).uppercase ?? (bedsOrOptions as UnitSpecs | undefined)?.uppercase }
    : { ...options, unitType: unit, beds: bedsOrOptions };
  const first = typeAndBeds(oneLine(specs.unitType || specs.unit_type), numberIn(specs.beds));
  const size = numberIn(specs.sqft || specs.size_sqft) ?? 0;
  const floor = oneLine(specs.floor);
  const line = joinUniqueSegments([
    first,
    size > 0 && !/sq\.?\s*ft/i.test(first) ? `${groupedFigure(Math.round(size))} sqft` : "",
    floor && !/floor|flr|level|lvl/i.test(floor) ? `Floor ${floor}` : floor,
  ]);
  return specs.uppercase ? line.toUpperCase() : line;
}
