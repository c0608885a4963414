import { asList, asRecord, firstId, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import type { InlineCard } from "../../workspace/cards/inlineCard";
import { dedupKeyOf, fieldsOfCard, mandateOperation, withFields } from "../../workspace/cards/normalizeInlineCard";
import { type MandateDocument, mandateDocuments } from "../records/mandateDocuments";
import { normalizeDisposalDraft, normalizePurchaseDraft } from "../records/mandateNormalisers";
import { MANDATE_OPERATIONS, type MandateType } from "../records/mandateRecords";

/** Proposes a mandate in the conversation, to be completed and confirmed. */
export interface MandateCard extends InlineCard {
  mandate_card: true;
  mandate_type: MandateType;
  dedup_key: string;
  title: string;
  subtitle: string;
  /** The documents that go with it, under their givers' names. */
  docs: readonly unknown[];
  /** What the member had typed by then, for their other windows. */
  typed?: ReplyRecord;
  /** What they have called its home: the next words know it by that. */
  called?: string;
}

/** Whether a card of the conversation proposes a mandate. */
export const isMandateCard = (card: unknown): boolean => isRecord(card) && mandateOperation(card) !== "";

export const mandateCardType = (card: ReplyRecord): MandateType =>
  mandateOperation(card) === MANDATE_OPERATIONS.disposal ? "disposal" : "purchase";

/** The documents that a card brings: a list, be it empty, counts before mere ids. */
export function mandateCardDocuments(card: ReplyRecord): MandateDocument[] {
  if (Array.isArray(card.docs)) return mandateDocuments(card.docs);
  const ids = asList(fieldsOfCard(card).doc_node_ids);
  return mandateDocuments(ids.map((id) => ({ id, title: `Vault Document (${id})` })));
}

const TEXTS = {
  purchase: {
    title: "Purchase Mandate (Source & Acquire an Asset)",
    subtitle: "Review, edit, attach supporting Vault documents, and confirm to instruct Zorv Qent.",
  },
  disposal: {
    title: "Disposal Mandate (Sell / Dispose of an Asset)",
    subtitle: "Review, edit, attach Title Deed or Vault documents, and confirm to instruct Zorv Qent.",
  },
};

interface MandateCardParts {
  mandateType?: MandateType;
  dedupKey?: string;
  /** The conversation that it belongs to. */
  threadId?: string;
  /** What is known of the mandate, in whichever form. */
  prefill?: object;
  docs?: readonly unknown[];
}

export function buildMandateCard({
  mandateType = "purchase",
  dedupKey = "",
  threadId = "",
  prefill = {},
  docs = [],
}: MandateCardParts): MandateCard {
  const operation = MANDATE_OPERATIONS[mandateType];
  const draft = mandateType === "disposal" ? normalizeDisposalDraft(prefill) : normalizePurchaseDraft(prefill);
  const ids = [
    ...asList(asRecord(prefill).doc_node_ids).map((id) => firstId({ id }, "id")),
    ...mandateDocuments(docs).map(({ id }) => id),
  ];
  return {
    seq: Date.now() + Math.random(),
    card_type: "operation_confirmation",
    mandate_card: true,
    mandate_type: mandateType,
    operation_id: operation,
    capability_id: operation,
    tool_name: operation,
    dedup_key: dedupKey || dedupKeyOf(operation, threadId || "session") || "",
    ...(threadId && { thread_id: threadId }),
    target_desk: "real_estate_desk",
    ...TEXTS[mandateType],
    status: "pending_confirmation",
    missing_fields: [],
    ...withFields({ ...draft, doc_node_ids: [...new Set(ids.filter(Boolean))] }),
    docs,
  };
}
