import type { CorporateBrief } from "../../../chat/corporatePrompts/corporateBrief";
import { corporateBooks, OWN_OFFICE } from "../../../corporate/books/corporateBooks";
import { mergeReplyBrief } from "../../../corporate/brief/mergeReplyBrief";
import { sanitizeCorporateBrief } from "../../../corporate/brief/sanitizeCorporateBrief";
import {
  activeBlueprint,
  type BlueprintRecord,
  type BlueprintStore,
  createBlueprintStore,
  dismissKeyOf,
  type SavedDraft,
} from "../../../corporate/drafts/blueprintStore";
import { type CorporateDraftUpdate, WORKING_DRAFT } from "../../../corporate/drafts/draftUpdates";
import { askHouse } from "../../../session/askHouse";
import { asRecord, firstId, isRecord } from "../../../session/replyFields";
import { raise } from "../../../shell/houseEvents";

/** What the project moves around it. */
export interface BlueprintSurroundings {
  /** Puts the blueprint's tab back above the conversation. */
  reopenTab: () => void;
  /** Shows the blueprint beside the conversation. */
  show: () => void;
  /** Closes the panel, when the blueprint is in it. */
  hide: () => void;
  /** Says something in the conversation, as the House. */
  say: (text: string) => void;
}

/** The concierge's project at the Private Office. Its actions are plain functions that take it first. */
export interface BlueprintDesk {
  store: BlueprintStore;
  surroundings: BlueprintSurroundings;
  /** What is being written at the House: each change follows the last. */
  writing: Promise<unknown>;
  discarding: Promise<void> | null;
  submitting: boolean;
}

export const openBlueprintDesk = (surroundings: BlueprintSurroundings): BlueprintDesk => ({
  store: createBlueprintStore("zq.dismissed.homeCorpDraft"),
  surroundings,
  writing: Promise.resolve(),
  discarding: null,
  submitting: false,
});

/** Lets one write follow the last, whether or not that one came through. */
export function inTurn<Result>(desk: BlueprintDesk, write: () => Promise<Result>): Promise<Result> {
  const written = desk.writing.then(write);
  desk.writing = written.catch(() => {});
  return written;
}

const SOURCE_ID = "client-concierge";

/** Tells the other views that show the same project. */
export const tellDraftUpdate = (update: Omit<CorporateDraftUpdate, "sourceId">) =>
  raise("zq:corporate-draft-updated", { sourceId: SOURCE_ID, ...update });

export const savedDraftOf = (blueprint: CorporateBrief, id: string | null | undefined): SavedDraft => ({
  id: id || null,
  title: blueprint.title || "Saved project blueprint",
  completeness: blueprint.completeness,
  blueprint,
});

/** A draft as the House sends it; null when there is none. */
export function readSavedDraft(draft: unknown): SavedDraft | null {
  const { blueprint, ...members } = asRecord(draft);
  const brief = sanitizeCorporateBrief(blueprint, { previousBrief: blueprint });
  return brief && savedDraftOf(brief, firstId(members, "id"));
}

/** Offers the member's current draft again, unless they have gone on, or are at work on another, by the time it comes. */
export async function readCurrentDraft({ store }: BlueprintDesk, isCurrent: () => boolean): Promise<void> {
  const { savedDraft } = store.get();
  const found = readSavedDraft(await askHouse("/corporate/project-draft").catch(() => null));
  const now = store.get();
  if (found && isCurrent() && now.savedDraft === savedDraft && !activeBlueprint(now))
    store.change({ savedDraft: found });
}

/** Reads the member's saved draft and what the Private Office offers. What fails stays away. */
export async function readPrivateOffice(desk: BlueprintDesk, signal: AbortSignal): Promise<void> {
  const { store } = desk;
  const readCatalog = async () => {
    if (store.get().catalog) return;
    const catalog = await askHouse("/corporate/catalog", { signal }).catch(() => null);
    if (isRecord(catalog) && !signal.aborted) store.change({ catalog });
  };
  await Promise.all([readCurrentDraft(desk, () => !signal.aborted), readCatalog()]);
}

/** What comes after this is another project. */
export const nothingUnderWay = ({ project }: BlueprintRecord) => ({
  blueprint: null,
  draftId: null,
  submittedId: null,
  isDirty: false,
  project: project + 1,
  isBegunAnew: true,
});

