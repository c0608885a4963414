import { activeBlueprint } from "../../../corporate/drafts/blueprintStore";
import { type DraftRequest, submitCorporateDraft } from "../../../corporate/drafts/draftReceipts";
import { askUnlessRefused } from "../../../session/askHouse";
import { failureText } from "../../../session/replyFailure";
import { type BlueprintDesk, inTurn, readCurrentDraft, tellDraftUpdate } from "../blueprint/savedBlueprint";

const request: DraftRequest = async (path, options) => {
  const reply = await askUnlessRefused(path, options);
  if (reply === undefined) throw new Error("The House could not record this submission.");
  return reply;
};

async function submit(desk: BlueprintDesk, isCurrent: () => boolean): Promise<void> {
  const { store, surroundings } = desk;
  const now = store.get();
  const blueprint = activeBlueprint(now);
  if (!blueprint) return;
  // The member may begin another project meanwhile, which is none of the submitted one's.
  const isSameProject = () => store.get().project === now.project;
  const { id, status } = await submitCorporateDraft({
    request,
    blueprint,
    draftId: now.draftId ?? now.savedDraft?.id,
    onSaved: (draftId) => {
      if (isSameProject()) store.change({ draftId });
    },
    isCurrent,
  });
  if (isSameProject()) {
    store.dismiss("");
    store.change({ draftId: id, submittedId: id, isDirty: false, savedDraft: null });
  }
  const none = { id: null, draftId: null, brief: null, blueprint: null };
  tellDraftUpdate({ ...none, submitted: id, submittedClearSummary: true });
  surroundings.say(`Blueprint ${id}: ${status}. Track it under Corporate.`);
  await readCurrentDraft(desk, isCurrent);
}

/**
 * Hands the blueprint to the House and says in the conversation how that went, as long as `isCurrent` says that the
 * member is still there. A second press while it is under way does nothing.
 */
export async function submitBlueprint(desk: BlueprintDesk, isCurrent: () => boolean): Promise<void> {
  if (desk.submitting) return;
  desk.submitting = true;
  try {
    await inTurn(desk, () => submit(desk, isCurrent));
  } catch (failure) {
    const reason = failureText(failure, "Submission was not confirmed. Check Corporate before retrying.");
    if (isCurrent()) desk.surroundings.say(reason);
  } finally {
    desk.submitting = false;
  }
}
