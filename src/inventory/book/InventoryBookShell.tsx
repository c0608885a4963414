/*
 * Lays out a property list under its header, tabs and standing, and opens a second pane for the
 * dossier of the selected property. The selected id ties the two together: pressing a row stores
 * it and tells the owner, and going back clears it and tells the owner again. The list pane stays
 * rendered while a dossier is open, which lets the member return to the same scroll position and
 * row. Saved and compared marks are looked up by the same string ids that serve as row keys.
 */
import { Fragment, type ReactNode, type SyntheticEvent, useMemo } from "react";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { useRecordPanes } from "../../ui/lists/useOpenedRecord";
import { Tabs } from "../../ui/panels/Tabs";
import { BookStanding } from "../../workspace/registerBook/BookStanding";
import { type BookChoice, useChoice, useChosenId, wordsOf } from "../../workspace/registerBook/bookChoice";
import { InventoryBookHeader, type InventoryBookHeaderProps } from "./InventoryBookHeader";
import styles from "./InventoryBookShell.module.css";
import { InventoryListRow, type InventoryRowInputs } from "./InventoryListRow";
import { inventoryItemId } from "./inventoryItem";

type Ids = ReadonlySet<string> | readonly unknown[] | null;

/**
 * What a custom row gets beside its item. It needs no key of its own, because the shell wraps the
 * result in a keyed fragment.
 */
interface RowInputs {
  id: string;
  index: number;
  saved: boolean;
  compared: boolean;
  onSelect: (event?: SyntheticEvent) => void;
}

interface InventoryBookShellProps extends InventoryRowInputs, InventoryBookHeaderProps {
  title?: string;
  subtitle?: ReactNode;
  bannerSlot?: ReactNode;
  tabs?: readonly (BookChoice & { description?: string })[];
  activeTab?: string | null;
  defaultTab?: string;
  onTabChange?: (id: string) => void;
  /** Replaces the active tab's own, also by none. */
  tabDescription?: string | null;
  items?: readonly ReplyRecord[];
  /**
   * The result serves as row key, as the entry sought in savedIds and compareIds, and as
   * selectedId, so two items sharing an id would be marked and selected together.
   */
  getItemId?: (item: unknown, index: number) => string;
  savedIds?: Ids;
  compareIds?: Ids;
  onToggleSaveItem?: (item: ReplyRecord) => void;
  onToggleCompareItem?: (item: ReplyRecord) => void;
  renderRow?: (item: ReplyRecord, row: RowInputs) => ReactNode;
  /** Shows the items in another way than row by row. */
  listSlot?: ReactNode;
  /** Null while the owner has none selected. */
  selectedId?: string | null;
  selectedItem?: ReplyRecord | null;
  /**
   * Item and id are both null when this reports that a dossier was left, so a handler has to check
   * before reading the item.
   */
  onSelectItem?: (item: ReplyRecord | null, id: string | null, event?: SyntheticEvent) => void;
  onBackFromDossier?: () => void;
  /**
   * The item is selectedItem if given, else the listed one with the chosen id. It is undefined
   * when the list doesn't hold that id, for example after a filter has removed it, so a renderer
   * must manage with selectedId alone.
   */
  renderDossier?: (dossier: { item?: ReplyRecord; selectedId: string; onBack: () => void }) => ReactNode;
  /**
   * Comes before renderDossier when both are given.
   */
  dossierSlot?: ReactNode;
  loading?: boolean;
  error?: string;
  onRetry?: () => void;
  emptyMessage?: string;
  /** Follows the list. */
  footerSlot?: ReactNode;
  dataTestId?: string;
}

const PLACEHOLDERS = 4;

/**
 * Array entries become strings to match row ids: [12, "x"] gives a set of "12" and "x". A Set is
 * used as it stands, so it must hold strings already; null and undefined give an empty set. The
 * work is repeated only for a new reference, so an array changed in place would go unnoticed.
 */
const useIds = (ids: Ids | undefined): ReadonlySet<unknown> =>
  useMemo(() => (Array.isArray(ids) ? new Set(ids.map(String)) : ids instanceof Set ? ids : new Set()), [ids]);

