import { useEffect, useState } from "react";
import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { failureText } from "../../session/requests/replyFailure";
import type { BlueprintEditDetails } from "../drafts/blueprintEdit";
import { amendBrief, type EditBlueprint, withCompleteness } from "./amendBrief";

/** What a correction has changed, as it was before. */
interface Step {
  before: Partial<CorporateBrief>;
  /** The fields that are the member's own since then. */
  marked: readonly string[];
}

interface SaveStatus {
  tone: "saving" | "saved" | "error";
  text: string;
  /** It is taken away after so long. */
  shownMs?: number;
}

const MOST_STEPS = 10;

const SAVE = { saving: "Saving…", saved: "Saved ✓", shownMs: 2600, failed: "Could not save amendment." };
const UNDO = { saving: "Reverting…", saved: "Reverted ✓", shownMs: 2400, failed: "Could not revert amendment." };

/** Lets the member correct a blueprint and take corrections back, the last one first. */
export function useBlueprintAmendments(
  given: CorporateBrief,
  onEdit: EditBlueprint | undefined,
  submitted: string | null | undefined,
) {
  /** What the member has made of the given one. The next one that is given takes its place. */
  const [own, setOwn] = useState({ given, brief: given });
  const [steps, setSteps] = useState<readonly Step[]>([]);
  const [status, setStatus] = useState<SaveStatus | null>(null);
  const brief = own.given === given ? own.brief : given;
  const [shown, setShown] = useState({ submitted, status });
  if (shown.submitted !== submitted || shown.status !== status) {
    setShown({ submitted, status });
    // What could not be saved has gone along. A change that came too late for that says so itself.
    if (submitted && shown.status === status) setStatus(null);
  }

  useEffect(() => {
    if (!status?.shownMs) return;
    const timer = setTimeout(() => setStatus(null), status.shownMs);
    return () => clearTimeout(timer);
  }, [status]);

  /** Whether it is saved. */
  const save = async (next: CorporateBrief, details: BlueprintEditDetails, words: typeof SAVE): Promise<boolean> => {
    setOwn({ given, brief: next });
    setStatus({ tone: "saving", text: words.saving });
    try {
      await onEdit?.(next, details);
      setStatus({ tone: "saved", text: words.saved, shownMs: words.shownMs });
      return true;
    } catch (failure) {
      setStatus({ tone: "error", text: failureText(failure, words.failed) });
      return false;
    }
  };

  const amend = (patch: Partial<CorporateBrief>): Promise<boolean> => {
    const next = amendBrief(brief, patch);
    const editedFields = Object.keys(patch);
    const isChanged = (name: string) => editedFields.includes(name) || (name === "division" && !brief.division);
    const before = Object.fromEntries(Object.entries(brief).filter(([name]) => isChanged(name)));
    const marked = editedFields.filter((name) => !brief.user_edited_fields.includes(name));
    setSteps([...steps, { before, marked }].slice(-MOST_STEPS));
    return save(next, { editedFields, patch }, SAVE);
  };

  const undo = () => {
    const last = steps.at(-1);
    if (!last) return;
    setSteps(steps.slice(0, -1));
    const { before: patch, marked } = last;
    const editedFields = brief.user_edited_fields.filter((name) => !marked.includes(name));
    const next = withCompleteness({ ...brief, ...patch, user_edited_fields: editedFields });
    void save(next, { editedFields, patch, undo: true }, UNDO);
  };

  return { brief, amend, undo, canUndo: steps.length > 0, status };
}
