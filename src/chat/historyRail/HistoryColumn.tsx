import { type KeyboardEvent, type ReactNode, type Ref, useEffect, useRef } from "react";
import { isComposing } from "../../ui/fields/inputMethod";
import styles from "./HistoryRail.module.css";

interface HistoryColumnProps {
  isShown: boolean;
  onOpen: () => void;
  onClose: () => void;
  children: ReactNode;
}

interface HistoryTabProps {
  ref?: Ref<HTMLButtonElement>;
  onOpen: () => void;
}

export const HistoryTab = ({ ref, onOpen }: HistoryTabProps) => (
  <button ref={ref} type="button" className={styles.tab} title="Your record with the House" onClick={onOpen}>
    <span>»</span> HISTORY
  </button>
);

/** The history beside the chat, or the narrow tab that opens it. */
export function HistoryColumn({ isShown, onOpen, onClose, children }: HistoryColumnProps) {
  const column = useRef<HTMLElement>(null);
  const tab = useRef<HTMLButtonElement>(null);
  const focusedBefore = useRef<Element | null>(null);
  const wasShown = useRef(isShown);

  useEffect(() => {
    if (wasShown.current === isShown) return;
    wasShown.current = isShown;
    if (isShown) {
      focusedBefore.current = document.activeElement;
      column.current?.querySelector("button")?.focus();
    } else if (document.activeElement === document.body) {
      // The focus went with the column. Where the tab opened it, the tab has it back.
      const before = focusedBefore.current;
      const goesBack = before instanceof HTMLElement && before !== document.body && before.isConnected;
      (goesBack ? before : tab.current)?.focus();
    }
  }, [isShown]);

  if (!isShown) return <HistoryTab ref={tab} onOpen={onOpen} />;
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === "Escape" && !isComposing(event)) onClose();
  };
  return (
    <aside ref={column} className={styles.column} aria-label="Conversation history" onKeyDown={onKeyDown}>
      {children}
    </aside>
  );
}
