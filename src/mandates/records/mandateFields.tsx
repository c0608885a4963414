import { type ComponentProps, useLayoutEffect, useRef, useState } from "react";
import {
  FieldGroup,
  type FieldOption,
  SelectField as HouseSelect,
  TextField as HouseText,
} from "../../ui/fields/Field";
import { digitsIn, FigureField } from "../../ui/fields/FigureField";
import { isComposing } from "../../ui/fields/inputMethod";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SignButton } from "../../ui/primitives/WordButton";
import styles from "./mandateFields.module.css";

/** A label above whatever control a mandate's form has there. */
export { FieldGroup as MandateField } from "../../ui/fields/Field";

interface MandateFieldProps<Value> {
  label: string;
  value: Value | null | undefined;
  onChange: (value: Value) => void;
  placeholder?: string;
}

export function TextField({ value, onChange, placeholder = "—", ...field }: MandateFieldProps<string>) {
  return (
    <HouseText
      {...field}
      placeholder={placeholder}
      value={value ?? ""}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}

/** The whole number that a text's digits make; null without any. */
function wholeNumber(text: string): number | null {
  const digits = digitsIn(text);
  return digits ? Number(digits) : null;
}

/** A count, shown as it is: 0 is one, too. */
export function IntegerField({ value, onChange, placeholder = "—", ...field }: MandateFieldProps<number | null>) {
  return (
    <HouseText
      {...field}
      inputMode="numeric"
      autoComplete="off"
      placeholder={placeholder}
      value={value ?? ""}
      onChange={({ target }) => onChange(wholeNumber(target.value))}
    />
  );
}

/** An amount in whole dirhams. A draft may also hold it as text. */
export function AedField({
  label,
  value,
  onChange,
}: { value: number | string | null | undefined } & Omit<MandateFieldProps<number | null>, "value" | "placeholder">) {
  return (
    <div className={styles.aed}>
      <FigureField
        label={label}
        placeholder="—"
        className={styles.amount}
        value={value}
        onChange={({ target }) => onChange(target.value ? Number(target.value) : null)}
      />
    </div>
  );
}

/** One of a few values; the empty one passes null. */
export function SelectField({
  value,
  onChange,
  ...field
}: Omit<MandateFieldProps<string | null>, "placeholder"> & { options: readonly FieldOption[] }) {
  return <HouseSelect {...field} value={value ?? ""} onChange={({ target }) => onChange(target.value || null)} />;
}

interface ChipListInputProps {
  label: string;
  values: readonly string[];
  onChange: (values: string[]) => void;
  placeholder?: string;
}

/** A list of short texts, such as places: each a chip that can go, and a field that adds one. */
export function ChipListInput({ label, values, onChange, placeholder = "Add…" }: ChipListInputProps) {
  const [pending, setPending] = useState("");
  const [isRefused, setIsRefused] = useState(false);
  const input = useRef<HTMLDivElement>(null);
  const text = pending.trim();
  // Left in the field it isn't in the list: `isReadable` keeps the form from being sent without it.
  const fault = text && `Add “${text}” to the list, or empty the field.`;
  useLayoutEffect(() => input.current?.querySelector("input")?.setCustomValidity(fault), [fault]);

  function add(): void {
    if (!text) return;
    if (!values.includes(text)) onChange([...values, text]);
    setPending("");
  }

  const onKeyDown: ComponentProps<"input">["onKeyDown"] = (event) => {
    if (event.key !== "Enter" || isComposing(event)) return;
    // The form around it isn't finished.
    event.preventDefault();
    add();
  };

  return (
    <FieldGroup label={label}>
      {values.length > 0 && (
        <ul className={styles.chips}>
          {values.map((value) => (
            <li key={value}>
              <span>{value}</span>
              <SignButton
                sign="close"
                size={10}
                label={`Remove ${value}`}
                onClick={() => {
                  onChange(values.filter((each) => each !== value));
                  // Its button goes with it.
                  input.current?.querySelector("input")?.focus({ preventScroll: true });
                }}
              />
            </li>
          ))}
        </ul>
      )}
      <div ref={input} className={styles.adding}>
        <HouseText
          label={label}
          labelHidden
          placeholder={placeholder}
          value={pending}
          onChange={({ target }) => {
            setPending(target.value);
            setIsRefused(false);
          }}
          onInvalid={() => setIsRefused(true)}
          onKeyDown={onKeyDown}
        />
        <PortalButton small disabled={!text} onClick={add}>
          Add
        </PortalButton>
      </div>
      {isRefused && fault ? (
        <p role="alert" className={styles.fault}>
          {fault}
        </p>
      ) : null}
    </FieldGroup>
  );
}
