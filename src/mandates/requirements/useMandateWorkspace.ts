import { useCallback, useEffect, useEffectEvent, useState, useSyncExternalStore } from "react";
import { useAction } from "../../session/actions/useAction";
import { useKeptText } from "../../session/keptText/useKeptText";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { replyFailureText } from "../../session/requests/replyFailure";
import { asNumber, asRecord, asText, firstId, isGiven, type ReplyRecord } from "../../session/requests/replyFields";
import { isSame } from "../../session/requests/sameFields";
import { hear, raise } from "../../shell/houseEvents";
import {
  getMandateDraft,
  isBeingWritten,
  type MandateDraftRecord,
  mandateDedupKey,
  newMandateDedupKey,
  touchMandate,
  upsertMandateDraft,
} from "../drafts/mandateDraftStore";
import { followRecords } from "../drafts/mandateNews";
import { beginMandateForm } from "../drafts/offerMandateCard";
import { clientMandates } from "../records/clientLists";
import { type MandateDocument, mandateDocument } from "../records/mandateDocuments";
import { draftWith, normalizeDisposalDraft, normalizePurchaseDraft } from "../records/mandateNormalisers";
import type { MandateDrafts, MandateType } from "../records/mandateRecords";
import { clientOffplan, type OffplanContract } from "../records/offplanHoldings";
import { isWithdrawn, MANDATE_LISTS } from "../records/recordedMandates";
import { disposalFacts } from "../sales/disposalIntent";
import { submitMandate } from "../submissions/mandateSubmissions";
import { disposalSubmission, formSubmission, type MandateSetting } from "../submissions/submissionBodies";
import { uploadVaultDocument } from "../submissions/vaultDocumentUpload";
import { withdrawnHere } from "./mandateStatusRequests";

export interface SubmittedMandate {
  id: string;
  type: MandateType;
  /** How many homes may fit. */
  matches: number;
}

const followDrafts = (changed: () => void) => hear("zq:mandate-draft-sync", changed);
const TYPES = ["purchase", "disposal"] as const;
const LEAST_BRIEF = 8;
/** Amounts and sizes of a record may have decimals, which no draft has. */
const whole = (value: unknown) => Math.round(asNumber(value) ?? 0) || "";

const refusals = {
  purchase: "The desk could not submit the Purchase Mandate just now.",
  disposal: "The desk could not submit the Disposal Mandate just now.",
};
const NOT_STRUCTURED = "The desk could not structure the mandate just now.";

interface Written<Type extends MandateType> {
  draft: MandateDrafts[Type];
  docs: readonly MandateDocument[];
}

interface WorkspaceSetting {
  clientId: string;
  /** The conversation beside it, "" for none: its own id, until the House has opened it. */
  thread: string;
  /** The House's id of that conversation, once it has one. */
  conversationId: string;
  mode: MandateType;
  /** The member's words that have opened its form, and which request for it that was. */
  words: string;
  seq: number;
}

/** The requests whose words were read: a view that comes back has its request still. */
const heardRequests = new Set<number>();

/**
 * The mandate that a client is writing, beside those on record. The draft lies in the store that the conversation's
 * card shares; this keeps no copy.
 */
