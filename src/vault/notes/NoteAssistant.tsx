import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { WordButton } from "../../ui/primitives/WordButton";
import styles from "./NoteAssistant.module.css";

/** What the assistant was asked for, and its answer once that is there. */
export interface NoteSuggestion {
  action: string;
  words?: string;
  /** The words only say why there is no answer. */
  isRefusal?: boolean;
}

interface NoteAssistantProps {
  suggestion: NoteSuggestion;
  onReplace: (words: string) => void;
  onAppend: (words: string) => void;
  onDismiss: () => void;
}

/** What the assistant proposes. Nothing of it reaches the note by itself. */
export function NoteAssistant({ suggestion, onReplace, onAppend, onDismiss }: NoteAssistantProps) {
  const { action, words, isRefusal } = suggestion;
  return (
    <section className={styles.box} aria-busy={words === undefined}>
      <SpacedLabel>AI SUGGESTION — {action.toUpperCase()} (yours to apply)</SpacedLabel>
      <p role="status" className={styles.words}>
        {words ?? "Writing…"}
      </p>
      {words === undefined ? null : (
        <div className={styles.choices}>
          {isRefusal ? null : (
            <>
              <WordButton onClick={() => onReplace(words)}>REPLACE BODY</WordButton>
              <WordButton onClick={() => onAppend(words)}>APPEND</WordButton>
            </>
          )}
          <WordButton quiet onClick={onDismiss}>
            DISMISS
          </WordButton>
        </div>
      )}
    </section>
  );
}
