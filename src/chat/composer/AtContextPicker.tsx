import { type FocusEvent, type KeyboardEvent, type MouseEvent, useEffect, useRef } from "react";
import styles from "./AtContextPicker.module.css";
import { contextBadge } from "./contextChips";
import { AT_FILTERS, type AtFilter, type ContextSearchItem } from "./contextSearch";
import { AT_LIST_ID, type AtMenu, type AtMenuState, atOptionId } from "./useAtMenu";

interface AtContextPickerProps {
  /** `atMenu` of the composer's context. */
  menu: AtMenuState & Partial<AtMenu["atMenu"]>;
  onSelect: (item: ContextSearchItem) => void;
  onClose: () => void;
  /** Changes the filter in place of the menu's own way. */
  onFilterChange?: (filter: AtFilter) => void;
}

/** The records that the member can name with "@". It stands above the input, inside the input's positioned frame. */
export function AtContextPicker({ menu, ...picker }: AtContextPickerProps) {
  return menu.open ? <OpenPicker {...picker} menu={menu} /> : null;
}

function OpenPicker({ menu, onSelect, onClose, onFilterChange }: AtContextPickerProps) {
  const { query, items, loading, error, activeIndex, filter } = menu;
  const changeFilter = onFilterChange ?? menu.setFilter;
  const active = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the highlight moved
  useEffect(() => {
    active.current?.scrollIntoView({ block: "nearest" });
  }, [activeIndex, items]);

  // Whoever comes here by Tab is led back to the input.
  const input = useRef<Element>(null);
  const onFocus = ({ currentTarget, relatedTarget }: FocusEvent) => {
    if (relatedTarget && !currentTarget.contains(relatedTarget)) input.current = relatedTarget;
  };
  const backToInput = () => {
    if (input.current instanceof HTMLElement) input.current.focus();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== "Escape") return;
    event.preventDefault();
    backToInput();
    onClose();
  };
  /** Acts on the press. A click without one comes from the keyboard. */
  const onPress = (act: () => void) => ({
    onMouseDown: (event: MouseEvent) => {
      if (event.button === 0) act();
    },
    onClick: (event: MouseEvent) => {
      if (event.detail) return;
      backToInput();
      act();
    },
  });

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: takes the keys of its buttons
    <div
      className={styles.picker}
      onFocus={onFocus}
      onKeyDown={onKeyDown}
      // The input keeps its focus and caret, wherever in here a press lands.
      onMouseDown={(event) => event.preventDefault()}
    >
      <header className={styles.head}>
        <span className={styles.reference}>@ REFERENCE ZORV QENT CONTEXT{query ? ` · "${query}"` : null}</span>
        <button type="button" className={styles.escape} {...onPress(onClose)}>
          Esc
        </button>
      </header>
      {changeFilter ? (
        <div className={styles.filters}>
          {AT_FILTERS.map((rule) => (
            <button
              key={rule.filter}
              type="button"
              aria-pressed={rule.filter === filter}
              className={styles.filter}
              {...onPress(() => changeFilter(rule.filter))}
            >
              {rule.label}
            </button>
          ))}
        </div>
      ) : null}
      <div id={AT_LIST_ID} role="listbox" aria-label="Zorv Qent context references" className={styles.results}>
        {items.map((item, index) => (
          <div
            key={`${item.kind}:${item.id}`}
            id={atOptionId(index)}
            ref={index === activeIndex ? active : undefined}
            role="option"
            aria-selected={index === activeIndex}
            tabIndex={-1}
            className={styles.option}
            {...onPress(() => onSelect(item))}
          >
            <span className={styles.title}>{item.title}</span>
            {item.subtitle ? <span className={styles.subtitle}>{item.subtitle}</span> : null}
            <span className={styles.badge}>{item.badge || contextBadge(item.kind)}</span>
          </div>
        ))}
      </div>
      <p role="status" className={styles.note}>
        {items.length ? null : loading ? "SEARCHING ACCESSIBLE RECORDS…" : error || NOTHING_FOUND}
      </p>
    </div>
  );
}

const NOTHING_FOUND = "No matching Vault documents, blueprints, properties, clients, or notes.";
