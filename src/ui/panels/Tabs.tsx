import { type KeyboardEvent, type ReactNode, useId, useRef } from "react";
import { useChosenInSight } from "../focus/useChosenInSight";
import styles from "./Tabs.module.css";

interface TabsProps<Id extends string> {
  /** What the tabs choose between, for assistive technology. */
  label: string;
  tabs: readonly { id: Id; label: ReactNode; disabled?: boolean; "data-testid"?: string }[];
  selected: Id;
  onSelect: (id: Id) => void;
  /** Stands at the end of their row, and is none of them. */
  beside?: ReactNode;
  /** The selected tab's content. */
  children: ReactNode;
  "data-testid"?: string;
}

/** A row of tabs over the content of the selected one; the arrow keys move between them. */
export function Tabs<Id extends string>(props: TabsProps<Id>) {
  const { label, tabs, selected, onSelect, beside, children, "data-testid": testId } = props;
  const base = useId();
  const row = useRef<HTMLDivElement>(null);

  useChosenInSight(row, selected);

  const onKeyDown = (event: KeyboardEvent) => {
    const open = tabs.filter((tab) => !tab.disabled);
    const at = open.findIndex((tab) => tab.id === selected);
    const targets: Record<string, number> = {
      ArrowRight: (at + 1) % open.length,
      ArrowLeft: (at - 1 + open.length) % open.length,
      Home: 0,
      End: open.length - 1,
    };
    const target = targets[event.key];
    const tab = target === undefined ? undefined : open[target];
    if (!tab) return;
    event.preventDefault();
    onSelect(tab.id);
    row.current?.querySelectorAll<HTMLElement>('[role="tab"]:enabled')[target ?? 0]?.focus();
  };

  const tabRow = (
    <div ref={row} role="tablist" aria-label={label} data-testid={testId} className={styles.row} onKeyDown={onKeyDown}>
      {tabs.map((tab) => (
        <button
          key={tab.id}
          type="button"
          role="tab"
          id={`${base}-${tab.id}`}
          aria-selected={tab.id === selected}
          aria-controls={`${base}-panel`}
          tabIndex={tab.id === selected ? 0 : -1}
          disabled={tab.disabled}
          data-testid={tab["data-testid"]}
          className={styles.tab}
          onClick={() => onSelect(tab.id)}
        >
          {tab.label}
        </button>
      ))}
    </div>
  );
  return (
    <div className={styles.tabs}>
      {beside ? (
        <div className={styles.bar}>
          {tabRow}
          {beside}
        </div>
      ) : (
        tabRow
      )}
      <div
        role="tabpanel"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it may be longer than its place and hold no control
        tabIndex={0}
        id={`${base}-panel`}
        aria-labelledby={`${base}-${selected}`}
        className={styles.panel}
      >
        {children}
      </div>
    </div>
  );
}
