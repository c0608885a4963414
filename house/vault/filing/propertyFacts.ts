/*
 * Finds facts about a property in a document's plain words and decides from them whether the
 * document concerns one. `readPropertyFacts` runs one pattern for each fact and drops those that
 * found nothing; the tests below it count the keys that remain, so an undefined value must never
 * stay in the result. Pictures are judged apart, by MIME type and file name.
 */
import { findArea, SQUARE_FEET_PER_METRE } from "../../places/areas";

export interface PropertyFacts {
  community?: string;
  emirate?: string;
  building?: string;
  unit_no?: string;
  beds?: number;
  size_sqft?: number;
  price?: number;
  title_deed_ref?: string;
}

/**
 * "1,250,000" becomes 1250000. Missing text, zero and a row of bare commas all give undefined.
 */
const number = (text: string | undefined) => {
  const value = Number((text ?? "").replaceAll(",", ""));
  return value > 0 ? value : undefined;
};

/**
 * `label` and `value` are pieces of a pattern, and groups inside them must not capture, since the
 * first group is the answer. The colon is required: "Unit No: 14" gives "14", "Unit 14" nothing.
 */
const named = (words: string, label: string, value: string) =>
  new RegExp(`\\b(?:${label})\\s*(?:no\\.?|number|name|#)?\\s*[:：]\\s*(${value})`, "i").exec(words)?.[1]?.trim();

function sizeIn(words: string): number | undefined {
  // The lookbehind lets a match start only at the beginning of a figure. Without it a long row of
  // digits would be tried again from every digit.
  const feet = /(?<![\d,])([\d,]+(?:\.\d+)?)\s*(?:sq\.?\s*ft|sqft|square feet)/i.exec(words)?.[1];
  if (feet) return number(feet);
  // Used only when no square feet are stated; 118.45 sqm gives 1275.
  const metres = number(/(?<![\d,])([\d,]+(?:\.\d+)?)\s*(?:sq\.?\s*m\b|sqm|m²|square met)/i.exec(words)?.[1]);
  return metres && Math.round(metres * SQUARE_FEET_PER_METRE);
}

function bedsIn(words: string): number | undefined {
  // In a form the number of beds follows its label, and what stands before the label belongs to another one.
  const count =
    /\bbed(?:room)?(?:s|\(s\))?\s*[:：]\s*(\d{1,2})\b/i.exec(words) ??
    /\b(\d{1,2})[ -]?(?:bed(?:room)?s?|br|b\/r)\b(?!\s*[:：])/i.exec(words);
  // Doesn't go through `number`, which would lose a stated 0.
  if (count) return Number(count[1]);
  return /\bstudio\b/i.test(words) ? 0 : undefined;
}

/** What a document states about one property. Nothing is guessed: what isn't written there is missing. */
export function readPropertyFacts(words: string): PropertyFacts {
  const area = findArea(words);
  const facts: PropertyFacts = {
    community: area?.name,
    emirate: area?.emirate,
    building: named(words, "building|project|tower", "[^\\n|;,]{2,60}"),
    unit_no: named(words, "unit|apartment|flat|villa|property", "(?:[A-Z]+ )?[A-Z0-9-]*\\d[A-Z0-9-]*"),
    beds: bedsIn(words),
    size_sqft: sizeIn(words),
    price: number(/\b(?:price|value|amount)[^\n]{0,30}?AED\s*([\d,]{5,})/i.exec(words)?.[1]),
    title_deed_ref: named(words, "title deed|deed|certificate", "[A-Z0-9][A-Z0-9/-]{3,30}"),
  };
  return Object.fromEntries(Object.entries(facts).filter(([, value]) => value !== undefined));
}

const propertyWords =
  /title deed|sale and purchase agreement|oqood|tenancy contract|floor ?plan|payment plan|brochure/i;

/** A document is about a property when it says which one. */
export function isAboutProperty(words: string, facts: PropertyFacts): boolean {
  // The emirate comes from the same area as the community, so counting it would make two facts of
  // one find.
  const stated = Object.keys(facts).filter((name) => name !== "emirate").length;
  return stated >= 3 || (stated >= 1 && propertyWords.test(words));
}

/**
 * "Title deed" and "oqood" are property words as well, so one fact beside them is enough;
 * "certificate no" isn't, and without such a word needs three.
 */
export const isTitleDeed = (words: string, facts: PropertyFacts): boolean =>
  /title deed|oqood|certificate no/i.test(words) && isAboutProperty(words, facts);

/** Nothing looks at pictures here: their names tell. */
export const isPropertyPicture = ({ mime, name }: { mime: string; name: string }): boolean =>
  mime.startsWith("image/") &&
  /villa|apartment|penthouse|townhouse|bedroom|kitchen|living|terrace|facade|floor.?plan|title.?deed/i.test(name);
