/*
 * Shows a long text or a list and edits either in one text area. A list is joined with line breaks
 * for the draft and split again when it is read back, while useFieldEdit and EditableField carry
 * the edit itself.
 */
import type { CSSProperties } from "react";
import { TextAreaField } from "../../ui/fields/Field";
import { displayListingValue } from "../intel/displayListingValue";
import { EditableField } from "./EditableField";
import styles from "./EditableField.module.css";
import { type SaveField, useFieldEdit } from "./useFieldEdit";

interface InlineEditableTextProps {
  label: string;
  value: unknown;
  /** The member of the record that a save writes. */
  fieldKey: string;
  canEdit?: boolean;
  onSave?: SaveField;
  placeholder?: string;
  rows?: number;
  /** Every line is an item of a list. */
  isList?: boolean;
  dataTestId?: string;
  style?: CSSProperties;
}

/**
 * Takes both kinds of line break and drops blank lines: " Pool \r\n\r\nGym" gives "Pool" and
 * "Gym".
 */
const linesOf = (text: string) =>
  text
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter(Boolean);

/** A longer text, or a list with an item on every line, that whoever may changes in its place. */
export function InlineEditableText({
  label,
  value,
  placeholder = "—",
  isList = false,
  ...props
}: InlineEditableTextProps) {
  const items = isList && Array.isArray(value) ? value.map((item) => displayListingValue(item, "")) : [];
  // A list field whose value isn't an array yet is written and shown as plain text.
  const written = Array.isArray(value) && isList ? items.join("\n") : displayListingValue(value, "");
  const edit = useFieldEdit({
    fieldKey: props.fieldKey,
    canEdit: props.canEdit ?? false,
    onSave: props.onSave,
    written,
    // A list is always saved as an array, an emptied one as [].
    read: (draft) => (isList ? linesOf(draft) : draft.trim()),
    otherwise: "Failed to commit changes to server records",
  });
  // Each item's text is its key, so repeats are shown once. The draft still holds them.
  const shown = items.length
    ? [...new Set(items)].map((item) => (
        <span key={item} className={styles.item}>
          <span aria-hidden="true">◆</span>
          {item}
        </span>
      ))
    : written || placeholder;
  return (
    <EditableField label={label} edit={edit} shown={shown} style={props.style} dataTestId={props.dataTestId}>
      <TextAreaField
        label={label}
        labelHidden
        rows={props.rows ?? 4}
        placeholder={isList ? "Enter property highlights, one per line..." : placeholder}
        value={edit.draft}
        readOnly={edit.saving}
        onChange={({ target }) => edit.setDraft(target.value)}
      />
    </EditableField>
  );
}
