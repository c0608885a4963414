import { areasIn } from "../../chat/intents/homeWish";
import { asNumber, isGiven, type ReplyRecord } from "../../session/requests/replyFields";
import type { MandateDocument } from "../records/mandateDocuments";
import { filledIn } from "../records/mandateNormalisers";
import type { DisposalMandate, PurchaseRequirement } from "../records/mandateRecords";
import { summarizeRequirement } from "../records/mandateSummaries";
import { papersAlong } from "../sales/homeNames";

/** A mandate as its type and what the member has said of it so far. */
export type MandateInWords =
  { type: "purchase"; draft: PurchaseRequirement } | { type: "disposal"; draft: DisposalMandate };

/** Whose mandate it is, and what goes with it. */
export interface MandateSetting {
  dedupKey: string;
  clientId: string;
  /** The conversation in which the mandate is given, "" when none. */
  conversationId: string;
  docs: readonly MandateDocument[];
}

/** A mandate that can't be sent yet. */
export class MandateLack extends Error {
  override readonly name = "MandateLack";

  constructor(
    message: string,
    /** The draft's field that would supply what is missing. */
    readonly field: string,
  ) {
    super(message);
  }
}

const idsOf = ({ docs }: MandateSetting) => docs.map(({ id }) => id).filter(Boolean);

/** The members that say something; 0 and "" say nothing. */
const said = (members: ReplyRecord) => Object.fromEntries(Object.entries(members).filter(([, value]) => value));

/** A purchase as its card shows it. */
export function cardSubmission(draft: PurchaseRequirement, setting: MandateSetting): ReplyRecord {
  const { beds_min, property_type, sourcing_conditions } = draft;
  const areas = areasIn(draft.areas.join(", "));
  const brief = draft.draft_source || sourcing_conditions;
  if (areas.length === 0 && !draft.budget_max && !(sourcing_conditions || draft.draft_source).trim()) {
    throw new MandateLack(
      "Please provide at least a preferred location, maximum budget, or acquisition instructions.",
      "areas",
    );
  }
  return {
    client_ref: setting.clientId,
    auto_activate: true,
    dedup_key: setting.dedupKey,
    tenure: draft.tenure || "either",
    areas,
    draft_source: brief || `${property_type || "Property"} in ${areas.join(", ") || "UAE"}`,
    doc_node_ids: idsOf(setting),
    // A studio has no bedroom, which says something.
    ...(isGiven(beds_min) && { beds_min: Number(beds_min) }),
    ...said({
      conversation_id: setting.conversationId,
      property_type,
      budget_min: draft.budget_min,
      budget_max: draft.budget_max,
      size_min: draft.size_min,
      completion_by: draft.completion_by,
      payment_plan_pref: draft.payment_plan_pref,
      funding: draft.funding,
      purpose: draft.purpose,
      objective: draft.objective,
      specifications_summary: draft.specifications_summary,
      sourcing_conditions,
    }),
  };
}

/** A purchase as its form has it, which asks for more than the card: all that is filled in. */
export function formSubmission(
  draft: PurchaseRequirement,
  setting: MandateSetting,
  brief: string,
  autoActivate: boolean,
): ReplyRecord {
  const filled = filledIn(draft);
  return {
    client_ref: setting.clientId,
    auto_activate: autoActivate,
    dedup_key: setting.dedupKey,
    ...said({ conversation_id: setting.conversationId }),
    doc_node_ids: idsOf(setting),
    ...filled,
    draft_source: filled.draft_source ?? (brief || draft.sourcing_conditions || summarizeRequirement(draft)),
  };
}

export function disposalSubmission(draft: DisposalMandate, setting: MandateSetting): ReplyRecord {
  const text = (name: keyof DisposalMandate) => String(draft[name] ?? "").trim();
  const figure = (name: keyof DisposalMandate) => {
    const digits = text(name).replace(/\D/g, "");
    return digits ? Number(digits) : undefined;
  };
  const ids = idsOf({ ...setting, docs: papersAlong(setting.docs, { ...draft }) });
  const deed = text("deed_node_id") || ids[0];
  if (!text("community")) throw new MandateLack("Please specify the property location / community.", "community");
  if (!text("title_deed_ref") && !deed) {
    throw new MandateLack(
      "Please provide a Title Deed reference or attach a Title Deed / supporting document from your Vault.",
      "title_deed_ref",
    );
  }
  return {
    asset_class: text("asset_class") || "residential",
    community: text("community"),
    // JSON leaves out what is undefined. "2 + 1" has two bedrooms, not 21.
    beds: asNumber(Number.parseFloat(text("beds"))),
    size_sqft: figure("size_sqft"),
    asking_price_aed: figure("asking_price_aed"),
    expectation_aed: figure("expectation_aed") ?? figure("asking_price_aed"),
    doc_node_ids: ids,
    dedup_key: setting.dedupKey,
    ...said({
      building: text("building"),
      unit_no: text("unit_no"),
      plot_no: text("plot_no"),
      ownership_details: text("ownership_details"),
      title_deed_ref: text("title_deed_ref"),
      disposal_timeline: text("disposal_timeline"),
      marketing_preferences: text("marketing_preferences"),
      notes: text("notes"),
      deed_node_id: deed,
      conversation_id: setting.conversationId,
    }),
  };
}
