/*
 * Sends blueprint edits and discards to the House and brings the desk's store into line with the
 * outcome. Both exported functions hand their work to inTurn, so the project on screen may have
 * changed by the time it runs; after each reply the store's project is compared with the one noted
 * earlier before the open blueprint is touched. A save creates a draft first if none is known,
 * then patches it. Both paths end by telling the rest of the program through tellDraftUpdate.
 */
import type { CorporateBrief } from "../../../chat/corporatePrompts/corporateBrief";
import { createEmptyCorporateBrief } from "../../../corporate/brief/sanitizeCorporateBrief";
import { type BlueprintEdit, editBlueprint } from "../../../corporate/drafts/blueprintEdit";
import { BLUEPRINT_PATCH_FIELDS } from "../../../corporate/drafts/blueprintPatch";
import { activeDraftId, type BlueprintRecord } from "../../../corporate/drafts/blueprintStore";
import { DRAFT_NOT_CONFIRMED, discardCorporateDraft, draftPath } from "../../../corporate/drafts/draftReceipts";
import { WORKING_DRAFT } from "../../../corporate/drafts/draftUpdates";
import { askHouse } from "../../../session/askHouse";
import { failureText } from "../../../session/replyFailure";
import { asRecord, firstId, type ReplyRecord } from "../../../session/replyFields";
import {
  type BlueprintDesk,
  forgetDiscarded,
  inTurn,
  nothingUnderWay,
  readCurrentDraft,
  readSavedDraft,
  savedDraftOf,
  tellDraftUpdate,
} from "./savedBlueprint";

const ALWAYS_SENT: readonly string[] = ["user_edited_fields", "completeness"];
/**
 * The two names in ALWAYS_SENT are left out here because writeEdit adds them to every PATCH body
 * itself.
 */
const SENT: readonly string[] = [...BLUEPRINT_PATCH_FIELDS.filter((name) => !ALWAYS_SENT.includes(name)), "summary"];

const pick = (brief: CorporateBrief, names: readonly string[]): ReplyRecord =>
  Object.fromEntries(Object.entries(brief).filter(([name]) => names.includes(name)));

/** What the House gets of an edit: what its editor names, else everything. */
function sentFields([, details]: BlueprintEdit, isOfField: boolean, unsaved: readonly string[]): readonly string[] {
  const named = isOfField ? [] : Object.keys(asRecord(asRecord(details).patch));
  // A patch naming title while another changed field is still unsaved sends both. Names outside
  // SENT are dropped, and with no named field at all, as in an edit of a single field, the whole
  // of SENT goes.
  return named.length > 0 ? SENT.filter((name) => named.includes(name) || unsaved.includes(name)) : SENT;
}

async function createDraft(brief: CorporateBrief): Promise<string> {
  const { title, workflow_stage, completeness } = brief;
  const reply = await askHouse("/corporate/project-draft", {
    body: {
      title: title || "Corporate Project Draft",
      fields: brief,
      blueprint: brief,
      discovery_state: { workflow_stage, completeness },
    },
    otherwise: (status) => `Draft create failed (${status})`,
  });
  const id = firstId(asRecord(reply), "id");
  // Without an id there is nothing to patch, so the save stops here, before the store is given a
  // draft.
  if (!id) throw new Error(DRAFT_NOT_CONFIRMED);
  return id;
}

