/*
 * Shows groups of example phrases in a dialog and narrows them as the member types. The search
 * text is the only state; the visible groups are worked out from it in each render. Choosing a
 * line passes its example to the caller and then closes the sheet, and a status line takes the
 * place of the list when nothing matches.
 */
import { useState } from "react";
import { Dialog } from "../../ui/dialogs/Dialog";
import { SearchList } from "../../ui/lists/SearchList";
import styles from "./CommandSheet.module.css";

export interface CommandSheetGroup {
  title: string;
  /**
   * The label is also the React key, so it must be unique within its group, as the title must be
   * among the groups.
   */
  items: readonly { label: string; example: string }[];
}

interface CommandSheetProps {
  onClose: () => void;
  groups: readonly CommandSheetGroup[];
  /** Gets the words that the member chose; nothing is sent. */
  onPick: (example: string) => void;
}

/**
 * The search counts as one piece of text, in any case, found in the label or the example: "SHOW
 * my" finds "Show my actions", but "my show" doesn't. A group left without items disappears with
 * its heading. A blank search returns the groups untouched.
 */
function matching(groups: readonly CommandSheetGroup[], search: string): readonly CommandSheetGroup[] {
  const words = search.trim().toLowerCase();
  if (!words) return groups;
  return groups
    .map(({ title, items }) => ({
      title,
      items: items.filter((item) => [item.label, item.example].some((text) => text.toLowerCase().includes(words))),
    }))
    .filter(({ items }) => items.length > 0);
}

/** What the House can do, each with words that ask for it. */
export function CommandSheet({ onClose, groups, onPick }: CommandSheetProps) {
  const [search, setSearch] = useState("");
  const shown = matching(groups, search);
  return (
    <Dialog label="What the House can do" title="WHAT THE HOUSE CAN DO" width={560} onClose={onClose}>
      <SearchList placeholder="search…" search={search} onSearch={setSearch} takesFirst>
        {shown.map(({ title, items }) => (
          <section key={title} aria-label={title}>
            <h3 className={styles.group}>{title}</h3>
            <ul className={styles.lines}>
              {items.map(({ label, example }) => (
                <li key={label}>
                  <button
                    type="button"
                    className={styles.line}
                    onClick={() => {
                      // The phrase is handed over before the sheet closes; the test relies on this
                      // order.
                      onPick(example);
                      onClose();
                    }}
                  >
                    {label} <em>“{example}”</em>
                  </button>
                </li>
              ))}
            </ul>
          </section>
        ))}
        {shown.length === 0 ? (
          <p role="status" className={styles.note}>
            Nothing matches — ask the chat directly; it knows everything on this sheet.
          </p>
        ) : null}
        <footer className={styles.note}>
          Clicking a line places the phrase in your composer. Everything here is also understood in your own words.
        </footer>
      </SearchList>
    </Dialog>
  );
}
