import { useEffect, useEffectEvent, useState, useSyncExternalStore } from "react";
import { clientOffplan, type OffplanContract } from "../../portfolio/offplanHoldings";
import { askHouse, HouseRefusal } from "../../session/askHouse";
import { useHouseRecords } from "../../session/houseRecords";
import { replyFailureText } from "../../session/replyFailure";
import { asNumber, asRecord, asText, firstId, isGiven, type ReplyRecord } from "../../session/replyFields";
import { useAction } from "../../session/useAction";
import { useKeptText } from "../../session/useKeptText";
import { hear, raise } from "../../shell/houseEvents";
import { disposalFacts } from "../drafts/disposalIntent";
import { getMandateDraft, mandateDedupKey, newMandateDedupKey, upsertMandateDraft } from "../drafts/mandateDraftStore";
import { type MandateDocument, mandateDocument } from "../records/mandateDocuments";
import { draftWith, normalizeDisposalDraft, normalizePurchaseDraft } from "../records/mandateNormalisers";
import type { MandateDrafts, MandateType } from "../records/mandateRecords";
import { summarizeRequirement } from "../records/mandateSummaries";
import { MANDATE_LISTS } from "../records/recordedMandates";
import { disposalSubmission, isKeyTaken, recordMandate } from "../submissions/mandateSubmissions";
import { uploadVaultDocument } from "../submissions/vaultDocumentUpload";

export interface SubmittedMandate {
  id: string;
  type: MandateType;
  /** How many homes may fit. */
  matches: number;
}

const followDrafts = (changed: () => void) => hear("zq:mandate-draft-sync", changed);
const LEAST_BRIEF = 8;
/** Amounts and sizes of a record may have decimals, which no draft has. */
const whole = (value: unknown) => {
  const figure = asNumber(value);
  return figure ? Math.round(figure) : "";
};

const refusals = {
  purchase: "The desk could not submit the Purchase Mandate just now.",
  disposal: "The desk could not submit the Disposal Mandate just now.",
};
const NOT_STRUCTURED = "The desk could not structure the mandate just now.";

/** The members that say something. */
const present = (draft: object) =>
  Object.fromEntries(
    Object.entries(draft).filter(([, value]) => (Array.isArray(value) ? value.length > 0 : isGiven(value))),
  );

interface WorkspaceSetting {
  clientId: string;
  /** The House's id of the conversation beside it, "" for none. */
  conversationId: string;
  mode: MandateType;
}

/**
 * The mandates of a client: those on record, and the one that is being written. The draft lies in the store that the
 * conversation's card shares; this keeps no copy.
 */
