import { Facts } from "../../ui/records/Facts";
import styles from "./CardFields.module.css";
import { isLongCardField } from "./cardText";

interface CardFieldsProps {
  /** Each with its name, its label and its text. */
  fields: readonly (readonly [name: string, label: string, text: string])[];
}

/** What an action is about, field by field; a long text takes the whole width. */
export function CardFields({ fields }: CardFieldsProps) {
  if (fields.length === 0) return null;
  return (
    <Facts>
      {fields.map(([name, label, text]) => (
        <div key={name} className={isLongCardField(name, text) ? styles.long : undefined}>
          <dt>{label}</dt>
          <dd dir="auto">{text}</dd>
        </div>
      ))}
    </Facts>
  );
}
