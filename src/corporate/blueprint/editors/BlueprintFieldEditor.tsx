/*
 * Shows one text of the blueprint as a button and, once that is pressed, as a field in the same
 * place. `useOpenEditor` holds the working text and tells whether the editor is open; this
 * component feeds it the saved value and each change, and draws what it returns. Saving and
 * cancelling go through the foot or the keys.
 */
import { TextAreaField, TextField } from "../../../ui/fields/Field";
import { classNames } from "../../../ui/styles/classNames";
import { EditorFoot } from "./EditorFoot";
import styles from "./editors.module.css";
import { type EditedField, useOpenEditor } from "./useOpenEditor";
import type { Working, WrittenField } from "./writtenFields";

/** The fields that hold one text. */
export type WrittenText = { [Field in WrittenField]: Working<Field> extends string ? Field : never }[WrittenField];

interface BlueprintFieldEditorProps extends EditedField<WrittenText> {
  multiline?: boolean;
  placeholder?: string;
}

/** A text that is corrected in its place. */
export function BlueprintFieldEditor({
  multiline = false,
  placeholder = "Unspecified",
  ...edited
}: BlueprintFieldEditorProps) {
  const { label, value, onCommit } = edited;
  // The wrapper stands after the spread to replace the caller's `onCommit`. With "Dubai" saved,
  // committing "Dubai" again calls nothing and yields false.
  const editor = useOpenEditor({ ...edited, onCommit: (text) => text !== value.trim() && onCommit(text) });
  if (editor.working === undefined) {
    return (
      <button
        ref={editor.opener}
        type="button"
        title="Click to amend"
        aria-label={`${label}: ${value || placeholder}`}
        className={classNames(styles.amend, !value && styles.empty)}
        onClick={() => editor.open(value)}
      >
        {value || placeholder}
      </button>
    );
  }
  // An emptied text still gets here, since undefined alone means closed.
  const control = {
    label,
    labelHidden: true,
    placeholder,
    value: editor.working,
    focusOnOpen: editor.isPressed,
    "aria-invalid": editor.refusal !== undefined,
  };
  // The second argument says whether the text differs from the saved one apart from outer spaces:
  // "Dubai " over "Dubai" gives false.
  const change = (text: string) => editor.change(text, text.trim() !== value.trim());
  return (
    <span className={styles.editor}>
      {multiline ? (
        <TextAreaField
          {...control}
          className={styles.prose}
          onChange={({ target }) => change(target.value)}
          onKeyDown={(event) => editor.onKeyDown(event)}
        />
      ) : (
        <TextField
          {...control}
          onChange={({ target }) => change(target.value)}
          onKeyDown={(event) => editor.onKeyDown(event, true)}
        />
      )}
      <EditorFoot
        refusal={editor.refusal}
        onSave={editor.save}
        onCancel={editor.cancel}
        hint={multiline ? "⌘+Enter save · Esc cancel" : "Enter save · Esc cancel"}
      />
    </span>
  );
}
