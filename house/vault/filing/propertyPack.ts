/*
 * Reads property facts out of the words of filed documents and merges those of the documents that
 * are about a property into one summary, beside the ids of the pictures. The merged facts then
 * decide which required and recommended names count as missing.
 */
import type { VaultDocument } from "../documents";
import { isAboutProperty, isPropertyPicture, type PropertyFacts, readPropertyFacts } from "./propertyFacts";

const needed = ["community", "building", "unit_no", "beds", "size_sqft", "price"] as const;
const welcome = ["title_deed_ref"] as const;

/** The property that filed documents tell of, with their pictures; undefined when they tell of none. */
export function propertyPackOf(documents: readonly VaultDocument[]): object | undefined {
  const pictures = documents.filter(({ mime }) => mime.startsWith("image/")).map(({ id }) => id);
  const read = documents.map(({ words }) => ({ words, facts: readPropertyFacts(words) }));
  const telling = read.filter(({ words, facts }) => isAboutProperty(words, facts));
  // One picture alone is enough for a pack. Its facts then stay empty, and all six names in needed
  // come back as missing.
  if (telling.length === 0 && pictures.length === 0) return undefined;
  // The first document that states a fact is believed.
  const facts: PropertyFacts = Object.assign({}, ...telling.map((each) => each.facts).reverse());
  // Only undefined counts as missing, so a fact of 0 would pass as stated.
  const missing = (names: readonly (keyof PropertyFacts)[]) => names.filter((name) => facts[name] === undefined);
  return {
    is_property_related: telling.length > 0 || documents.some(isPropertyPicture),
    is_property_media: pictures.length > 0,
    file_count: documents.length,
    image_count: pictures.length,
    detected_facts: facts,
    fields: {},
    units: [],
    media_vault_ids: pictures,
    all_vault_ids: documents.map(({ id }) => id),
    missing_required_fields: missing(needed),
    missing_recommended_fields: missing(welcome),
  };
}