/** A list of properties with all that narrows it, and in its place the dossier of the one that is selected. */
export function InventoryBookShell(props: InventoryBookShellProps) {
  const { items = [], getItemId = inventoryItemId, selectedItem, dossierSlot, renderDossier } = props;
  const { title, subtitle, tabs = [], loading = false, error = "" } = props;
  const [selectedId, choose] = useChosenId(props.selectedId, selectedItem ? getItemId(selectedItem, 0) : null);
  // The starting tab handed over is defaultTab, else the first tab's id, else "" where there are
  // no tabs.
  const [tab, chooseTab] = useChoice(props.activeTab, props.defaultTab ?? tabs[0]?.id ?? "");
  // A selected id opens nothing by itself. Without a slot or a renderer the book remains a plain
  // list, whose standard rows can still be marked as selected.
  const hasDossier = selectedId !== null && Boolean(dossierSlot || renderDossier);
  const savedIds = useIds(props.savedIds);
  const compareIds = useIds(props.compareIds);

  const select = (item: ReplyRecord, id: string, event?: SyntheticEvent) => {
    choose(id);
    props.onSelectItem?.(item, id, event);
  };
  // Serves both the dossier's onBack and useRecordPanes. The owner hears of it through one
  // callback only: onBackFromDossier if given, otherwise onSelectItem with nulls.
  const back = () => {
    choose(null);
    if (props.onBackFromDossier) props.onBackFromDossier();
    else props.onSelectItem?.(null, null);
  };
  // Gets null unless a dossier can really show, so a mere mark in the list isn't taken for an
  // opened record. The two refs it returns belong on the two panes below.
  const { list, record } = useRecordPanes(hasDossier ? selectedId : null, { onBack: back });

  const row = (item: ReplyRecord, index: number) => {
    const id = getItemId(item, index);
    // Either source is enough: removing the id from savedIds doesn't unmark a property whose own
    // saved field is still set.
    const saved = savedIds.has(id) || Boolean(item.saved);
    const compared = compareIds.has(id);
    const onSelect = (event?: SyntheticEvent) => select(item, id, event);
    if (props.renderRow) {
      return <Fragment key={id}>{props.renderRow(item, { id, index, saved, compared, onSelect })}</Fragment>;
    }
    const { audience, docApi, onSelectAgent, showAssignedAgent, inspectLabel } = props;
    return (
      <InventoryListRow
        key={id}
        {...{ item, audience, docApi, onSelectAgent, showAssignedAgent, inspectLabel, saved, compared }}
        selected={id === selectedId}
        onSelect={(_item, event) => onSelect(event)}
        onToggleSave={props.onToggleSaveItem}
        onToggleCompare={props.onToggleCompareItem}
      />
    );
  };

  const described = tabs.find(({ id }) => id === tab);
  // Only undefined falls back to the tab's text; null and "" count as given and leave the
  // paragraph out.
  const description = props.tabDescription === undefined ? described?.description : props.tabDescription;
  // The list depends on the number of items alone, not on loading or error, so rows already there
  // stay during a refresh or after a failure while BookStanding reports above them. A listSlot
  // also needs at least one item to appear.
  const book = (
    <div className={styles.book}>
      {description ? <p className={styles.about}>{description}</p> : null}
      <InventoryBookHeader {...props} />
      <BookStanding
        count={items.length}
        loading={loading}
        error={error}
        onRetry={props.onRetry}
        emptyMessage={props.emptyMessage ?? "No properties match the active filters."}
        placeholders={PLACEHOLDERS}
        testId="inventory-book"
      />
      {items.length > 0 ? (props.listSlot ?? <ul className={styles.rows}>{items.map(row)}</ul>) : null}
      {props.footerSlot}
    </div>
  );
  return (
    <div className={styles.root} data-testid={props.dataTestId ?? "inventory-book-shell"}>
      <div ref={list} className={styles.pane}>
        {title || subtitle ? (
          <header className={styles.head}>
            {title ? <h2>{title}</h2> : null}
            {subtitle ? <p>{subtitle}</p> : null}
          </header>
        ) : null}
        {props.bannerSlot}
        {tabs.length > 0 ? (
          <Tabs
            label={title || "Inventory sections"}
            tabs={tabs.map((each) => ({ id: each.id, label: wordsOf(each) }))}
            selected={tab ?? ""}
            onSelect={(id) => {
              chooseTab(id);
              props.onTabChange?.(id);
            }}
          >
            {book}
          </Tabs>
        ) : (
          book
        )}
      </div>
      {hasDossier ? (
        <div ref={record} className={styles.pane}>
          {dossierSlot ??
            renderDossier?.({
              item: selectedItem ?? items.find((item, index) => getItemId(item, index) === selectedId),
              selectedId,
              onBack: back,
            })}
        </div>
      ) : null}
    </div>
  );
}
