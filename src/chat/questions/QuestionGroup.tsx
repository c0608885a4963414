import { useId } from "react";
import { TextAreaField } from "../../ui/fields/Field";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { PortalButton } from "../../ui/primitives/PortalButton";
import styles from "./QuestionCard.module.css";
import { chooseOption, offersUnsure, type QuestionDraft, toggleUnsure, writeFreeText } from "./questionDraft";
import { QUESTION_LIMITS, type Question } from "./questionRequest";

interface QuestionGroupProps {
  question: Question;
  draft: QuestionDraft;
  onDraft: (draft: QuestionDraft) => void;
  disabled: boolean;
  allowUnsure: boolean;
}

/** One question of an open card: its options, and room for the member's own words. */
export function QuestionGroup({ question, draft, onDraft, disabled, allowUnsure }: QuestionGroupProps) {
  const name = useId();
  const { mode, options } = question;
  return (
    <fieldset dir="auto" className={styles.question} disabled={disabled}>
      <legend className={styles.prompt}>{question.prompt}</legend>
      <p className={styles.hint}>
        {mode === "single"
          ? "Choose one, or write your own answer."
          : "Choose all that apply, or write your own answer."}
      </p>
      {options.map((option) => (
        <label key={option} className={styles.option}>
          <input
            type={mode === "single" ? "radio" : "checkbox"}
            name={name}
            value={option}
            checked={draft.selected.includes(option)}
            onChange={() => onDraft(chooseOption(draft, mode, option))}
          />
          <span>{option}</span>
        </label>
      ))}
      {allowUnsure && !offersUnsure(question) ? (
        <PortalButton
          small
          className={styles.unsure}
          aria-pressed={draft.unsure}
          data-testid={`question-unsure-${question.id}`}
          onClick={() => onDraft(toggleUnsure(draft, mode))}
        >
          {draft.unsure ? <DiamondGlyph /> : null}
          Not sure yet — advise me
        </PortalButton>
      ) : null}
      <TextAreaField
        label="Other answer or additional context"
        rows={2}
        dir="auto"
        maxLength={QUESTION_LIMITS.freeText}
        placeholder={question.free_text_placeholder}
        value={draft.freeText}
        onChange={(event) => onDraft(writeFreeText(draft, event.target.value))}
      />
    </fieldset>
  );
}
