/* What a member does with a project wherever one is shown. The terminal loads it at its start: what only the Private
   Office's own screens do stands in `projectChoices.ts`. */

import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { askHouse, unlessTaken } from "../../session/requests/askHouse";
import { failureText } from "../../session/requests/replyFailure";
import { asRecord, firstId } from "../../session/requests/replyFields";
import { isSame } from "../../session/requests/sameFields";
import { tabStorage } from "../../shell/browserStorage";
import { closeOpenEditors } from "../blueprint/editors/openEditors";
import { mergeReplyBrief } from "../brief/mergeReplyBrief";
import { activeBlueprint, activeDraftId, type BlueprintRecord, dismissKeyOf, type SavedDraft } from "./blueprintStore";
import { type DraftRequest, discardCorporateDraft } from "./draftReceipts";
import { askDraft, endDraft, inTurn, knownDraft, newDraft, type ProjectDraft, saveSoon } from "./draftSaves";
import { WORKING_DRAFT } from "./draftUpdates";
import {
  contentOf,
  forgetDiscarded,
  knownDrafts,
  type ProjectDesk,
  readCurrentDraft,
  readDraft,
  savedDraftOf,
  showProject,
  tellDraftUpdate,
} from "./projectDesk";

/** Where the concierge notes the reminder that the member doesn't want. */
export const HOME_DISMISSED = "zq.dismissed.homeCorpDraft";

export const isWorthKeeping = ({ completeness, objective, services }: CorporateBrief) =>
  completeness > 0 || objective !== "" || services.length > 0;

/** A new conversation begins without a project; the saved draft can be taken up again. */
export function resetBlueprint(desk: ProjectDesk): void {
  desk.asked += 1;
  showProject(desk, null);
  desk.host.hide?.();
}

function takeUp(desk: ProjectDesk, { draft }: SavedDraft): void {
  desk.asked += 1;
  showProject(desk, draft);
  desk.host.conversation?.show(draft.wanted?.messages?.map((message) => ({ ...message })) ?? []);
}

/** Takes up the project under way, else the saved draft. */
export function resumeBlueprint(desk: ProjectDesk): void {
  const { store, host } = desk;
  store.dismiss("");
  const { blueprint, savedDraft, submittedId } = store.get();
  if (!blueprint && !savedDraft) return;
  host.reopenTab?.();
  // Never under the id of what was submitted, which must not change any more.
  if (savedDraft && (submittedId || !blueprint)) takeUp(desk, savedDraft);
  host.show();
}

/** Stops reminding the member of a draft, until it is another one. */
export function dismissBlueprint({ store }: ProjectDesk, key = ""): void {
  store.dismiss(key || dismissKeyOf(store.get()) || WORKING_DRAFT);
}

/**
 * Has the project on screen saved in a moment, with the conversation as it is by now: what the member has said of an
 * empty one is worth keeping, too.
 */
export function saveProjectSoon(desk: ProjectDesk): void {
  const { draft } = desk.store.get();
  const blueprint = activeBlueprint(desk.store.get());
  if (!draft || !blueprint) return;
  const content = contentOf(desk, blueprint);
  if (isWorthKeeping(blueprint) || content.messages?.some(({ who }) => who === "member")) saveSoon(draft, content);
}

/**
 * The member is in another conversation, whose own project takes the place of the last one's; absent where the
 * conversation doesn't tell it.
 */
export function enterConversation(desk: ProjectDesk, own: BlueprintRecord["draft"]): void {
  if (own === desk.store.get().draft) return;
  const draft = own?.end ? null : own;
  desk.asked += 1;
  showProject(desk, draft);
  if (!draft) return;
  desk.store.change({ savedDraft: savedDraftOf(draft) });
  if (!draft.wanted) void readCurrentDraft(desk, () => true);
}

/** Where a conversation doesn't tell its project, only one that says the same is taken for it. */
function draftAlike(desk: ProjectDesk, { title, objective }: CorporateBrief) {
  const [only, another] = knownDrafts(desk).filter(({ wanted }) => {
    const known = wanted?.blueprint;
    return known?.title === title && (!known.objective || !objective || known.objective === objective);
  });
  // A reload during the first save leaves two of one.
  return another && !isSame(another.wanted?.blueprint, only?.wanted?.blueprint) ? undefined : only;
}

