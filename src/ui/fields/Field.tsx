import { type ChangeEvent, type ComponentPropsWithoutRef, type ReactNode, useId, useState } from "react";
import { useFocusWhen } from "../focus/useFocusWhen";
import { latinDigits } from "../formats/writtenAmounts";
import { HiddenText } from "../primitives/HiddenText";
import { SpacedLabel } from "../primitives/SpacedLabel";
import { classNames } from "../styles/classNames";
import styles from "./Field.module.css";

interface FieldLabel {
  label: ReactNode;
  /** The label is there for assistive technology only; the placeholder says the same. */
  labelHidden?: boolean;
}

function Labelled({ label, labelHidden, children }: FieldLabel & { children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is among the children
    <label className={styles.field}>
      {labelHidden ? <HiddenText>{label}</HiddenText> : <SpacedLabel>{label}</SpacedLabel>}
      {children}
    </label>
  );
}

/** A label above a control that is more than one field, such as a row of toggles. */
export function FieldGroup({ label, children }: { label: string; children: ReactNode }) {
  const labelId = useId();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be a grid with its legend in line
    <div role="group" aria-labelledby={labelId} className={styles.field}>
      <div id={labelId}>
        <SpacedLabel>{label}</SpacedLabel>
      </div>
      {children}
    </div>
  );
}

interface FocusOnOpen {
  /** Takes the focus when the view that holds it opens, and again when it was disabled for a while. */
  focusOnOpen?: boolean;
}

interface TextFieldProps extends FieldLabel, FocusOnOpen, ComponentPropsWithoutRef<"input"> {
  /** Centred, widely spaced mono letters, for codes. */
  code?: boolean;
  /** The placeholder takes two lines where it doesn't fit on one. It needs a hidden label. */
  wordy?: boolean;
  "data-testid"?: string;
}

/** What a field for figures or a code holds in the digits that the House reads, whichever keyboard they were typed on. */
function readDigits({ value, inputMode, type, autocomplete }: HTMLInputElement): string {
  return inputMode || type === "tel" || autocomplete === "one-time-code" ? latinDigits(value) : value;
}

/** Its form may set the figures apart. Elsewhere it must hear each letter at once: phones compose whole words. */
const isForFigures = ({ inputMode }: HTMLInputElement) => inputMode === "numeric" || inputMode === "decimal";

export function TextField({ label, labelHidden, focusOnOpen, code, wordy, ...input }: TextFieldProps) {
  const element = useFocusWhen<HTMLInputElement>(Boolean(focusOnOpen) && !input.disabled);
  const className = classNames(styles.control, code && styles.code, wordy && styles.wordy, input.className);
  /**
   * What an input method is still writing. Were its digits changed or set apart meanwhile, it would write them twice, and
   * the Enter that finishes them would send the form.
   */
  const [unfinished, setUnfinished] = useState<string>();
  const hear = (event: ChangeEvent<HTMLInputElement>) => {
    const { target, nativeEvent } = event;
    const { value, selectionStart, selectionEnd } = target;
    const latin = readDigits(target);
    const isUnfinished = (nativeEvent as InputEvent).isComposing && (latin !== value || isForFigures(target));
    setUnfinished(isUnfinished ? value : undefined);
    if (isUnfinished) return;
    if (latin !== value) {
      target.value = latin;
      target.setSelectionRange(selectionStart, selectionEnd);
    }
    input.onChange?.(event);
  };
  return (
    <Labelled label={label} labelHidden={labelHidden}>
      <input
        ref={element}
        {...input}
        value={unfinished ?? input.value}
        className={className}
        onChange={input.onChange && hear}
        onCompositionEnd={(event) => {
          if (unfinished !== undefined) hear(event as unknown as ChangeEvent<HTMLInputElement>);
        }}
        onKeyDown={(event) => {
          // The form would be sent with what the field held before.
          if (event.key === "Enter" && unfinished !== undefined) event.preventDefault();
          input.onKeyDown?.(event);
        }}
      />
      {wordy ? (
        <span aria-hidden="true" className={styles.words}>
          {input.placeholder}
        </span>
      ) : null}
    </Labelled>
  );
}

/** A number as the member types it. The wheel scrolls the page also while the pointer rests on the field. */
export function NumberField({ readOnly = false, ...input }: Omit<TextFieldProps, "type">) {
  return (
    <TextField
      inputMode="decimal"
      {...input}
      type="number"
      readOnly={readOnly}
      onWheel={({ currentTarget }) => {
        // The browser leaves one that can't be changed alone, and doesn't take the focus from it.
        currentTarget.readOnly = true;
        setTimeout(() => {
          currentTarget.readOnly = readOnly;
        });
      }}
    />
  );
}

interface TextAreaFieldProps extends FieldLabel, FocusOnOpen, ComponentPropsWithoutRef<"textarea"> {
  "data-testid"?: string;
}

export function TextAreaField({ label, labelHidden, focusOnOpen = false, ...area }: TextAreaFieldProps) {
  const element = useFocusWhen<HTMLTextAreaElement>(focusOnOpen && !area.disabled);
  return (
    <Labelled label={label} labelHidden={labelHidden}>
      <textarea ref={element} rows={3} {...area} className={classNames(styles.control, styles.area, area.className)} />
    </Labelled>
  );
}

export interface FieldOption {
  value: string;
  label: string;
}

interface SelectFieldProps extends FieldLabel, ComponentPropsWithoutRef<"select"> {
  options: readonly FieldOption[];
  "data-testid"?: string;
}

export function SelectField({ label, labelHidden, options, ...select }: SelectFieldProps) {
  return (
    <Labelled label={label} labelHidden={labelHidden}>
      <select {...select} className={classNames(styles.control, styles.select, select.className)}>
        {options.map((option) => (
          <option key={option.value} value={option.value}>
            {option.label}
          </option>
        ))}
      </select>
    </Labelled>
  );
}

interface CheckFieldProps extends ComponentPropsWithoutRef<"input"> {
  label: ReactNode;
  "data-testid"?: string;
}

export function CheckField({ label, ...input }: CheckFieldProps) {
  return (
    <label className={styles.check}>
      <input {...input} type="checkbox" />
      <span>{label}</span>
    </label>
  );
}
