import { createEmptyCorporateBrief } from "../../src/corporate/brief/sanitizeCorporateBrief";
import { findSeatByCode } from "../accounts";
import type { Store } from "../store";
import { projects, saveDraft } from "./projects";
import { proposals } from "./proposals";
import { payments, quotes } from "./quotes";

/** The first client has a portal for their family office built, and a second project half told. */
export function seedCorporate(store: Store): void {
  const layla = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  if (!layla) return;
  const portal = createEmptyCorporateBrief({
    title: "Family office reporting portal",
    workflow_stage: "submitted",
    division: "Dravelin Engineering",
    business_type: "Family office",
    objective: "One place for the family's holdings, valuations and papers",
    users: "Six family members and two advisers",
    timeline: "Five months",
    budget: "AED 600,000",
    completeness: 85,
  });
  projects.change(store, saveDraft(store, layla, { blueprint: portal }).id, { status: "accepted" });
  const boats = createEmptyCorporateBrief({
    title: "Booking of the family's boats",
    workflow_stage: "requirements",
    division: "Dravelin Engineering",
    objective: "Let guests book the boats without a call",
    users: "About 200 guests",
    unanswered_questions: ["When should it be in use?", "What may it cost?"],
    completeness: 20,
  });
  saveDraft(store, layla, { blueprint: boats });

  const { account_id } = layla;
  const { title } = portal;
  const [currency, half] = ["AED", 28_500_000];
  proposals.create(store, {
    account_id,
    title,
    body: "A private portal on the family's own servers, delivered in two stages.",
    status: "accepted",
    fields: { fee: "AED 570,000", timeline: "Five months" },
  });
  const [first, second] = ["On acceptance", "On delivery"];
  const quote = quotes.create(store, {
    account_id,
    title,
    status: "accepted",
    currency,
    line_items: [{ description: "Design, build and handover", amount_minor: 54_285_714 }],
    subtotal_minor: 54_285_714,
    tax_label: "VAT 5%",
    tax_minor: 2_714_286,
    total_minor: 2 * half,
    terms: "milestone",
    schedule: [first, second].map((label) => ({ label, amount_minor: half })),
  });
  const tranche = { account_id, quote_id: quote.id, currency, amount_minor: half };
  payments.create(store, { ...tranche, sequence: 1, label: first, status: "paid" });
  payments.create(store, { ...tranche, sequence: 2, label: second, status: "due" });
}
