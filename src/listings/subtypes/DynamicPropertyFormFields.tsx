import type { ReplyRecord } from "../../session/requests/replyFields";
import { NumberField, SelectField, TextField } from "../../ui/fields/Field";
import { COMMERCIAL_SUBTYPES, type SubtypeField } from "./commercialSubtypes";
import styles from "./subtypes.module.css";

interface DynamicPropertyFormFieldsProps {
  /** The record being written; its values stay texts. */
  value?: ReplyRecord;
  onChange: (record: ReplyRecord) => void;
  /** An unknown one is asked about as an office. */
  subtype?: string;
  disabled?: boolean;
}

/** Asks for what describes a commercial property or a plot of one kind. */
export function DynamicPropertyFormFields(props: DynamicPropertyFormFieldsProps) {
  const { value = {}, onChange, subtype = "office", disabled = false } = props;
  const known = Object.hasOwn(COMMERCIAL_SUBTYPES, subtype) ? subtype : "office";
  const control = ({ key, label, type, options = [], step, placeholder }: SubtypeField) => {
    const change = ({ target }: { target: { value: string } }) =>
      // The built-up area has a second name.
      onChange({ ...value, [key]: target.value, ...(key === "size_sqft" && { bua_sqft: target.value }) });
    const common = {
      label,
      value: String(value[key] ?? ""),
      onChange: change,
      disabled,
      "data-testid": `commercial-field-${key}`,
    };
    if (type === "select") {
      const choices = [{ value: "", label: "— Select —" }, ...options.map((each) => ({ value: each, label: each }))];
      return <SelectField key={key} {...common} options={choices} />;
    }
    if (type === "number") return <NumberField key={key} {...common} step={step ?? "any"} placeholder={placeholder} />;
    return <TextField key={key} {...common} type={type} placeholder={placeholder} />;
  };
  return (
    <div className={styles.fields} data-testid="dynamic-commercial-form-fields">
      {COMMERCIAL_SUBTYPES[known]?.fields.map(control)}
    </div>
  );
}