/** A new conversation begins without a project; the saved draft can be taken up again. */
export function resetBlueprint({ store, surroundings }: BlueprintDesk): void {
  store.change(nothingUnderWay(store.get()));
  surroundings.hide();
}

/** Takes up the project under way, else the saved draft. */
export function resumeBlueprint({ store, surroundings }: BlueprintDesk): void {
  store.dismiss("");
  const { blueprint, draftId, submittedId, savedDraft, project } = store.get();
  if (!blueprint && !savedDraft) return;
  surroundings.reopenTab();
  const isOther = savedDraft && (submittedId || !blueprint);
  store.change({
    isDirty: false,
    isBegunAnew: false,
    ...(isOther
      ? // Never under the id of what was submitted, which must not change any more.
        { blueprint: savedDraft.blueprint, draftId: savedDraft.id, submittedId: null, project: project + 1 }
      : { draftId: draftId ?? savedDraft?.id ?? null }),
  });
  surroundings.show();
}

/** Stops reminding the member of a draft, until it is another one. */
export function dismissBlueprint({ store }: BlueprintDesk, key = ""): void {
  store.dismiss(key || dismissKeyOf(store.get()) || WORKING_DRAFT);
}

/** A reply to `userText` has gone on with the project, or begun one. */
export function takeReplyBlueprint({ store, surroundings }: BlueprintDesk, reply: CorporateBrief, userText = ""): void {
  const { blueprint: before, draftId, savedDraft, submittedId, isBegunAnew, project } = store.get();
  // A view that has just opened has only the saved draft to go on with. Any other project would overwrite it.
  const isSaved = !before && !isBegunAnew && savedDraft?.title === reply.title;
  const typed = isSaved && mergeReplyBrief(reply, { previousBrief: savedDraft.blueprint, userText });
  const blueprint = typed || reply;
  const id = submittedId ? null : (draftId ?? (before || isSaved ? savedDraft?.id : null) ?? null);
  store.dismiss("");
  store.change({
    blueprint,
    draftId: id,
    submittedId: null,
    isDirty: false,
    savedDraft: savedDraftOf(blueprint, id),
    ...(submittedId && { project: project + 1 }),
  });
  surroundings.reopenTab();
  tellDraftUpdate({ blueprint, submitted: null });
}

/** Keeps step with the other views that show a project. */
export function followDraftUpdate({ store }: BlueprintDesk, update: CorporateDraftUpdate): void {
  if (update.sourceId === SOURCE_ID) return;
  const now = store.get();
  const { submitted, discardedId, submittedClearSummary } = update;
  const blueprint = update.blueprint === undefined ? update.brief : update.blueprint;
  const draftId = update.draftId === undefined ? update.id : update.draftId;
  const changes: Partial<BlueprintRecord> = {};

  // Another project's submission doesn't end this one.
  if (submitted !== undefined && (!submitted || !now.draftId || now.draftId === submitted)) {
    changes.submittedId = submitted || null;
  }
  if (blueprint === null) changes.savedDraft = null;
  else if (blueprint) {
    const id = draftId === undefined ? now.savedDraft?.id : draftId;
    changes.savedDraft = savedDraftOf(blueprint, id);
  }

  const ownId = now.draftId ?? now.savedDraft?.id ?? WORKING_DRAFT;
  const isOtherDiscarded = Boolean(discardedId) && discardedId !== ownId;
  if (!submittedClearSummary && !isOtherDiscarded) {
    if (blueprint !== undefined && (now.blueprint || !blueprint)) changes.blueprint = blueprint;
    if (draftId !== undefined && (now.blueprint || blueprint === null)) changes.draftId = draftId || null;
  }
  if (now.draftId && changes.draftId !== undefined && changes.draftId !== now.draftId)
    changes.project = now.project + 1;
  store.change(changes);
  if (discardedId) forgetDiscarded(store, discardedId);
}

export function forgetDiscarded(store: BlueprintStore, draftId: string): void {
  store.dismiss("");
  corporateBooks.mandates.change(OWN_OFFICE, (mandates) =>
    mandates.filter((mandate) => firstId(mandate, "id") !== draftId),
  );
}
