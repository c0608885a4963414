import type { CorporateBrief } from "../../../chat/corporatePrompts/corporateBrief";
import { changeKeptText, readKeptText } from "../../../session/keptText/useKeptText";
import { amendBrief, type EditBlueprint } from "../amendBrief";
import { type OpenEditor, placeOfEditor, readOpenEditor } from "./openEditors";
import { readEditor, type Working, WRITTEN_FIELDS, type WrittenField } from "./writtenFields";

/**
 * Saves what is written in a draft's open editors, and closes them. False when something can't be saved as it is, which
 * then says why in its place, or when `save` says no: all that was written is still there.
 */
export async function commitOpenEditors(
  draftId: string | null | undefined,
  brief: CorporateBrief,
  save: (patch: Partial<CorporateBrief>) => Promise<boolean>,
): Promise<boolean> {
  const open = WRITTEN_FIELDS.flatMap((field) => {
    const place = placeOfEditor(draftId, field);
    const editor = readOpenEditor(readKeptText(place));
    return editor ? [{ field, place, editor }] : [];
  });
  const changed = open
    .filter(({ editor }) => editor.isChanged)
    .map((each) => ({
      ...each,
      ...readEditor(each.field, each.editor as OpenEditor<Working<WrittenField>>, brief[each.field]),
    }));
  const refused = changed.filter(({ refusal }) => refusal !== undefined);
  for (const { place, editor, refusal } of refused) changeKeptText(place, JSON.stringify({ ...editor, refusal }));
  if (refused.length > 0) return false;
  // They close before the save: with it, the draft may get another id.
  for (const { place } of open) changeKeptText(place, "");
  if (changed.length === 0) return true;
  let isSaved = false;
  try {
    isSaved = await save(Object.fromEntries(changed.map(({ field, value }) => [field, value])));
  } finally {
    // Without an id, this may be another project's place by now. The correction itself stays in the blueprint: what is
    // written on in its place isn't added to it.
    if (!isSaved && draftId) {
      for (const { place, editor } of changed) {
        changeKeptText(place, (now) => now || JSON.stringify({ ...editor, begun: undefined }));
      }
    }
  }
  return isSaved;
}

/** The same for whoever has the blueprint, where no view may show it. It fails as the save does. */
export const saveWrittenFields = (draftId: string | null | undefined, brief: CorporateBrief, onEdit: EditBlueprint) =>
  commitOpenEditors(draftId, brief, async (patch) => {
    await onEdit(amendBrief(brief, patch), { editedFields: Object.keys(patch), patch });
    return true;
  });
