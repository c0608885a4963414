import { areasIn } from "../../chat/intents/homeWish";
import { fetchFromHouse, maybeTaken } from "../../session/requests/askHouse";
import { replyFailureText } from "../../session/requests/replyFailure";
import { asNumber, asText, firstId, isGiven, type ReplyRecord, readReply } from "../../session/requests/replyFields";
import { mandateCardDocuments } from "../drafts/mandateCard";
import { confirmMandateDraft, getMandateDraft, upsertMandateDraft } from "../drafts/mandateDraftStore";
import type { MandateDocument } from "../records/mandateDocuments";
import { draftWith, hasOtherTerms } from "../records/mandateNormalisers";
import type { DisposalMandate, MandateType, PurchaseRequirement } from "../records/mandateRecords";
import { goingOn, isSavedDraft, MANDATE_LISTS, onSaleAlready, papersOf, saleOf } from "../records/recordedMandates";

/** A mandate as its type and what the member has said of it so far. */
export type MandateInWords =
  { type: "purchase"; draft: PurchaseRequirement } | { type: "disposal"; draft: DisposalMandate };

/** Whose mandate it is, and what goes with it. */
interface MandateSetting {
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

function requirementSubmission(draft: PurchaseRequirement, setting: MandateSetting): ReplyRecord {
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

export function disposalSubmission(draft: DisposalMandate, setting: MandateSetting): ReplyRecord {
  const text = (name: keyof DisposalMandate) => String(draft[name] ?? "").trim();
  const figure = (name: keyof DisposalMandate) => {
    const digits = text(name).replace(/\D/g, "");
    return digits ? Number(digits) : undefined;
  };
  const ids = idsOf(setting);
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

const routes = {
  purchase: { path: "/client/requirements", name: "Purchase Mandate" },
  disposal: { path: "/client/disposals", name: "Disposal Mandate" },
};

/** Whether this tab has sent what is written under a key. What the House has under any other is another mandate. */
export const wasSentHere = (dedupKey: string): boolean => getMandateDraft(dedupKey)?.sent !== undefined;

/** Whether the House keeps another mandate under a key than the one that is being written on this page. */
export const isKeyTaken = (dedupKey: string, rows: readonly ReplyRecord[] = []): boolean =>
  !wasSentHere(dedupKey) &&
  rows.some((row) => row.dedup_key === dedupKey && firstId(row, "id") !== getMandateDraft(dedupKey)?.entity_id);

/** Brings the page's drafts to what the House has under their keys by now; `rows` are its list of their type. */
export function followRecords(type: MandateType, rows: readonly ReplyRecord[]): void {
  for (const row of rows) {
    const dedupKey = asText(row.dedup_key);
    const id = firstId(row, "id");
    const kept = getMandateDraft(dedupKey);
    if (!kept || kept.status === "confirmed") continue;
    // A copy of this tab may have sent it.
    const sent = kept.sent ?? (kept.typed && !hasOtherTerms(type, kept.draft, row) ? kept : undefined);
    const isOwn = sent !== undefined || kept.entity_id === id;
    if (!isSavedDraft(row)) {
      // Its answer was lost, or a draft of it was activated elsewhere.
      const draft = draftWith(type, kept.draft, row);
      if (isOwn) confirmMandateDraft(kept, { draft, sent, entity_id: id });
    } else if (kept.entity_id !== id) {
      // After a reload only the House knows what it was saved with.
      const saved = { draft: draftWith(type, {}, row), docs: documentsOf(row, kept.docs), typed: undefined };
      upsertMandateDraft(dedupKey, { ...(!isOwn && saved), entity_id: id });
    }
  }
}

const documentsOf = ({ doc_node_ids }: ReplyRecord, known: readonly MandateDocument[]): MandateDocument[] =>
  mandateCardDocuments({ data: { doc_node_ids } }).map(
    (document) => known.find(({ id }) => id === document.id) ?? document,
  );

/** A home can be given for sale by several cards and forms, each with a key of its own. */
async function refuseSecondSale(clientId: string, submission: ReplyRecord): Promise<void> {
  const { disposal } = MANDATE_LISTS;
  const rows = await disposal.read(clientId).catch(() => disposal.known(clientId).answer);
  const others = goingOn(rows).filter(({ dedup_key }) => dedup_key !== submission.dedup_key);
  const known = saleOf(others, { papers: papersOf(submission), deedRef: asText(submission.title_deed_ref) });
  if (known) throw new Error(onSaleAlready(known));
}

/** Has the House record a mandate of this client. Answers its record, which counts only with an id. */
export async function recordMandate(
  type: keyof typeof routes,
  clientId: string,
  submission: ReplyRecord,
  otherwise?: string,
): Promise<ReplyRecord> {
  const written = getMandateDraft(asText(submission.dedup_key));
  if (written) upsertMandateDraft(written.dedup_key, { sent: { draft: written.draft, docs: written.docs } });
  if (type === "disposal") await refuseSecondSale(clientId, submission);
  const { path, name } = routes[type];
  const reply = await fetchFromHouse(path, {
    body: submission,
    otherwise: (status) => otherwise ?? `${name} could not be submitted (${status}).`,
  });
  const recorded = await readReply(reply);
  if (firstId(recorded, "id")) return recorded;
  const words = replyFailureText(recorded, "", ["detail", "detail.detail", "message"]);
  throw words ? new Error(words) : maybeTaken();
}

/**
 * Submits a mandate card and marks its draft as confirmed. Fails with what the member can read: a `MandateLack` when
 * nothing was sent.
 */
export async function submitMandateCard(mandate: MandateInWords, setting: MandateSetting): Promise<ReplyRecord> {
  const { type, draft } = mandate;
  const submission = type === "purchase" ? requirementSubmission(draft, setting) : disposalSubmission(draft, setting);
  const receipt = await recordMandate(type, setting.clientId, submission);
  const id = firstId(receipt, "id");
  // The receipt needn't say on which terms: another window may have submitted this card before, with others.
  const rows = await MANDATE_LISTS[type].read(setting.clientId).catch(() => []);
  const recorded = rows.find((row) => firstId(row, "id") === id) ?? receipt;
  upsertMandateDraft(setting.dedupKey, {
    mandate_type: type,
    // A mandate that was recorded under its key before comes back as it was then.
    draft: draftWith(type, draft, recorded),
    docs: [...setting.docs],
    status: "confirmed",
    entity_id: firstId(recorded, "id"),
  });
  return recorded;
}
