import { Choice } from "../fields/Choice";

export type LayoutView = "list" | "cards";

interface LayoutViewToggleProps {
  mode: LayoutView;
  onChange: (mode: LayoutView) => void;
  "data-testid"?: string;
}

const VIEWS = [
  { id: "list", label: "LIST" },
  { id: "cards", label: "CARDS" },
] as const;

/** Whether records show as rows to read or as cards to look at. */
export function LayoutViewToggle({ mode, onChange, ...test }: LayoutViewToggleProps) {
  return <Choice {...test} label="Layout view" choices={VIEWS} chosen={mode} onChoose={onChange} />;
}