export function useMandateWorkspace({ clientId, conversationId, mode, words, seq, ...beside }: WorkspaceSetting) {
  const thread = beside.thread || clientId || "session";
  const held = useHouseRecords(clientOffplan, clientId || null).answer?.contracts ?? [];
  const [brief, setBrief] = useKeptText(`mandate brief ${clientId}`);
  const [submitted, setSubmitted] = useState<SubmittedMandate | null>(null);
  const structuring = useAction();
  const uploading = useAction();
  const submitting = useAction();

  /** The conversation whose mandate each form has shown last. */
  const [places, setPlaces] = useState({ purchase: thread, disposal: thread });
  /** What is being written stays on screen when the member goes to a conversation without a draft of its own. */
  const placeOf = (type: MandateType) => {
    const [own, shown] = [thread, places[type]].map((place) => getMandateDraft(mandateDedupKey(type, place)));
    return own?.status !== "draft" && isBeingWritten(shown ?? null) ? places[type] : thread;
  };
  const left = TYPES.find((type) => placeOf(type) !== places[type]);
  if (left) setPlaces({ ...places, [left]: thread });
  const keyShown = (type: MandateType) => mandateDedupKey(type, placeOf(type));
  const recordOf = (type: MandateType) => getMandateDraft(keyShown(type));
  useSyncExternalStore(followDrafts, () => recordOf(mode));

  /** A mandate as it is being written now, also after a wait. */
  function written<Type extends MandateType>(type: Type, record = recordOf(type)): Written<Type> {
    const normalize = type === "purchase" ? normalizePurchaseDraft : normalizeDisposalDraft;
    // What the House has on record begins no other. What is kept isn't read anew: what was emptied would fill again.
    const kept = record?.status === "confirmed" ? undefined : record;
    return { draft: { ...normalize(), ...kept?.draft } as MandateDrafts[Type], docs: kept?.docs ?? [] };
  }

  /** Where the next change goes: a mandate that is over isn't written on, another one begins. */
  function keyToWrite(type: MandateType): string {
    const record = recordOf(type);
    if (!record || record.status === "confirmed") {
      setSubmitted(null);
      const key = newMandateDedupKey(type, thread);
      // A brief alone is a mandate, too.
      upsertMandateDraft(key, written(type, record));
      return key;
    }
    const { dedup_key } = record;
    touchMandate(type, thread, dedup_key);
    // Its card was dismissed, and the member goes on with it here.
    if (record.status === "dismissed") upsertMandateDraft(dedup_key, { status: "draft", shared: undefined });
    return dedup_key;
  }

  function write(type: MandateType, changed: { draft?: object; docs?: readonly MandateDocument[] }): void {
    const { draft, docs } = written(type);
    const before = asRecord(draft);
    // "Structure" and "prefill" give the whole form; the member's own is what changes by it.
    const typed = Object.entries(changed.draft ?? {}).filter(([name, value]) => !isSame(value, before[name]));
    upsertMandateDraft(keyToWrite(type), {
      mandate_type: type,
      draft,
      ...(typed.length > 0 && { typed: Object.fromEntries(typed) }),
      docs: changed.docs ?? docs,
    });
  }

  function addDocument(type: MandateType, given: unknown): void {
    const document = mandateDocument(given);
    const { docs } = written(type);
    if (document && !docs.some(({ id }) => id === document.id)) write(type, { docs: [...docs, document] });
  }

  /** A document joins the mandate that it was chosen for, whichever is being written by then. */
  const upload = (type: MandateType, file: File) => {
    const key = keyShown(type);
    uploading.run(async () => {
      const filed = await uploadVaultDocument(file);
      const left = getMandateDraft(key);
      if (!left || left.status === "confirmed" || key === keyShown(type)) addDocument(type, filed);
      else upsertMandateDraft(key, { docs: [...left.docs.filter(({ id }) => id !== filed.id), filed] });
      return undefined;
    }, "Document could not be uploaded to your Vault.");
  };

  /** Follows the House's list. What is being written, and was withdrawn elsewhere, goes on as another mandate. */
  function follow(type: MandateType, rows: readonly ReplyRecord[]): void {
    const given = recordOf(type);
    followRecords(type, rows);
    if (given?.status !== "draft" || !isWithdrawn(type, rows, given.dedup_key)) return;
    if (withdrawnHere.has(getMandateDraft(given.dedup_key)?.entity_id ?? "")) return;
    const { draft, docs, typed, saved } = given;
    upsertMandateDraft(given.dedup_key, { rest: undefined });
    upsertMandateDraft(newMandateDedupKey(type, thread), { draft, docs, typed, saved });
  }

  /** Begins another mandate, with what the last one was sent without. */
  function beginNext(type: MandateType): void {
    const last = recordOf(type);
    const key = newMandateDedupKey(type, thread);
    if (!last?.rest) return;
    upsertMandateDraft(key, last.rest);
    upsertMandateDraft(last.dedup_key, { rest: undefined });
  }

  const hearWords = useEffectEvent(async () => {
    // What was asked for before is done: this asks for another one.
    setSubmitted((now) => (now?.type === mode ? null : now));
    clearErrors();
    const rows = await MANDATE_LISTS.purchase.read(clientId).catch(() => null);
    followRecords("purchase", rows ?? []);
    const offer = { type: "purchase", text: words, thread: { id: thread }, clientId, rows } as const;
    if (beginMandateForm(offer, recordOf("purchase"))) setSubmitted(null);
    else if (!isBeingWritten(recordOf("purchase"))) beginNext("purchase");
  });
  useEffect(() => {
    if (!words || heardRequests.has(seq)) return;
    heardRequests.add(seq);
    void hearWords();
  }, [words, seq]);

  // What the form shows is on record: from here, from its card or the list below, or by an answer that was lost.
  const hearRecorded = useEffectEvent(({ dedup_key, entity_id: id, mandate_type: type, draft }: MandateDraftRecord) => {
    if (dedup_key !== keyShown(type)) return;
    submitting.clear();
    setSubmitted((now) => (now?.id === id ? now : { id, type, matches: 0 }));
    setBrief((text) => (Object.values(draft).includes(text.trim()) ? "" : text));
  });
  useEffect(
    () =>
      hear("zq:mandate-draft-sync", ({ record }) => {
        if (record.status === "confirmed" && (record.sent ?? record.saved)) hearRecorded(record);
      }),
    [],
  );
  const hearList = useEffectEvent(follow);
  useEffect(() => {
    if (!clientId) return;
    const stops = TYPES.map((type) => {
      const look = () => hearList(type, MANDATE_LISTS[type].known(clientId).answer ?? []);
      look();
      return MANDATE_LISTS[type].follow(clientId, look);
    });
    return () => {
      for (const stop of stops) stop();
    };
  }, [clientId]);

  const reload = useCallback(async () => {
    const lists = [...Object.values(MANDATE_LISTS), clientMandates];
    await Promise.all(lists.map((list) => list.refresh(clientId)));
  }, [clientId]);

  const bodyOf = {
    purchase: (setting: MandateSetting, autoActivate: boolean) =>
      formSubmission(written("purchase", getMandateDraft(setting.dedupKey)).draft, setting, brief.trim(), autoActivate),
    disposal(setting: MandateSetting) {
      const { draft } = written("disposal", getMandateDraft(setting.dedupKey));
      return disposalSubmission({ ...draft, notes: draft.notes.trim() || brief.trim() }, setting);
    },
  };

  const submit = (type: MandateType, autoActivate = true) =>
    submitting.run(async () => {
      let dedupKey = keyToWrite(type);
      // The answer to an earlier press may have been lost.
      const rows = await MANDATE_LISTS[type].read(clientId).catch(() => []);
      follow(type, rows);
      if (isWithdrawn(type, rows, dedupKey)) dedupKey = keyShown(type);
      const record = getMandateDraft(dedupKey);
      if (record?.status === "confirmed") {
        setSubmitted((now) => now ?? { id: record.entity_id, type, matches: 0 });
        return undefined;
      }
      const setting = { dedupKey, clientId, conversationId, docs: record?.docs ?? [] };
      try {
        const recorded = await submitMandate(type, clientId, bodyOf[type](setting, autoActivate), refusals[type]);
        if (autoActivate) {
          setSubmitted({ id: firstId(recorded, "id"), type, matches: asNumber(recorded.matches_computed) ?? 0 });
          setBrief((text) => (text === brief ? "" : text));
        }
        if (type === "disposal") raise("zq:disposals-updated", recorded);
        raise("zq:mandates-updated", { record: recorded, mandate_type: type });
        await reload();
      } catch (failure) {
        await reload();
        const left = getMandateDraft(dedupKey);
        // Its answer may be lost, while the House has it.
        if (autoActivate ? left?.status !== "confirmed" : record?.entity_id || !left?.entity_id) throw failure;
      }
      return undefined;
    }, refusals[type]);

  async function askForDraft(text: string): Promise<ReplyRecord> {
    try {
      const reply = await askHouse("/client/requirements/draft", {
        body: { text },
        repeatable: true,
        otherwise: () => NOT_STRUCTURED,
      });
      return asRecord(asRecord(reply).draft);
    } catch (failure) {
      if (!(failure instanceof HouseRefusal && failure.status)) throw failure;
      throw new Error(replyFailureText(failure.reply, NOT_STRUCTURED, ["detail", "message"]));
    }
  }

  /** Fills the form from what the member has written in their own words. */
  const structure = (type: MandateType) =>
    structuring.run(async () => {
      const text = brief.trim();
      setSubmitted(null);
      if (type === "purchase") {
        const said = await askForDraft(text);
        // As it is by now: the member may have gone on typing.
        const { draft } = written("purchase");
        write(type, {
          draft: {
            ...draftWith(type, draft, { ...said, sourcing_conditions: "" }),
            sourcing_conditions: draft.sourcing_conditions || text,
            draft_source: asText(said.draft_source) || text,
          },
        });
      } else {
        const { draft } = written(type);
        write(type, { draft: { ...draftWith(type, draft, disposalFacts(text)), notes: draft.notes || text } });
      }
      return undefined;
    }, NOT_STRUCTURED);

  const record = recordOf(mode);
  const savedAs = record && record.status !== "confirmed" ? record.entity_id : "";
  const isDone = record?.status === "confirmed" || savedAs !== "" || (!!record?.saved && !isBeingWritten(record));
  const now = { purchase: written("purchase"), disposal: written("disposal") };
  const { areas, budget_max, sourcing_conditions } = now.purchase.draft;
  const { community, title_deed_ref, deed_node_id } = now.disposal.draft;
  const ready = {
    purchase:
      isGiven(budget_max) || areas.length > 0 || (sourcing_conditions.trim() || brief.trim()).length >= LEAST_BRIEF,
    disposal:
      Boolean(community.trim()) && Boolean(title_deed_ref.trim() || deed_node_id || now.disposal.docs.length > 0),
  };
  /** Errors that were told of one mandate aren't another's. */
  const clearErrors = () => {
    for (const action of [structuring, uploading, submitting]) action.clear();
  };

  /** Makes room for another mandate beside what the House has; one that is still being written stays. */
  function begin(): void {
    setSubmitted(null);
    clearErrors();
    if (!isDone) return;
    beginNext(mode);
    setBrief("");
  }

  return {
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
    /** The House's reference, where it keeps this one as a draft. */
    savedAs,
    /** What is written here is on the House's list: "new" means another one. */
    isDone,
    /** The House has this one on record: there is nothing to write. */
    isRecorded: record?.status === "confirmed",
    clearErrors,
    change: (draft: object) => write(mode, { draft }),
    addDocument: (document: unknown) => addDocument(mode, document),
    removeDocument: (id: string) => {
      const { docs, draft } = written(mode);
      const isDeed = asRecord(draft).deed_node_id === id;
      write(mode, { docs: docs.filter((each) => each.id !== id), draft: isDeed ? { deed_node_id: "" } : {} });
    },
    upload: (file: File) => upload(mode, file),
    prefill: ({ community: place, project_name, unit_number, size_sqft, ...worth }: OffplanContract) =>
      write("disposal", {
        draft: draftWith("disposal", written("disposal").draft, {
          community: place,
          building: project_name,
          unit_no: unit_number,
          size_sqft: whole(size_sqft),
          asking_price_aed: whole(worth.current_valuation_aed || worth.purchase_price_aed),
        }),
      }),
    structure: () => structure(mode),
    submit: (autoActivate?: boolean) => submit(mode, autoActivate),
    begin,
  };
}
export type MandateWorkspaceState = ReturnType<typeof useMandateWorkspace>;
