import { useEffect, useEffectEvent, useState, useSyncExternalStore } from "react";
import { areasIn } from "../../chat/intents/homeWish";
import type { ClientProfile } from "../../session/clientProfile";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { failureText } from "../../session/requests/replyFailure";
import { asList, asRecord, asText, firstId, type ReplyRecord } from "../../session/requests/replyFields";
import { hear } from "../../shell/houseEvents";
import { exitAsksDuring } from "../../shell/leaveReasons";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { fieldsOfCard } from "../../workspace/cards/normalizeInlineCard";
import { mandateCardDocuments, mandateCardType } from "../drafts/mandateCard";
import {
  getMandateDraft,
  goOnWithMandate,
  plainMandateKey,
  touchMandate,
  upsertMandateDraft,
} from "../drafts/mandateDraftStore";
import { followRecords, mandateRecorded, takeStoredCard } from "../drafts/mandateNews";
import { type MandateDocument, mandateDocument } from "../records/mandateDocuments";
import { normalizeDisposalDraft, normalizePurchaseDraft } from "../records/mandateNormalisers";
import type { MandateType } from "../records/mandateRecords";
import { isWithdrawn, MANDATE_LISTS, recordedIn } from "../records/recordedMandates";
import { goingOn, knownThere, saleOf } from "../sales/salesOnRecord";
import { submitMandateCard } from "../submissions/mandateSubmissions";
import { type MandateInWords, MandateLack } from "../submissions/submissionBodies";
import { uploadVaultDocument } from "../submissions/vaultDocumentUpload";

export interface MandateCardHost {
  /** The concierge's own card, or one that the House has sent. */
  card: ReplyRecord;
  client: Pick<ClientProfile, "id">;
  /** "" when none. */
  activeConversationId: string;
  /** The House has recorded the mandate. */
  onConfirmed: (record: ReplyRecord, type: MandateType) => void;
}

const followDrafts = (onChange: () => void) => hear("zq:mandate-draft-sync", onChange);

/** The documents that a card brings, by their ids alone where it has no list of them. */
const cardDocuments = ({ docs, ...card }: ReplyRecord) =>
  mandateCardDocuments(asList(docs).length > 0 ? { ...card, docs } : card);

interface Problem {
  text: string;
  /** The field that lacks something. */
  field?: string;
}

/**
 * A mandate card's state. What the member has changed lies in the draft store, where the card and the mandate panel
 * share it; this view keeps no copy.
 */
