/* What a member does with a project in the Private Office alone. It is loaded with that: the terminal's start must not
   import it, and has `projectActions.ts`. */

import { askHouse, askUnlessRefused } from "../../session/requests/askHouse";
import { failureText } from "../../session/requests/replyFailure";
import { asRecord, firstId, type ReplyRecord } from "../../session/requests/replyFields";
import { exitAsksDuring } from "../../shell/leaveReasons";
import { saveWrittenFields } from "../blueprint/editors/saveWrittenFields";
import { createEmptyCorporateBrief } from "../brief/sanitizeCorporateBrief";
import { type BlueprintEdit, editBlueprint } from "./blueprintEdit";
import { activeBlueprint } from "./blueprintStore";
import { readBlueprint } from "./draftContent";
import { type DraftRequest, draftPath, submitCorporateDraft } from "./draftReceipts";
import {
  askDraft,
  createDraft,
  draftAsRead,
  endDraft,
  inTurn,
  knownDraft,
  newDraft,
  saveNow,
  settleDraft,
  wholeDraft,
} from "./draftSaves";
import { isWorthKeeping, resetBlueprint, saveProjectSoon } from "./projectActions";
import {
  contentOf,
  discoveryState,
  type ProjectDesk,
  readCurrentDraft,
  readDraft,
  savedDraftOf,
  showProject,
  tellDraftUpdate,
} from "./projectDesk";
import { listBlueprint } from "./projectLists";

/**
 * Changes the blueprint under way: one field with its value, or the whole brief. It shows at once; what the House
 * refuses fails with words for the member, and goes again with the next change.
 */
export async function saveBlueprintDraft(desk: ProjectDesk, ...edit: BlueprintEdit): Promise<void> {
  const { store, host } = desk;
  const now = store.get();
  if (now.submittedId) return;
  const own = now.draft ?? now.savedDraft?.draft ?? newDraft(host.form);
  const base = now.blueprint ?? own.wanted?.blueprint ?? createEmptyCorporateBrief();
  const { brief } = editBlueprint(base, ...edit);
  const saved = saveNow(own, contentOf(desk, brief));
  store.change({ blueprint: brief, draft: own, draftId: own.id, savedDraft: savedDraftOf(own) });
  if (own.id) listBlueprint(own.id, brief);
  host.reopenTab?.();
  const { id } = own;
  tellDraftUpdate(desk, { id, draftId: id, brief, blueprint: brief, submitted: null });
  await saved;
}

/** Puts the project under way aside, from where it can be taken up again. */
export function putProjectAside(desk: ProjectDesk): void {
  const { draft } = desk.store.get();
  const blueprint = activeBlueprint(desk.store.get());
  // With the words that still await their reply.
  saveProjectSoon(desk);
  if (blueprint && draft && (draft.id || isWorthKeeping(blueprint))) {
    desk.store.change({ savedDraft: savedDraftOf(draft) });
  }
  resetBlueprint(desk);
  desk.host.conversation?.show([]);
  tellDraftUpdate(desk, { draftId: null, blueprint: null, submitted: null });
}

/**
 * Saves what is open by hand, with the conversation; gives its id, null when that failed. Without a change, too, the House
 * is asked: another device may have discarded it.
 */
export async function saveCorporateDraft(desk: ProjectDesk): Promise<string | null> {
  const { draft } = desk.store.get();
  const blueprint = activeBlueprint(desk.store.get());
  if (!draft || !blueprint) return null;
  return inTurn(() => wholeDraft(draft, contentOf(desk, blueprint)))
    .then((whole) => saveNow(draft, whole))
    .then(
      () => draft.id,
      () => null,
    );
}

/** Saves what is open, with what is typed in its editors, before it closes. Fails when it couldn't, and has said why. */
export async function saveBeforeClosing(desk: ProjectDesk): Promise<void> {
  const { store, host } = desk;
  const { blueprint, draft, draftId } = store.get();
  if (!blueprint || !draft) return;
  host.fail("");
  let isWritten = false;
  try {
    isWritten = await saveWrittenFields(draftId, blueprint, (...edit) => saveBlueprintDraft(desk, ...edit));
    const now = activeBlueprint(store.get());
    if (isWritten && now) await saveNow(draft, contentOf(desk, now));
  } catch (failure) {
    host.fail(failureText(failure, "Could not save amendment."));
    throw failure;
  }
  if (isWritten) return;
  // The field that can't be saved as it is says so there.
  host.show();
  throw new Error("A field can't be saved as it is.");
}

/** Changes a project in the member's list, whether or not it is the one on screen, or a draft still. */
export async function amendListedProject(desk: ProjectDesk, row: ReplyRecord, ...edit: BlueprintEdit): Promise<void> {
  const { store, host } = desk;
  const id = firstId(row, "id");
  if (!id) return;
  const isOpen = store.get().draftId === id;
  if (isOpen && !store.get().submittedId) return saveBlueprintDraft(desk, ...edit);

  const listed = readBlueprint(asRecord(row.fields).blueprint) ?? createEmptyCorporateBrief();
  const draft = knownDraft(id);
  const isDraft = row.status === "draft";
  const { brief, changed } = editBlueprint((isDraft && draft?.wanted?.blueprint) || listed, ...edit);
  listBlueprint(id, brief);
  if (isOpen) {
    store.change({ blueprint: brief });
    tellDraftUpdate(desk, { draftId: id, blueprint: brief, submitted: id });
  }
  if (isDraft) {
    const own = draft ?? draftAsRead(host.form, id, { blueprint: listed });
    return saveNow(own, { ...own.wanted, blueprint: brief });
  }
  const { user_edited_fields, completeness } = brief;
  const fields = Object.fromEntries(Object.entries(brief).filter(([name]) => changed.includes(name)));
  await inTurn(() =>
    askHouse(draftPath(id), {
      method: "PATCH",
      body: { ...fields, user_edited_fields, completeness },
      mayBeEmpty: true,
    }).catch(() =>
      askHouse(`/corporate/mandates/${encodeURIComponent(id)}/intake`, {
        body: { blueprint: brief },
        mayBeEmpty: true,
      }),
    ),
  );
}

