import type { CorporateBrief } from "../../../chat/corporatePrompts/corporateBrief";
import { changeKeptText, readKeptText } from "../../../session/useKeptText";
import { amendBrief, type EditBlueprint } from "../amendBrief";
import { placeOfEditor, readOpenEditor } from "./openEditors";
import { readWritten, type Working, WRITTEN_FIELDS, type WrittenField } from "./writtenFields";

/**
 * Saves what is written in a draft's open editors, and closes them. False when something can't be saved as it is, which
 * then says why in its place, or when `save` says no: all that was written is still there.
 */
export async function commitOpenEditors(
  draftId: string | null | undefined,
  save: (patch: Partial<CorporateBrief>) => Promise<boolean>,
): Promise<boolean> {
  const changed = WRITTEN_FIELDS.flatMap((field) => {
    const place = placeOfEditor(draftId, field);
    const text = readKeptText(place);
    const editor = readOpenEditor(text);
    if (!editor?.isChanged) return [];
    return [{ field, place, text, editor, ...readWritten(field, editor.working as Working<WrittenField>) }];
  });
  if (changed.length === 0) return true;
  const refused = changed.filter(({ refusal }) => refusal !== undefined);
  for (const { place, editor, refusal } of refused) changeKeptText(place, JSON.stringify({ ...editor, refusal }));
  if (refused.length > 0) return false;
  if (!(await save(Object.fromEntries(changed.map(({ field, value }) => [field, value]))))) return false;
  // The member may have gone on writing meanwhile.
  for (const { place, text } of changed) changeKeptText(place, (now) => (now === text ? "" : now));
  return true;
}

/** The same for whoever has the blueprint, where no view may show it. It fails as the save does. */
export const saveWrittenFields = (draftId: string | null | undefined, brief: CorporateBrief, onEdit: EditBlueprint) =>
  commitOpenEditors(draftId, async (patch) => {
    await onEdit(amendBrief(brief, patch), { editedFields: Object.keys(patch), patch });
    return true;
  });