export function useMandateCard({ card, client, activeConversationId, onConfirmed }: MandateCardHost) {
  const type = mandateCardType(card);
  const thread = firstId(card, "thread_id") || activeConversationId || client.id || "session";
  const dedupKey = asText(card.dedup_key) || plainMandateKey(type, thread);
  const kept = useSyncExternalStore(followDrafts, () => getMandateDraft(dedupKey));

  const [typedPlaces, setTypedPlaces] = useState("");
  const [problem, setProblem] = useState<Problem>({ text: "" });
  const [submit, submitting] = useSingleAction();
  const [upload, uploading] = useSingleAction();

  /** The card as it stands in the store now, also after a wait. */
  function current(): MandateInWords & { docs: readonly MandateDocument[] } {
    const record = getMandateDraft(dedupKey);
    const docs = record?.docs ?? cardDocuments(card);
    // What is kept isn't read anew with the card's fields: what the member has emptied would fill again.
    const fields = fieldsOfCard(card);
    return type === "disposal"
      ? { type, docs, draft: { ...normalizeDisposalDraft(fields), ...record?.draft } }
      : { type, docs, draft: { ...normalizePurchaseDraft(fields), ...record?.draft } };
  }
  const mandate = current();

  const isConfirmed = card.status === "confirmed" || kept?.status === "confirmed";
  const cardReference = firstId(card, "mandate_ref", "entity_id", "ref");
  const reference = (kept?.status === "confirmed" && kept.entity_id) || cardReference || kept?.entity_id || "";
  const list = MANDATE_LISTS[type];
  const { answer: rows } = useHouseRecords(list, client.id || null);
  const standing = isConfirmed ? "confirmed" : submitting ? "submitting" : "pending";
  const status = isWithdrawn(type, rows, isConfirmed ? reference : dedupKey) ? "withdrawn" : standing;

  const places = mandate.type === "purchase" ? mandate.draft.areas.join(", ") : "";
  // "Palm Jumeirah, " stays as it is typed, until the places change elsewhere.
  const locationText = areasIn(typedPlaces).join(", ") === places ? typedPlaces : places;

  function keep(changed: { typed?: ReplyRecord; draft?: object; docs?: readonly MandateDocument[] }): void {
    const { draft, docs } = current();
    touchMandate(type, thread, dedupKey);
    upsertMandateDraft(dedupKey, { mandate_type: type, docs, ...changed, draft: { ...draft, ...changed.draft } });
    setProblem((told) => (told.field ? { text: "" } : told));
  }

  function addDocument(given: unknown): void {
    const document = mandateDocument(given);
    const { docs } = current();
    if (document && !docs.some(({ id }) => id === document.id)) keep({ docs: [...docs, document] });
  }

  // Recorded before a reload, from the mandate panel, or by a submission whose answer was lost.
  const look = useEffectEvent(() => {
    // The older part of a conversation brings cards that nobody has read yet.
    if (!getMandateDraft(dedupKey)) takeStoredCard(card, thread);
    const wasSent = getMandateDraft(dedupKey)?.sent !== undefined;
    followRecords(type, rows ?? []);
    const own = recordedIn(rows ?? []).find(({ id, dedup_key }) =>
      dedup_key ? dedup_key === dedupKey : id === reference,
    );
    // The same home, given without a key: in the full form.
    const keyless = goingOn(rows).filter(({ dedup_key }) => !dedup_key);
    const { docs, draft } = current();
    const home = { papers: docs.map(({ id }) => id), deedRef: asText(asRecord(draft).title_deed_ref) };
    const found = own ?? saleOf(keyless, home);
    if (!found) return;
    mandateRecorded(type, dedupKey, found.record);
    if (wasSent) onConfirmed(found.record, type);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them asks for another look
  useEffect(() => {
    if (standing === "pending") look();
  }, [rows, reference, dedupKey, type, standing]);

  return {
    ...mandate,
    dedupKey,
    status,
    reference,
    locationText,
    otherTerms: kept?.differs ?? false,
    known: type === "disposal" ? knownThere(rows, { ...mandate.draft, called: kept?.called }) : "",
    problem,
    uploading,
    /** The member goes on with this one of the conversation's mandates. */
    goOn: () => goOnWithMandate(type, thread, dedupKey),
    change: (typed: ReplyRecord) => keep({ typed }),
    changePlaces(text: string): void {
      setTypedPlaces(text);
      keep({ typed: { areas: areasIn(text) } });
    },
    addDocument,
    removeDocument(id: string): void {
      const { docs, draft } = current();
      const left = docs.filter((document) => document.id !== id);
      const isDeed = "deed_node_id" in draft && draft.deed_node_id === id;
      keep({ docs: left, ...(isDeed && { typed: { deed_node_id: "" } }) });
    },
    upload: (file: File) =>
      upload(async () => {
        setProblem({ text: "" });
        try {
          addDocument(await uploadVaultDocument(file));
        } catch (failure) {
          setProblem({ text: failureText(failure, "Document could not be uploaded to your Vault.") });
        }
      }),
    submit: () =>
      submit(async () => {
        const { docs, ...words } = current();
        if (getMandateDraft(dedupKey)?.status === "confirmed") return;
        setProblem({ text: "" });
        try {
          const setting = { dedupKey, docs, clientId: client.id, conversationId: activeConversationId };
          onConfirmed(await exitAsksDuring(() => submitMandateCard(words, setting)), type);
        } catch (failure) {
          const field = failure instanceof MandateLack ? failure.field : undefined;
          if (!field) void list.refresh(client.id);
          setProblem({ text: failureText(failure, "The mandate could not be submitted."), field });
        }
      }),
  };
}

export type MandateCardState = ReturnType<typeof useMandateCard>;
