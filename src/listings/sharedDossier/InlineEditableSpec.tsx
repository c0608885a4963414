/*
 * Shows one value of a record and edits it as text, number or choice. useFieldEdit holds the draft
 * and the state of the edit, EditableField switches between value and editor, and the code here
 * supplies the two ends: how the value is worded and how a draft is read back for saving.
 */
import { type CSSProperties, type ReactNode, useRef } from "react";
import { NumberField, SelectField, TextField } from "../../ui/fields/Field";
import { groupedFigure } from "../../ui/formats/moneyText";
import { displayListingValue } from "../intel/displayListingValue";
import { EditableField } from "./EditableField";
import { type SaveField, useFieldEdit } from "./useFieldEdit";

type Choice = string | number | { value: string | number; label: string };

export interface InlineEditableSpecProps {
  label: string;
  value: unknown;
  /** The member of the record that a save writes. */
  fieldKey: string;
  type?: "text" | "number" | "select";
  options?: readonly Choice[];
  step?: number | "any";
  min?: number;
  max?: number;
  canEdit?: boolean;
  onSave?: SaveField;
  placeholder?: string;
  unit?: string;
  /** Words the value, also a missing one. */
  formatter?: (value: unknown) => ReactNode;
  dataTestId?: string;
  style?: CSSProperties;
}

/**
 * Zero and false aren't missing, so a 0 is shown as a figure and not as the placeholder.
 */
const isMissing = (value: unknown) => value === undefined || value === null || value === "";

/**
 * A bare choice is its own label. Both parts become strings, as the draft is: 3 gives "3" and "3".
 */
function optionOf(choice: Choice) {
  const { value, label } = typeof choice === "object" ? choice : { value: choice, label: choice };
  return { value: String(value), label: String(label) };
}

/** A specification of one line that whoever may changes in its place. */
export function InlineEditableSpec(props: InlineEditableSpecProps) {
  const { label, value, type = "text", options, step = "any", min, max, placeholder = "—", unit, formatter } = props;
  const control = useRef<HTMLDivElement>(null);
  const isNumber = type === "number";

  // Numbers come back as numbers and an emptied field as null; the other types give trimmed text.
  // So "12.5" gives 12.5 and "" gives null.
  const read = (draft: string) => {
    const typed = draft.trim();
    if (!isNumber) return typed;
    // The browser gives out nothing at all for what it can't read.
    const isUnreadable = control.current?.querySelector("input")?.validity.badInput;
    // Without the browser's own verdict, an unreadable entry would arrive as "" and pass for an
    // emptied field, and saving it would clear the value.
    const number = typed ? Number(typed) : null;
    if (isUnreadable || Number.isNaN(number)) throw new Error("Invalid numeric value");
    return number;
  };
  const edit = useFieldEdit({
    fieldKey: props.fieldKey,
    canEdit: props.canEdit ?? false,
    onSave: props.onSave,
    written: displayListingValue(value, ""),
    read,
    otherwise: "Failed to commit change to server records",
  });

  let shown: ReactNode = placeholder;
  // A formatter has the last word: it gets missing values too, and neither the placeholder nor the
  // unit is applied to what it returns.
  if (formatter) shown = formatter(value);
  else if (!isMissing(value)) {
    const words = isNumber && typeof value === "number" ? groupedFigure(value, 3) : displayListingValue(value);
    shown = unit ? `${words} ${unit}` : words;
  }

  const field = {
    label,
    labelHidden: true,
    value: edit.draft,
    onKeyDown: edit.onKeyDown,
    onChange: ({ target }: { target: { value: string } }) => edit.setDraft(target.value),
  };
  // A select has no read-only state in HTML, so it is disabled during a save. Its first option is
  // empty and lets a choice be cleared. Without options it falls back to a text field.
  return (
    <EditableField label={label} edit={edit} shown={shown} style={props.style} dataTestId={props.dataTestId}>
      <div ref={control}>
        {type === "select" && options ? (
          <SelectField
            {...field}
            disabled={edit.saving}
            options={[{ value: "", label: placeholder }, ...options.map(optionOf)]}
          />
        ) : isNumber ? (
          <NumberField {...field} readOnly={edit.saving} step={step} min={min} max={max} />
        ) : (
          <TextField {...field} readOnly={edit.saving} placeholder={placeholder} />
        )}
      </div>
    </EditableField>
  );
}
