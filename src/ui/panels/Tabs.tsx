import { type KeyboardEvent, type ReactNode, useEffect, useId, useRef } from "react";
import { bringToTop } from "../focus/bringToTop";
import { useChosenInSight } from "../focus/useChosenInSight";
import { useFocusKept } from "../focus/useFocusKept";
import styles from "./Tabs.module.css";

/** Below this width, in pixels, what lies above the tabs leaves little of their content in sight. */
const NARROW = 520;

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
  const { label, tabs, selected, beside, children, "data-testid": testId } = props;
  const base = useId();
  const row = useRef<HTMLDivElement>(null);

  const panel = useFocusKept<HTMLDivElement>(selected);
  const isChosen = useRef(false);
  const onSelect = (id: Id) => {
    isChosen.current = id !== selected;
    props.onSelect(id);
  };

  useChosenInSight(row, selected);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the new content is there by then
  useEffect(() => {
    const wasChosen = isChosen.current;
    isChosen.current = false;
    if (!wasChosen || !row.current || !panel.current || row.current.clientWidth > NARROW) return;
    return bringToTop(row.current, panel.current);
  }, [selected]);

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
        ref={panel}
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