/** A reply to `userText` has gone on with the project, or begun one. */
export function takeReplyBlueprint(desk: ProjectDesk, reply: CorporateBrief, userText = ""): void {
  const { store, host } = desk;
  const { draft, submittedId, project } = store.get();
  const saved = draft !== undefined ? undefined : draftAlike(desk, reply);
  const typed = saved?.wanted && mergeReplyBrief(reply, { previousBrief: saved.wanted.blueprint, userText });
  const blueprint = typed || reply;
  const own = (submittedId ? null : (draft ?? saved)) ?? newDraft(host.form);
  store.dismiss("");
  store.change({
    blueprint,
    draft: own,
    draftId: own.id,
    submittedId: null,
    ...(submittedId && { project: project + 1 }),
  });
  saveSoon(own, contentOf(desk, blueprint));
  store.change({ savedDraft: savedDraftOf(own) });
  host.reopenTab?.();
  tellDraftUpdate(desk, { draftId: own.id, blueprint, submitted: null });
}

function draftCalled({ store }: ProjectDesk, asked: string): ProjectDraft | undefined {
  const { draft: open, savedDraft } = store.get();
  const records = [open, savedDraft?.draft].filter((draft) => draft != null);
  return records.find(({ id }) => (id ?? WORKING_DRAFT) === asked) ?? knownDraft(asked);
}

/**
 * The draft that follows a discarded one. Neither its conversation, which the next save would end, nor whether it was
 * submitted is told along.
 */
async function readNextDraft(desk: ProjectDesk, told: unknown): Promise<ProjectDraft | null> {
  const id = firstId(asRecord(told), "id");
  return id ? readDraft(desk, await askDraft(id).catch(() => null)) : null;
}

/** Answers whether the House had the draft. */
async function discard(desk: ProjectDesk, asked: string, draft: ProjectDraft | undefined): Promise<boolean> {
  const { store, host } = desk;
  const otherwise = host.confirmsDiscard ? () => "" : undefined;
  const request: DraftRequest = async (path, options) => {
    const reply = await askHouse(path, { ...options, mayBeEmpty: !host.confirmsDiscard, otherwise });
    return host.confirmsDiscard ? reply : { ...asRecord(reply), ok: true };
  };
  // It may have got its id while it waited for its turn.
  const draftId = draft ? draft.id : asked === WORKING_DRAFT ? null : asked;
  const { next_draft } = await discardCorporateDraft({ request, draftId });
  if (draft) endDraft(draft);
  closeOpenEditors(draftId);
  const next = await readNextDraft(desk, next_draft);
  if (draft && store.get().draft === draft) {
    resetBlueprint(desk);
    host.conversation?.show([]);
  }
  store.change({ savedDraft: next && savedDraftOf(next) });
  const discardedId = draftId || WORKING_DRAFT;
  forgetDiscarded(store, discardedId);
  if (tabStorage.read(HOME_DISMISSED) === discardedId) tabStorage.remove(HOME_DISMISSED);
  const [id, blueprint] = [next?.id ?? null, next?.wanted?.blueprint ?? null];
  tellDraftUpdate(desk, { id, draftId: id, brief: blueprint, blueprint, discardedId, submitted: null });
  return draftId !== null;
}

/**
 * Discards a draft: the one under way when none is named, else the saved one. A second press doesn't reach the draft that
 * comes after it.
 */
export function discardBlueprintDraft(desk: ProjectDesk, draftId?: string): Promise<void> {
  const { store, host } = desk;
  const now = store.get();
  const id = draftId || activeDraftId(now) || (activeBlueprint(now) ? null : now.savedDraft?.id) || WORKING_DRAFT;
  if (desk.discarding) return desk.discarding;
  host.fail("");
  store.change({ discardingId: id });
  const draft = draftCalled(desk, id);
  desk.discarding = inTurn(() => discard(desk, id, draft))
    // Without one, it may still have another from before.
    .then((had) => (had ? undefined : readCurrentDraft(desk, () => true)))
    .catch((failure) => {
      const words = unlessTaken(failure, host.notDiscarded(failureText(failure, "")));
      // Without a line of its own for it, the view's button tells.
      host.progress?.(words);
      throw new Error(words);
    })
    .finally(() => {
      desk.discarding = null;
      store.change({ discardingId: null });
    });
  return desk.discarding;
}
