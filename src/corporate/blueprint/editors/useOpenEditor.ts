import { type KeyboardEvent, useState } from "react";
import type { CorporateBrief } from "../../../chat/corporatePrompts/corporateBrief";
import { useKeptText } from "../../../session/keptText/useKeptText";
import { isComposing } from "../../../ui/fields/inputMethod";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { type OpenEditor, placeOfEditor, readOpenEditor } from "./openEditors";
import { readEditor, type Working, type WrittenField } from "./writtenFields";

/** The field that an editor is for. */
export interface EditedField<Field extends WrittenField> {
  /** The draft that it belongs to: what is typed is kept for it. */
  draftId: string | null | undefined;
  field: Field;
  /** What the field is called, for assistive technology. */
  label: string;
  value: CorporateBrief[Field];
  onCommit: (value: CorporateBrief[Field]) => void;
}

/** An editor in its field's place: closed, or open with what the member has typed until that is saved or given up. */
export function useOpenEditor<Field extends WrittenField>({
  draftId,
  field,
  value: now,
  onCommit,
}: EditedField<Field>) {
  const [text, setText] = useKeptText(placeOfEditor(draftId, field));
  const editor = readOpenEditor(text) as OpenEditor<Working<Field>> | null;
  /** One that was left open doesn't take the focus when its view comes back. */
  const [isPressed, setPressed] = useState(false);
  const opener = useFocusKept<HTMLButtonElement>(editor !== null);

  const keep = (next: OpenEditor<Working<Field>>) => setText(JSON.stringify(next));
  const cancel = () => setText("");
  const save = () => {
    if (!editor) return;
    const { value, refusal } = readEditor(field, editor, now);
    if (refusal !== undefined) {
      keep({ ...editor, refusal });
      return;
    }
    setText("");
    onCommit(value);
  };
  return {
    working: editor?.working,
    refusal: editor?.refusal,
    isPressed,
    opener,
    open: (working: Working<Field>) => {
      setPressed(true);
      keep({ working, begun: now, isChanged: false });
    },
    change: (working: Working<Field>, isChanged = true) => keep({ working, begun: editor?.begun, isChanged }),
    save,
    cancel,
    /** Escape gives up; Enter saves, with the command key where it also begins a line. */
    onKeyDown: (event: KeyboardEvent, isLine = false) => {
      if (isComposing(event)) return;
      const saves = event.key === "Enter" && (isLine || event.metaKey || event.ctrlKey);
      if (!saves && event.key !== "Escape") return;
      event.preventDefault();
      if (saves) save();
      else cancel();
    },
  };
}
