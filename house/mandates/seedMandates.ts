/*
 * Gives one sample client a set of mandates to buy, of different ages and states. Each takes the
 * same steps as a filed form, from terms to wish to brief, and ends in recordMandate, but brings
 * its own history and date of creation. Nothing is recorded when the client's seat isn't found.
 */
import { findSeatByCode } from "../accounts";
import { isoIn, type Store } from "../store";
import { type Mandate, type MandateEvent, mandateClass, readPurchaseTerms, recordMandate } from "./mandates";
import { briefOf, wishOf } from "./purchaseBrief";

/**
 * The terms are typed loosely because readPurchaseTerms reads them, filling in the members left
 * out.
 */
type Draft = [status: Mandate["status"], daysAgo: number, terms: object];

/** One in every state of a mandate's life. */
const drafts: readonly Draft[] = [
  [
    "fulfilled",
    240,
    { property_type: "apartment", areas: ["Downtown Dubai"], beds_min: 2, budget_max: 4_500_000, tenure: "ready" },
  ],
  ["expired", 210, { property_type: "land", areas: ["Yas Island"], budget_max: 12_000_000 }],
  ["withdrawn", 80, { property_type: "commercial", areas: ["DIFC"], budget_max: 8_000_000, purpose: "investment" }],
  ["paused", 45, { property_type: "townhouse", areas: ["Arabian Ranches"], beds_min: 3, budget_max: 4_200_000 }],
  [
    "active",
    12,
    {
      property_type: "villa",
      areas: ["Dubai Hills Estate", "Arabian Ranches"],
      beds_min: 4,
      budget_min: 7_000_000,
      budget_max: 11_500_000,
      completion_by: "Within 6 months",
      funding: "cash",
      sourcing_conditions: "A garden that gets sun in the morning, and no road behind it.",
    },
  ],
  ["draft", 2, { property_type: "apartment", areas: ["Saadiyat Island"], beds_min: 0, budget_max: 2_000_000 }],
];

/**
 * What happened last to a mandate in each state. A draft has no entry, so its history stops at the
 * lodging.
 */
const actions: Partial<Record<Mandate["status"], Omit<MandateEvent, "ts">>> = {
  fulfilled: { action: "fulfilled", actor: "desk", note: "Opera Court 1102 is yours" },
  expired: { action: "expired", actor: "desk" },
  withdrawn: { action: "withdrawn", actor: "client" },
  paused: { action: "paused", actor: "client" },
  active: { action: "sourcing_began", actor: "desk" },
};

/** What the first client has asked the House to find. */
export function seedMandates(store: Store): void {
  const layla = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  if (!layla) return;
  for (const [status, daysAgo, given] of drafts) {
    const terms = readPurchaseTerms(given);
    const wish = wishOf(terms);
    const at = (days: number) => isoIn(-days * 24 * 60);
    const since = actions[status];
    // The key comes from the status, so two drafts with the same status would share one mandate.
    // It also means that seeding the same store again adds none. The events given here replace the
    // single one that recordMandate would write: the fulfilled mandate is lodged 240 days ago and
    // fulfilled 120 days ago.
    recordMandate(store, layla, {
      brief: briefOf(wish),
      cls: mandateClass(terms.property_type, terms.tenure),
      budget_max: terms.budget_max,
      areas: wish.areas,
      status,
      key: `opening ${status}`,
      terms,
      doc_node_ids: [],
      events: [
        { action: "lodged", actor: "client", ts: at(daysAgo) },
        ...(since ? [{ ...since, ts: at(daysAgo / 2) }] : []),
      ],
      created_at: at(daysAgo),
    });
  }
}
