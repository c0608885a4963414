/*
 * Turns the words of a property document into values for the form, without storing anything.
 * Shared facts come from `readPropertyFacts`, the rest from labelled lines; what isn't found stays
 * undefined, except the category, which falls back to "completed".
 */
import { Refusal } from "../refusal";
import type { VaultDocument } from "../vault/documents";
import { isAboutProperty, readPropertyFacts } from "../vault/filing/propertyFacts";
import { registerValue } from "./registerValue";

const COMPANY = /\b(ltd|limited|llc|l\.l\.c|plc|inc|fze|fzco|holdings?|trust|foundation|family office)\b/i;

/**
 * Takes the first line that starts with one of the labels and a colon, and returns what follows
 * without the outer spaces.
 */
const stated = (words: string, label: string) =>
  new RegExp(`^\\s*(?:${label})\\s*[:：]\\s*(\\S.*?)\\s*$`, "im").exec(words)?.[1];

/** What a title deed, an Oqood or a purchase agreement says of its home, by the names of the form that it fills. */
export function readDeed({ words }: Pick<VaultDocument, "words">): object {
  const facts = readPropertyFacts(words);
  if (!isAboutProperty(words, facts)) {
    throw new Refusal(
      422,
      "The House reads no property in this document. Choose a title deed, an Oqood or a purchase agreement, or type what you know.",
    );
  }
  const isPlot = /^(land|plot)\b/i.test(stated(words, "property type|type") ?? "");
  const isOffPlan = /\boqood\b|\boff-?plan\b|\bescrow account\b/i.test(words);
  const owner = stated(words, "owner|purchaser|buyer") ?? "";
  // The last word is the account if it has a digit and otherwise only digits, capitals and
  // hyphens: "First Bank 1017-22" gives "First Bank" and "1017-22". Without such a word both stay
  // undefined.
  const [, escrow_bank, escrow_account] =
    /^(.*?)\s+([\dA-Z-]*\d[\dA-Z-]*)$/.exec(stated(words, "escrow account") ?? "") ?? [];
  const category = isPlot ? "land" : isOffPlan ? "off_plan" : "completed";
  return {
    title: [facts.building, facts.unit_no].filter(Boolean).join(" ") || undefined,
    project_name: facts.building,
    area: facts.community,
    unit_number: facts.unit_no,
    size_sqft: facts.size_sqft,
    bedrooms: facts.beds,
    purchase_price_aed: facts.price,
    valuation_aed: (!isPlot && registerValue(facts.community ?? "", facts.size_sqft)) || undefined,
    category,
    spv_entity: COMPANY.test(owner) ? owner : undefined,
    developer: stated(words, "developer|seller"),
    escrow_bank,
    escrow_account,
  };
}