export function useMandateWorkspace({ clientId, conversationId, mode }: WorkspaceSetting) {
  const thread = conversationId || clientId || "session";
  const lists = {
    purchase: useHouseRecords(MANDATE_LISTS.purchase, clientId || null, { anew: true }),
    disposal: useHouseRecords(MANDATE_LISTS.disposal, clientId || null, { anew: true }),
  };
  const held = useHouseRecords(clientOffplan, clientId || null).answer?.contracts ?? [];

  const recordOf = (type: MandateType) => getMandateDraft(mandateDedupKey(type, thread));
  useSyncExternalStore(followDrafts, () => recordOf(mode));
  const [brief, setBrief] = useKeptText(`mandate brief ${thread}`);
  const [submitted, setSubmitted] = useState<SubmittedMandate | null>(null);
  const [savedAs, setSavedAs] = useState("");
  /** Another key alone tells nobody. */
  const [, lookAgain] = useState(0);
  const structuring = useAction();
  const uploading = useAction();
  const submitting = useAction();

  /** A mandate as it is being written now, also after a wait. */
  function written<Type extends MandateType>(
    type: Type,
  ): { draft: MandateDrafts[Type]; docs: readonly MandateDocument[] } {
    const record = recordOf(type);
    const normalize = type === "purchase" ? normalizePurchaseDraft : normalizeDisposalDraft;
    // What is kept isn't read anew: what the member has emptied would fill again.
    return { draft: { ...normalize(), ...record?.draft } as MandateDrafts[Type], docs: record?.docs ?? [] };
  }

  const isTaken = (type: MandateType, key: string) =>
    getMandateDraft(key)?.status === "confirmed" || isKeyTaken(key, MANDATE_LISTS[type].known(clientId).answer);

  /** Where the next change goes: a mandate that the House has isn't written on, another one begins. */
  function keyToWrite(type: MandateType): string {
    const key = mandateDedupKey(type, thread);
    if (!isTaken(type, key)) return key;
    setSubmitted(null);
    setSavedAs("");
    return newMandateDedupKey(type, thread);
  }

  function write(type: MandateType, changed: { draft?: object; docs?: readonly MandateDocument[] }): void {
    const now = written(type);
    upsertMandateDraft(keyToWrite(type), {
      mandate_type: type,
      draft: { ...now.draft, ...changed.draft },
      docs: changed.docs ?? now.docs,
      status: "draft",
      entity_id: "",
    });
  }

  function addDocument(type: MandateType, given: unknown): void {
    const document = mandateDocument(given);
    const { docs } = written(type);
    if (document && !docs.some(({ id }) => id === document.id)) write(type, { docs: [...docs, document] });
  }

  // The card in the conversation has confirmed the mandate. What was on record before isn't news.
  const hearConfirmed = useEffectEvent((dedupKey: string, id: string, type: MandateType) => {
    const isOwn = dedupKey === mandateDedupKey(type, thread);
    const isKnown = MANDATE_LISTS[type].known(clientId).answer?.some((row) => firstId(row, "id") === id);
    if (isOwn && !isKnown) setSubmitted((now) => (now?.id === id ? now : { id, type, matches: 0 }));
  });
  useEffect(
    () =>
      hear("zq:mandate-draft-sync", ({ dedup_key, record }) => {
        if (record.status === "confirmed" && record.entity_id) {
          hearConfirmed(dedup_key, record.entity_id, record.mandate_type);
        }
      }),
    [],
  );

  const reload = async () => {
    await Promise.all(Object.values(MANDATE_LISTS).map((list) => list.refresh(clientId)));
  };

  /** The key to submit under. One that the House turns out to have moves the draft to a fresh one. */
  async function keyToSubmit(type: MandateType): Promise<string> {
    const key = mandateDedupKey(type, thread);
    const list = MANDATE_LISTS[type];
    const rows = list.known(clientId).answer ?? (await list.read(clientId).catch(() => undefined));
    if (!isKeyTaken(key, rows)) return key;
    const now = written(type);
    const fresh = newMandateDedupKey(type, thread);
    upsertMandateDraft(fresh, { mandate_type: type, ...now, status: "draft", entity_id: "" });
    return fresh;
  }

  function purchaseBody(key: string, autoActivate: boolean): ReplyRecord {
    const { draft, docs } = written("purchase");
    const said = present(draft);
    return {
      client_ref: clientId,
      auto_activate: autoActivate,
      dedup_key: key,
      ...(conversationId && { conversation_id: conversationId }),
      doc_node_ids: docs.map(({ id }) => id).filter(Boolean),
      ...said,
      draft_source: said.draft_source ?? (brief.trim() || draft.sourcing_conditions || summarizeRequirement(draft)),
    };
  }

  function disposalBody(key: string): ReplyRecord {
    const { draft, docs } = written("disposal");
    const notes = draft.notes.trim() || brief.trim();
    return disposalSubmission({ ...draft, notes }, { dedupKey: key, clientId, conversationId, docs });
  }

  const submit = (type: MandateType, autoActivate = true) =>
    submitting.run(async () => {
      const key = await keyToSubmit(type);
      const { draft, docs } = written(type);
      const body = type === "purchase" ? purchaseBody(key, autoActivate) : disposalBody(key);
      try {
        const recorded = await recordMandate(type, body, refusals[type]);
        const id = firstId(recorded, "id");
        if (autoActivate) {
          // Before the draft is written: its listeners look for it.
          setSubmitted({ id, type, matches: asNumber(recorded.matches_computed) ?? 0 });
          upsertMandateDraft(key, { mandate_type: type, draft, docs, status: "confirmed", entity_id: id });
          setBrief("");
          setSavedAs("");
        } else setSavedAs(id);
        if (type === "disposal") raise("zq:disposals-updated", recorded);
        raise("zq:mandates-updated", { record: recorded, mandate_type: type });
      } finally {
        // After a lost answer the list says whether the House has it.
        await MANDATE_LISTS[type].refresh(clientId);
      }
      return undefined;
    }, refusals[type]);

  async function structuredPurchase(text: string): Promise<object> {
    const { draft } = written("purchase");
    try {
      const reply = asRecord(
        await askHouse("/client/requirements/draft", { body: { text }, otherwise: () => NOT_STRUCTURED }),
      );
      const said = asRecord(reply.draft);
      return {
        ...draftWith("purchase", draft, { ...said, sourcing_conditions: "" }),
        sourcing_conditions: draft.sourcing_conditions || text,
        draft_source: asText(said.draft_source) || text,
      };
    } catch (failure) {
      if (!(failure instanceof HouseRefusal && failure.status)) throw failure;
      throw new Error(replyFailureText(failure.reply, NOT_STRUCTURED, ["detail", "message"]));
    }
  }

  /** Fills the form from what the member has written in their own words. */
  const structure = (type: MandateType) =>
    structuring.run(async () => {
      const text = brief.trim();
      if (type === "purchase") write(type, { draft: await structuredPurchase(text) });
      else {
        const { draft } = written(type);
        write(type, { draft: { ...draftWith(type, draft, disposalFacts(text)), notes: draft.notes || text } });
      }
      return undefined;
    }, NOT_STRUCTURED);

  const now = { purchase: written("purchase"), disposal: written("disposal") };
  const { areas, budget_max, sourcing_conditions } = now.purchase.draft;
  const { community, title_deed_ref, deed_node_id } = now.disposal.draft;
  const ready = {
    purchase:
      isGiven(budget_max) || areas.length > 0 || (sourcing_conditions.trim() || brief.trim()).length >= LEAST_BRIEF,
    disposal:
      Boolean(community.trim()) && Boolean(title_deed_ref.trim() || deed_node_id || now.disposal.docs.length > 0),
  };

  return {
    lists,
    held,
    reload,
    ...now[mode],
    ready: ready[mode],
    brief,
    setBrief,
    canStructure: brief.trim().length >= LEAST_BRIEF && !structuring.busy,
    structuring,
    uploading,
    submitting,
    submitted,
    savedAs,
    isConfirmed: recordOf(mode)?.status === "confirmed",
    change: (draft: object) => write(mode, { draft }),
    addDocument: (document: unknown) => addDocument(mode, document),
    removeDocument: (id: string) => {
      const { docs, draft } = written(mode);
      const isDeed = asRecord(draft).deed_node_id === id;
      write(mode, { docs: docs.filter((each) => each.id !== id), draft: isDeed ? { deed_node_id: "" } : {} });
    },
    upload: (file: File) => {
      // It joins the mandate that it was chosen for, whichever is on screen by then.
      const type = mode;
      uploading.run(async () => {
        addDocument(type, await uploadVaultDocument(file));
        return undefined;
      }, "Document could not be uploaded to your Vault.");
    },
    prefill: ({ community: place, project_name, unit_number, size_sqft, ...worth }: OffplanContract) =>
      write("disposal", {
        draft: draftWith("disposal", written("disposal").draft, {
          community: place,
          building: project_name,
          unit_no: unit_number,
          size_sqft: whole(size_sqft),
          asking_price_aed: whole(worth.current_valuation_aed ?? worth.purchase_price_aed),
        }),
      }),
    structure: () => structure(mode),
    submit: (autoActivate?: boolean) => submit(mode, autoActivate),
    /** Begins an empty mandate beside what is on record. */
    begin: () => {
      newMandateDedupKey(mode, thread);
      lookAgain((times) => times + 1);
      setSubmitted(null);
      setSavedAs("");
      setBrief("");
      for (const action of [structuring, uploading, submitting]) action.clear();
    },
  };
}
export type MandateWorkspaceState = ReturnType<typeof useMandateWorkspace>;
