import styles from "./LayoutViewToggle.module.css";
import { WordButton } from "./primitives/WordButton";

export type LayoutView = "list" | "cards";

interface LayoutViewToggleProps {
  mode: LayoutView;
  onChange: (mode: LayoutView) => void;
  "data-testid"?: string;
}

/** Whether records show as rows to read or as cards to look at. */
export function LayoutViewToggle({ mode, onChange, "data-testid": testId }: LayoutViewToggleProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: no form's fields
    <span role="group" aria-label="Layout view" data-testid={testId} className={styles.toggle}>
      <WordButton quiet aria-pressed={mode === "list"} onClick={() => onChange("list")}>
        LIST
      </WordButton>
      <WordButton quiet aria-pressed={mode === "cards"} onClick={() => onChange("cards")}>
        CARDS
      </WordButton>
    </span>
  );
}