const NOT_KEPT = "The open blueprint couldn't be saved, so it stays open.";

/** Saves what is open before something else takes its place. 0 when that failed, or another one was asked for since. */
async function leaveProject(desk: ProjectDesk): Promise<number> {
  desk.asked += 1;
  const { asked, store, host } = desk;
  host.fail("");
  const { draft } = store.get();
  const blueprint = activeBlueprint(store.get());
  if (!draft || !blueprint || !isWorthKeeping(blueprint)) return asked;
  try {
    await saveNow(draft, contentOf(desk, blueprint));
  } catch (failure) {
    if (asked === desk.asked) host.fail(`${NOT_KEPT} ${failureText(failure, "")}`.trim());
    return 0;
  }
  return asked === desk.asked ? asked : 0;
}

/** Begins an empty project, and answers whether it could: the one that is open is saved first, or else stays. */
export async function startNewCorporateProject(desk: ProjectDesk): Promise<boolean> {
  if (!(await leaveProject(desk))) return false;
  const { host } = desk;
  const blueprint = createEmptyCorporateBrief();
  const draft = newDraft(host.form, { blueprint });
  showProject(desk, draft);
  host.conversation?.show([]);
  host.show();
  const body = {
    create_new: true,
    blueprint,
    messages: [],
    discovery_state: discoveryState(blueprint),
  };
  // Without it the first save makes the draft.
  const created = createDraft(draft, body).catch(() => {});
  void created.then(() =>
    tellDraftUpdate(desk, { draftId: draft.id, blueprint: draft.wanted?.blueprint ?? blueprint, submitted: null }),
  );
  return true;
}

/** Opens one of the member's drafts, or a row of their projects. Of two chosen in a row the later one opens. */
export async function openCorporateDraft(desk: ProjectDesk, id: string, row?: ReplyRecord): Promise<void> {
  const { store, host } = desk;
  if (!id) return;
  if (store.get().draftId === id && !store.get().submittedId) {
    desk.asked += 1;
    host.show();
    return;
  }
  const asked = await leaveProject(desk);
  if (!asked) return;
  const reply = await inTurn(() => askDraft(id)).catch(() => null);
  if (asked !== desk.asked) return;
  const { status = "", fields } = row ?? {};
  const listed = readBlueprint(asRecord(fields).blueprint);
  const draft =
    readDraft(desk, reply) ?? (listed ? draftAsRead(host.form, id, { blueprint: listed }, String(status)) : null);
  if (!draft) {
    host.fail("That project couldn't be opened. Please try again.");
    return;
  }
  showProject(desk, draft);
  host.conversation?.show(draft.wanted?.messages?.map((message) => ({ ...message })) ?? []);
  host.reopenTab?.();
  host.show();
  const { blueprint, submittedId } = store.get();
  tellDraftUpdate(desk, { draftId: draft.id, blueprint, submitted: submittedId });
}

async function submit(desk: ProjectDesk, isCurrent: () => boolean): Promise<void> {
  const { store, host } = desk;
  const { draft, project } = store.get();
  const blueprint = activeBlueprint(store.get());
  if (!blueprint || !draft) return;
  const request: DraftRequest = async (path, options) => {
    if (!host.notSubmitted) return askHouse(path, options);
    const reply = await askUnlessRefused(path, options);
    if (reply === undefined) throw new Error(host.notSubmitted);
    return reply;
  };
  const whole = await wholeDraft(draft, contentOf(desk, blueprint));
  const content = host.conversation ? whole : { blueprint: whole.blueprint };
  draft.isBeingSubmitted = true;
  const { id, status } = await submitCorporateDraft({
    request,
    ...content,
    ...(content.messages && { discoveryState: discoveryState(content.blueprint) }),
    draftId: draft.id,
    onSaved: (saved) => settleDraft(draft, { id: saved }),
    isCurrent,
  }).finally(() => {
    draft.isBeingSubmitted = false;
  });
  draft.id = id;
  endDraft(draft, status);
  store.dismiss("");
  // The member may have begun another project meanwhile, which is none of the submitted one's.
  const isOpen = store.get().project === project;
  if (isOpen) store.change({ draftId: id, submittedId: id });
  const none = { id: null, draftId: null, brief: null, blueprint: null };
  tellDraftUpdate(desk, { ...none, submitted: id, submittedClearSummary: true });
  host.say(`Blueprint ${id}: ${status}. Track it under ${host.trackedUnder}.`);
  if (isOpen) host.submitted?.();
}

/**
 * Hands the blueprint to the House and says how that went, as long as `isCurrent` says that the member is still there. A
 * second press while it is under way does nothing.
 */
export async function submitBlueprint(desk: ProjectDesk, isCurrent: () => boolean): Promise<void> {
  const { host, store } = desk;
  if (desk.submitting || !activeBlueprint(store.get())) return;
  desk.submitting = true;
  host.progress?.("Submitting blueprint…");
  try {
    await exitAsksDuring(() => inTurn(() => submit(desk, isCurrent)));
    host.progress?.("");
    await readCurrentDraft(desk, isCurrent);
  } catch (failure) {
    host.progress?.("");
    const reason = failureText(failure, "Submission was not confirmed. Check Corporate before retrying.");
    if (isCurrent()) host.fail(reason);
  } finally {
    desk.submitting = false;
  }
}
