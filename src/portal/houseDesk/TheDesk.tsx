import type { ReactNode } from "react";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { Tabs } from "../../ui/panels/Tabs";
import type { BookRecord } from "./bookRecords";
import { goToScreen } from "./deskAddress";
import type { DeskBook } from "./deskBook";
import { DESK_SECTIONS } from "./deskSections";
import styles from "./TheDesk.module.css";
import { useBook } from "./useBook";

/** One screen of the book that the desk works on. */
export interface DeskSection {
  id: string;
  label: string;
  /** How much waits there. */
  count?: (record: BookRecord) => number;
  /** `search` says what its address asks for. */
  show: (book: DeskBook, search: URLSearchParams) => ReactNode;
}

/** The desk itself opens the page; the others have an address of their own. */
export const addressOfSection = (id: string): string => (id === "home" ? "/" : `/book/${id}`);
export const sectionAt = (path: string): string => path.match(/^\/book\/(\w+)$/)?.[1] ?? "home";

const Count = ({ book, of }: { book: DeskBook; of: (record: BookRecord) => number }) => {
  const count = useBook(book, of);
  return count > 0 ? <small>{count}</small> : null;
};

/** Most actions take away the button that was pressed: who works by keyboard stays in the section. */
function Section({ book, children }: { book: DeskBook; children: ReactNode }) {
  const section = useFocusKept<HTMLDivElement>(useBook(book, ({ events }) => events));
  return (
    <div ref={section} tabIndex={-1} className={styles.section}>
      {children}
    </div>
  );
}

/** The book of the House's own people, section by section. */
export function TheDesk({ book, section, search }: { book: DeskBook; section: string; search: URLSearchParams }) {
  const chosen = DESK_SECTIONS.find(({ id }) => id === section) ?? DESK_SECTIONS[0];
  if (!chosen) return null;
  return (
    <div className={styles.desk}>
      <p className={styles.note}>
        This book lives in the page: nothing in it reaches a client, and a reload begins it anew.
      </p>
      <Tabs
        label="The Desk"
        selected={chosen.id}
        onSelect={(id) => goToScreen(addressOfSection(id))}
        tabs={DESK_SECTIONS.map(({ id, label, count }) => ({
          id,
          label: (
            <span className={styles.tab}>
              {label.toUpperCase()}
              {count ? <Count book={book} of={count} /> : null}
            </span>
          ),
        }))}
      >
        <Section book={book}>
          <LazyPart key={chosen.id + search}>{chosen.show(book, search)}</LazyPart>
        </Section>
      </Tabs>
    </div>
  );
}
