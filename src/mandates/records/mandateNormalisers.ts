import { readHomeWish, wholeAmount } from "../../chat/intents/homeWish";
import { asList, asRecord, firstGiven, isGiven, type ReplyRecord } from "../../session/requests/replyFields";
import { holdsAll } from "../../session/requests/sameFields";
import { writtenFigure } from "../../ui/formats/writtenAmounts";
import {
  type DisposalMandate,
  MARKETING_CHANNEL_OPTIONS,
  type MandateDrafts,
  type MandateType,
  type PurchaseRequirement,
} from "./mandateRecords";

const isWritten = (value: unknown) => typeof value === "string" || typeof value === "number";
const isWord = (value: unknown) => Boolean(value) && isWritten(value);

/** The first of the named members that says something, as it is written. */
function words(given: ReplyRecord, ...members: string[]): string {
  return String(members.map((member) => given[member]).find(isWord) ?? "");
}

const texts = (value: unknown): string[] => asList(value).filter(isWord).map(String);

/** The digits of an amount, without its decimals: they would count as thousands. */
function digits(value: unknown): string {
  const text = String(value ?? "");
  return String(writtenFigure(text) ?? text.replace(/\D/g, ""));
}

/** How many rooms, as it is written. A studio has 0 bedrooms, which says something. */
const count = (value: unknown) => (isWritten(value) ? String(value) : "");

/** Reads a purchase from whatever speaks of one: the House's draft, a card's fields, a form, a member's words. */
export function normalizePurchaseDraft(source: unknown = {}): PurchaseRequirement {
  const given = asRecord(source);
  const wish = readHomeWish(given);
  // No form has a plot beside land.
  const type = wish.type.toLowerCase() === "plot" ? "land" : wish.type;
  return {
    property_type: type || (given.cls === "offplan" ? "apartment" : ""),
    tenure: wish.tenure || "either",
    areas: wish.areas,
    budget_min: wish.priceLeast ?? null,
    budget_max: wish.priceMost ?? null,
    beds_min: wish.beds ?? null,
    beds_max: wish.bedsMost ?? null,
    size_min: wholeAmount(given.size_min ?? given.size_sqft) ?? null,
    size_max: wholeAmount(given.size_max) ?? null,
    completion_by: words(given, "completion_by", "handover_timeline", "timeline"),
    payment_plan_pref: words(given, "payment_plan_pref"),
    funding: words(given, "funding"),
    purpose: wish.aim,
    objective: words(given, "objective"),
    urgency: words(given, "urgency"),
    view_pref: words(given, "view_pref"),
    floor_pref: words(given, "floor_pref"),
    developers: texts(given.developers),
    projects: texts(given.projects),
    hard_constraints: texts(given.hard_constraints),
    preferences: texts(given.preferences),
    specifications_summary: words(given, "specifications_summary"),
    sourcing_conditions: words(given, "sourcing_conditions", "notes", "requirement", "brief"),
    draft_source: words(given, "draft_source", "requirement", "brief", "sourcing_conditions"),
  };
}

/** The same for a disposal. One that names a single price has it as both the asking price and the expectation. */
export function normalizeDisposalDraft(source: unknown = {}): DisposalMandate {
  const given = asRecord(source);
  return {
    asset_class: words(given, "asset_class", "property_type") || "residential",
    community: words(given, "community") || (texts(given.areas)[0] ?? ""),
    building: words(given, "building", "project"),
    unit_no: words(given, "unit_no"),
    plot_no: words(given, "plot_no"),
    beds: count(firstGiven(given, "beds", "bedrooms")),
    baths: count(given.baths),
    size_sqft: digits(given.size_sqft),
    ownership_details: words(given, "ownership_details"),
    title_deed_ref: words(given, "title_deed_ref"),
    asking_price_aed: digits(given.asking_price_aed ?? given.expectation_aed),
    expectation_aed: digits(given.expectation_aed ?? given.asking_price_aed),
    disposal_timeline: words(given, "disposal_timeline"),
    marketing_preferences: words(given, "marketing_preferences") || MARKETING_CHANNEL_OPTIONS[0],
    notes: words(given, "notes"),
    deed_node_id: words(given, "deed_node_id"),
  };
}

const normalisers: { [Type in MandateType]: (source?: unknown) => MandateDrafts[Type] } = {
  purchase: normalizePurchaseDraft,
  disposal: normalizeDisposalDraft,
};

const saysSomething = (value: unknown) => (Array.isArray(value) ? value.length > 0 : isGiven(value));

/** The members of a draft that say something. */
export const filledIn = (draft: object = {}): ReplyRecord =>
  Object.fromEntries(Object.entries(draft).filter(([, value]) => saysSomething(value)));

const PRICES = ["asking_price_aed", "expectation_aed"];

/**
 * A draft with what is said now on top. An empty value wipes nothing that the member has typed, and neither does what
 * the normalisers add by themselves.
 */
export function draftWith<Type extends MandateType>(type: Type, draft: unknown, said: unknown): MandateDrafts[Type] {
  const normalize = normalisers[type];
  const given = asRecord(said);
  const kept = asRecord(normalize(draft));
  const unsaid = asRecord(normalize());
  const hasTwoPrices = kept.asking_price_aed !== kept.expectation_aed;
  const counts = ([name, value]: [string, unknown]) => {
    if (!saysSomething(value)) return false;
    if (saysSomething(given[name])) return true;
    // It comes from a member of another name, or from the normaliser alone.
    const isOtherPrice = hasTwoPrices && PRICES.includes(name);
    return value !== unsaid[name] && !isOtherPrice;
  };
  return normalize({ ...kept, ...Object.fromEntries(Object.entries(normalize(said)).filter(counts)) });
}

/** What the forms ask for, as far as the House keeps it as it was written. */
const TERMS = {
  purchase: [
    ...["property_type", "tenure", "areas", "budget_min", "budget_max", "beds_min", "size_min"],
    ...["completion_by", "funding", "payment_plan_pref", "sourcing_conditions"],
  ],
  disposal: [
    ...["community", "building", "unit_no", "size_sqft", "asking_price_aed", "expectation_aed"],
    ...["ownership_details", "title_deed_ref", "disposal_timeline", "marketing_preferences", "notes"],
  ],
} satisfies Record<MandateType, string[]>;

/** Whether the House has other terms on record than the member has typed, or lacks some. A receipt needn't tell any. */
export function hasOtherTerms(type: MandateType, typed: unknown, recorded: unknown): boolean {
  const normalize = normalisers[type];
  const [own, kept] = [asRecord(typed), asRecord(recorded)];
  const [ownTerms, keptTerms] = [asRecord(normalize(own)), asRecord(normalize(kept))];
  return TERMS[type].some(
    (term) =>
      saysSomething(own[term]) &&
      kept[term] !== undefined &&
      !holdsAll({ [term]: keptTerms[term] }, { [term]: ownTerms[term] }),
  );
}