async function writeEdit({ store, surroundings }: BlueprintDesk, asked: BlueprintRecord, edit: BlueprintEdit) {
  const isSameProject = () => store.get().project === asked.project;
  // The member may have begun another project while this one waited for its turn.
  const before = isSameProject() ? store.get() : asked;
  // The open blueprint wins over the saved draft's, and an empty brief is the base when there is
  // neither.
  const base = before.blueprint ?? before.savedDraft?.blueprint ?? createEmptyCorporateBrief();
  const { brief, changed } = editBlueprint(base, ...edit);

  let draftId = before.draftId ?? before.savedDraft?.id;
  if (!draftId) {
    draftId = await createDraft(brief);
    // Stored before the PATCH: if that fails, the next save finds this id and doesn't create a
    // second draft.
    if (isSameProject()) store.change({ draftId });
  }
  const { user_edited_fields, completeness } = brief;
  // Also what the member wrote before and the House didn't take then.
  const unsaved = changed.filter((name) => user_edited_fields.includes(name));
  // An edit that starts with a string is a field and its value; otherwise it starts with a whole
  // brief.
  const fields = sentFields(edit, typeof edit[0] === "string", unsaved);
  await askHouse(draftPath(draftId), {
    method: "PATCH",
    body: { ...pick(brief, fields), user_edited_fields, completeness },
    mayBeEmpty: true,
    otherwise: (status) => `Blueprint save failed (${status})`,
  });

  const now = store.get();
  let saved = brief;
  if (isSameProject()) {
    // A reply may have gone on with it meanwhile: the change goes on top.
    if (now.blueprint && now.blueprint !== before.blueprint) {
      // Only the fields this edit changed are laid over the newer blueprint. If the edit changed
      // title and a reply replaced the rest meanwhile, the reply's other fields stay and title is
      // the member's.
      saved = editBlueprint(now.blueprint, { ...now.blueprint, ...pick(brief, changed), user_edited_fields }).brief;
    }
    store.change({ blueprint: saved, draftId, isDirty: false, savedDraft: savedDraftOf(saved, draftId) });
    surroundings.reopenTab();
  } else if (now.savedDraft === before.savedDraft) store.change({ savedDraft: savedDraftOf(brief, draftId) });
  const told = { id: draftId, draftId, brief: saved, blueprint: saved };
  tellDraftUpdate({ ...told, submitted: store.get().submittedId });
}

/** Saves a change of the blueprint: one field with its value, or the whole brief. Fails with words for the member. */
export function saveBlueprintDraft(desk: BlueprintDesk, ...edit: BlueprintEdit): Promise<void> {
  // Read before the wait, so that the edit stays with the project it was made in.
  const asked = desk.store.get();
  return inTurn(desk, () => writeEdit(desk, asked, edit));
}

const NOT_DISCARDED = "Unable to discard draft.";

async function discard(desk: BlueprintDesk): Promise<void> {
  const { store, surroundings } = desk;
  const asked = store.get();
  const draftId = activeDraftId(asked) ?? asked.savedDraft?.id;
  // Every refused request fails with the same words, which the catch below recognises so as not to
  // say them twice.
  const request = (path: string, options: { method: string; body?: object }) =>
    askHouse(path, { ...options, otherwise: () => NOT_DISCARDED });
  try {
    const { next_draft } = await discardCorporateDraft({ request, draftId });
    const next = readSavedDraft(next_draft);
    const now = store.get();
    // The open work is cleared only if it is still the project that was discarded; the saved draft
    // is replaced either way.
    if (now.project === asked.project) {
      store.change(nothingUnderWay(now));
      surroundings.hide();
    }
    store.change({ savedDraft: next });
    const discardedId = draftId || WORKING_DRAFT;
    forgetDiscarded(store, discardedId);
    const [id, blueprint] = [next?.id ?? null, next?.blueprint ?? null];
    tellDraftUpdate({ id, draftId: id, brief: blueprint, blueprint, discardedId, submitted: null });
    // The House may still have one from before.
    if (!draftId) await readCurrentDraft(desk, () => true);
  } catch (failure) {
    const reason = failureText(failure, "");
    // Another reason is put after the fixed sentence; with an empty one, trim removes the space
    // left over.
    surroundings.say(reason === NOT_DISCARDED ? reason : `${NOT_DISCARDED} ${reason}`.trim());
    throw failure;
  }
}

/** Discards the draft under way, else the saved one. A second press doesn't reach the draft that comes after it. */
export function discardBlueprintDraft(desk: BlueprintDesk): Promise<void> {
  // Presses during a discard share its promise. It is cleared after failure too, so that the
  // member can try again.
  desk.discarding ??= inTurn(desk, () => discard(desk)).finally(() => {
    desk.discarding = null;
  });
  return desk.discarding;
}
