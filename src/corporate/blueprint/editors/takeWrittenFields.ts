import type { CorporateBrief } from "../../../chat/corporatePrompts/corporateBrief";
import { changeKeptText, readKeptText } from "../../../session/useKeptText";
import { amendBrief, type EditBlueprint } from "../amendBrief";
import { closeOpenEditors, placeOfEditor, readOpenEditor } from "./openEditors";
import { readWritten, type Working, WRITTEN_FIELDS, type WrittenField } from "./writtenFields";

/**
 * Closes the open editors of a draft, also where no view shows them, and gives what was written there. Null when
 * something can't be saved as it is: then all stay open, and that one says why.
 */
export function takeWrittenFields(draftId: string | null | undefined): Partial<CorporateBrief> | null {
  const changed = WRITTEN_FIELDS.flatMap((field) => {
    const place = placeOfEditor(draftId, field);
    const editor = readOpenEditor(readKeptText(place));
    if (!editor?.isChanged) return [];
    return [{ field, place, editor, ...readWritten(field, editor.working as Working<WrittenField>) }];
  });
  const refused = changed.filter(({ refusal }) => refusal !== undefined);
  for (const { place, editor, refusal } of refused) changeKeptText(place, JSON.stringify({ ...editor, refusal }));
  if (refused.length > 0) return null;
  closeOpenEditors(draftId);
  return Object.fromEntries(changed.map(({ field, value }) => [field, value]));
}

/** Saves what is written there. False when something can't be saved as it is; it fails as the save does. */
export async function saveWrittenFields(
  draftId: string | null | undefined,
  brief: CorporateBrief,
  onEdit: EditBlueprint,
): Promise<boolean> {
  const patch = takeWrittenFields(draftId);
  if (!patch) return false;
  const editedFields = Object.keys(patch);
  if (editedFields.length > 0) await onEdit(amendBrief(brief, patch), { editedFields, patch });
  return true;
}
