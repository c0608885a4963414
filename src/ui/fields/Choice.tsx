import { WordButton } from "../primitives/WordButton";
import { classNames } from "../styles/classNames";
import styles from "./Choice.module.css";

interface ChoiceProps<Id extends string> {
  /** What is chosen, for assistive technology. */
  label: string;
  choices: readonly { id: Id; label: string }[];
  chosen: Id;
  onChoose: (id: Id) => void;
  /** Draws a frame around them, where they stand alone. */
  framed?: boolean;
  /** They may take several lines. */
  wraps?: boolean;
  "data-testid"?: string;
}

/** One of a few, all in sight. */
export function Choice<Id extends string>(props: ChoiceProps<Id>) {
  const { label, choices, chosen, onChoose, framed = false, wraps = false, "data-testid": testId } = props;
  return (
    // biome-ignore lint/a11y/useSemanticElements: no form's fields
    <span
      role="group"
      aria-label={label}
      data-testid={testId}
      className={classNames(styles.choice, framed && styles.framed, wraps && styles.wraps)}
    >
      {choices.map(({ id, label: words }) => (
        <WordButton key={id} quiet aria-pressed={chosen === id} onClick={() => onChoose(id)}>
          {words}
        </WordButton>
      ))}
    </span>
  );
}
