/*
 * Shows a list of short texts to read and, once opened, as one field a row with a sign to remove
 * it. The rows being written live in `useOpenEditor` and are handed back whole on each change,
 * while the saved `value` stays as it is until a save. Adding a row also notes its place, so that
 * the focus can go there.
 */
import { useState } from "react";
import { TextField } from "../../../ui/fields/Field";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { DiamondList } from "../../../ui/lists/DiamondList";
import { SignButton, WordButton } from "../../../ui/primitives/WordButton";
import { LONGEST_LISTS } from "../../brief/sanitizeCorporateBrief";
import { EditorFoot } from "./EditorFoot";
import styles from "./editors.module.css";
import { replaced, without } from "./rows";
import { type EditedField, useOpenEditor } from "./useOpenEditor";

/**
 * Taken from the limits themselves, so a field without a longest length can't be given to this
 * editor.
 */
export type ListField = keyof typeof LONGEST_LISTS;

interface BlueprintListEditorProps extends EditedField<ListField> {
  /**
   * Shown in capitals, on the opener of an empty list and under the rows of an open one.
   */
  addLabel?: string;
  placeholder?: string;
  emptyHint?: string;
}

/** A list of short texts that is corrected in its place. */
export function BlueprintListEditor({
  addLabel = "+ Add item",
  placeholder = "Enter item…",
  emptyHint = "None specified yet.",
  ...edited
}: BlueprintListEditorProps) {
  const { field, label, value } = edited;
  const editor = useOpenEditor(edited);
  // The place of the row that takes the focus when it appears; 0 is the first row on opening.
  const [newest, setNewest] = useState(0);
  const rows = editor.working;
  const group = useFocusKept<HTMLDivElement>(rows?.length);
  const add = addLabel.toUpperCase();
  // An empty array is truthy, so removing the last row leaves the editor open with no rows, not
  // closed.
  if (!rows) {
    return (
      <>
        {value.length > 0 ? (
          <DiamondList items={value} color="var(--zq-gold-dim)" />
        ) : (
          <p className={styles.empty}>{emptyHint}</p>
        )}
        <WordButton
          quiet
          ref={editor.opener}
          aria-description={label}
          className={styles.opener}
          onClick={() => editor.open(value.length > 0 ? value : [""])}
        >
          {value.length > 0 ? "AMEND LIST" : add}
        </WordButton>
      </>
    );
  }
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame
    <div ref={group} tabIndex={-1} role="group" aria-label={label} className={styles.editor}>
      {rows.map((row, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a row has no other name than its place
        <div key={at} className={styles.row}>
          <TextField
            label={`${label}, ${at + 1}`}
            labelHidden
            placeholder={placeholder}
            value={row}
            focusOnOpen={editor.isPressed && at === newest}
            onChange={({ target }) => editor.change(replaced(rows, at, target.value))}
            onKeyDown={(event) => editor.onKeyDown(event)}
          />
          <SignButton
            sign="close"
            size={10}
            label={`Remove item ${at + 1}`}
            onClick={() => editor.change(without(rows, at))}
          />
        </div>
      ))}
      <EditorFoot refusal={editor.refusal} onSave={editor.save} onCancel={editor.cancel}>
        {rows.length < LONGEST_LISTS[field] ? (
          <WordButton
            quiet
            onClick={() => {
              // The length before adding is the new row's index: with three rows, the fourth is at
              // 3. It must be read from the old `rows`.
              setNewest(rows.length);
              editor.change([...rows, ""]);
            }}
          >
            {add}
          </WordButton>
        ) : null}
      </EditorFoot>
    </div>
  );
}
