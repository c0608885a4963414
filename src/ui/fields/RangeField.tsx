import { useId, useRef } from "react";
import styles from "./RangeField.module.css";

interface RangeFieldProps {
  label: string;
  min: number;
  max: number;
  step: number;
  value: number;
  /** The value as it is read: "+75 bps". */
  text: string;
  tone?: "green" | "red";
  /** What its ends and its middle stand for. */
  marks: readonly string[];
  onChange: (value: number) => void;
}

/** A value to push up and down while one looks at what it does. */
export function RangeField({ label, text, tone, marks, onChange, ...range }: RangeFieldProps) {
  const id = useId();
  const before = useRef(range.value);
  return (
    <div className={styles.field}>
      <label htmlFor={id}>{label}</label>
      <output htmlFor={id} className={tone && styles[tone]}>
        {text}
      </output>
      <input
        {...range}
        id={id}
        type="range"
        aria-valuetext={text}
        onChange={({ target }) => onChange(target.valueAsNumber)}
        onPointerDown={() => {
          before.current = range.value;
        }}
        // The finger scrolls the page; where it came down, it has moved the value already.
        onPointerCancel={() => onChange(before.current)}
      />
      <div aria-hidden="true" className={styles.marks}>
        {marks.map((mark) => (
          <span key={mark}>{mark}</span>
        ))}
      </div>
    </div>
  );
}
