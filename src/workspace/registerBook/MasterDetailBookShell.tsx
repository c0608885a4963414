/*
 * Draws a register as a rail of records with the dossier of one of them, and keeps whichever
 * choices the owner doesn't hold. A press on a row goes through `select`, which stores the id and
 * tells the owner; the id then marks the row and finds the record for `BookDossier`. `BookHeader`
 * keeps the search text and the filter by the same rule. Neither of them narrows the list here:
 * the owner hears of them and hands in other `items`.
 */
import { type CSSProperties, Fragment, type MouseEvent, type ReactNode } from "react";
import { isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { TextField } from "../../ui/fields/Field";
import { useRecordPanes } from "../../ui/lists/useOpenedRecord";
import { Tabs } from "../../ui/panels/Tabs";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { BookStanding } from "./BookStanding";
import { type BookChoice, useChoice, useChosenId, wordsOf } from "./bookChoice";
import { DefaultMasterRailRow } from "./DefaultMasterRailRow";
import styles from "./MasterDetailBookShell.module.css";

type Press = MouseEvent<HTMLElement>;

/**
 * What `renderRow` gets beside the record. The row has to call `onSelect` itself, since the shell
 * puts no press handler around it.
 */
interface RowInputs {
  id: string;
  index: number;
  selected: boolean;
  onSelect: (press?: Press) => void;
}

/**
 * The `item` is undefined when the selected id fits none of the `items` and the owner gives no
 * `selectedItem`, for example after a search has dropped the record from the list. A dossier must
 * be able to draw with the id alone.
 */
interface DossierInputs {
  item: ReplyRecord | undefined;
  selectedId: string;
  activeTab: string;
  setActiveTab: (id: string) => void;
  onBack: () => void;
}

/**
 * The search text, the filter, the selected record and the dossier's tab are each kept by the shell, unless the owner
 * hands them in; either way the owner hears every choice.
 */
interface MasterDetailBookShellProps {
  title?: string;
  subtitle?: ReactNode;
  policyBannerSlot?: ReactNode;
  headerActionsSlot?: ReactNode;
  searchValue?: string;
  defaultSearchValue?: string;
  /**
   * This or `searchValue` makes the search field appear; `defaultSearchValue` alone doesn't.
   */
  onSearchChange?: (text: string) => void;
  searchPlaceholder?: string;
  filters?: readonly BookChoice[];
  /** Take the place of the filters. */
  scopePills?: readonly BookChoice[];
  activeFilter?: string;
  defaultFilter?: string;
  onFilterChange?: (id: string) => void;
  railHeaderSlot?: ReactNode;
  railFooterSlot?: ReactNode;
  items?: readonly ReplyRecord[];
  /**
   * Must give a record the same id each time, for the row's key, its marking and the finding of
   * the dossier's record all rest on it.
   */
  getItemId?: (item: unknown, index: number) => string;
  /** Null while the owner has none selected. */
  selectedId?: string | null;
  selectedItem?: ReplyRecord | null;
  onSelectItem?: (id: string | null, item: ReplyRecord | null, press?: Press) => void;
  renderRow?: (item: ReplyRecord, row: RowInputs) => ReactNode;
  backLabel?: string;
  alwaysShowBack?: boolean;
  /**
   * Takes the place of the `onSelectItem(null, null)` call on the way back, so an owner that holds
   * the selection and gives this must clear it here.
   */
  onBack?: () => void;
  loading?: boolean;
  error?: string;
  onRetry?: () => void;
  emptyMessage?: string;
  emptySelectionMessage?: string;
  dossierHeaderSlot?: ReactNode;
  dossierTabs?: readonly BookChoice[];
  activeDossierTab?: string;
  defaultDossierTab?: string;
  onDossierTabChange?: (id: string) => void;
  renderDossier?: (dossier: DossierInputs) => ReactNode;
  dossierSlot?: ReactNode;
  children?: ReactNode;
  style?: CSSProperties;
  className?: string;
  dataTestId?: string;
}

/** In pixels of the register itself, not of the window. */
const BOTH_PANES_FROM = 720;
const PLACEHOLDERS = 5;

/** What tells a record apart: its id or reference, else its place in the list. */
export function masterRowId(item: unknown, index: number): string {
  // Anything that isn't a record counts as an empty one and gets its index. At index 2, `{
  // client_key: "c7" }` gives "c7" and `{}` gives "2". Only null and undefined are passed over, so
  // an id of 0 gives "0". An id taken from the index moves to another record when the list is
  // sorted or filtered.
  const record = isRecord(item) ? item : {};
  return String(record.id ?? record.client_key ?? record.customer_id ?? record.ref ?? index);
}

/** A register: its records in a rail, and the dossier of one of them beside it, or in its place in a narrow panel. */
export function MasterDetailBookShell(props: MasterDetailBookShellProps) {
  const { items = [], getItemId = masterRowId, selectedItem, renderRow, loading = false, error = "" } = props;
  // The place of the owner's record in the list isn't known here, so 0 is passed; the record needs
  // an id of its own to match its row.
  const ownerId = selectedItem ? getItemId(selectedItem, 0) : null;
  // The record serves when `selectedId` is undefined or null, so a `selectedItem` keeps its
  // dossier open even beside a `selectedId` of null. When both are given, `selectedId` decides
  // which row is marked, while the dossier still shows `selectedItem`.
  const [selectedId, choose] = useChosenId(props.selectedId, ownerId);
  // An empty string means that no tab is chosen yet. The dossier then falls back to the first of
  // `dossierTabs`, worked out at each render, so tabs that arrive late still get a selected one.
  const [tab, chooseTab] = useChoice(props.activeDossierTab, props.defaultDossierTab ?? "");
  // While the owner holds the selection, `choose` changes nothing, and the row is marked only once
  // the owner hands the new id back.
  const select = (id: string, item: ReplyRecord, press?: Press) => {
    choose(id);
    props.onSelectItem?.(id, item, press);
  };
  // Serves both the panes' hook and the dossier's button, so that either way back clears the same
  // choice and tells the owner alike.
  const back = () => {
    choose(null);
    if (props.onBack) props.onBack();
    else props.onSelectItem?.(null, null);
  };
  const { list, record } = useRecordPanes(selectedId, { besideFrom: BOTH_PANES_FROM, onBack: back });

  return (
    <div
      className={classNames(styles.root, props.className)}
      style={props.style}
      data-testid={props.dataTestId ?? "master-detail-book-shell"}
    >
      <BookHeader {...props} />
      <div className={styles.body} data-testid="master-detail-body" data-has-selection={selectedId !== null}>
        <div ref={list} className={styles.rail} data-testid="master-detail-rail">
          {props.railHeaderSlot}
          <BookStanding
            count={items.length}
            loading={loading}
            error={error}
            onRetry={props.onRetry}
            emptyMessage={props.emptyMessage ?? "No records match the active filter or search."}
            placeholders={PLACEHOLDERS}
            testId="master-detail"
          />
          {items.map((item, index) => {
            // If two records share an id, both rows are marked as selected and the dossier shows
            // the first of them.
            const id = getItemId(item, index);
            const row = {
              id,
              index,
              selected: id === selectedId,
              onSelect: (press?: Press) => select(id, item, press),
            };
            // The key sits on the fragment, so what `renderRow` returns needs none.
            return (
              <Fragment key={id}>
                {renderRow ? renderRow(item, row) : <DefaultMasterRailRow item={item} {...row} />}
              </Fragment>
            );
          })}
          {props.railFooterSlot}
        </div>
        <div ref={record} className={styles.detail} data-testid="master-detail-pane">
          {selectedId === null ? (
            <p className={styles.empty} data-testid="master-detail-no-selection">
              {props.emptySelectionMessage ?? "Select a record from the list to inspect its full dossier."}
            </p>
          ) : (
            <BookDossier
              {...props}
              item={selectedItem ?? items.find((item, index) => getItemId(item, index) === selectedId)}
              selectedId={selectedId}
              activeTab={tab || (props.dossierTabs?.[0]?.id ?? "")}
              setActiveTab={(id) => {
                chooseTab(id);
                props.onDossierTabChange?.(id);
              }}
              onBack={back}
            />
          )}
        </div>
      </div>
    </div>
  );
}

/**
 * Stands apart from the rail and keeps its own search text and filter, so typing in a field that
 * the owner doesn't hold redraws the header alone, unless the owner answers `onSearchChange` with
 * new props.
 */
function BookHeader(props: MasterDetailBookShellProps) {
  const { title, subtitle, headerActionsSlot, searchValue, onSearchChange } = props;
  const { searchPlaceholder = "Search records..." } = props;
  // An empty `scopePills` still takes the place of the filters and leaves no pills at all; only
  // leaving it out brings the filters back.
  const pills = props.scopePills ?? props.filters ?? [];
  const [search, setSearch] = useChoice(searchValue, props.defaultSearchValue ?? "");
  // With no filter named, the pill whose id is "all" is shown as pressed; if there is none, no
  // pill is.
  const [filter, setFilter] = useChoice(props.activeFilter, props.defaultFilter ?? "all");
  const hasSearch = onSearchChange !== undefined || searchValue !== undefined;
  return (
    <header className={styles.header} data-testid="master-detail-header">
      {props.policyBannerSlot}
      {title || subtitle || headerActionsSlot ? (
        <div className={styles.line}>
          <div className={styles.naming}>
            {title ? <h2>{title.toUpperCase()}</h2> : null}
            {subtitle ? <p>{subtitle}</p> : null}
          </div>
          {headerActionsSlot}
        </div>
      ) : null}
      {pills.length > 0 || hasSearch ? (
        <div className={styles.line}>
          {pills.length > 0 ? (
            <div className={styles.pills} data-testid="master-detail-filter-pills">
              {pills.map((pill) => (
                <WordButton
                  key={pill.id}
                  quiet
                  aria-pressed={pill.id === filter}
                  data-testid={`master-detail-pill-${pill.id}`}
                  onClick={() => {
                    // Pressing the pill that is already pressed tells the owner again; it doesn't
                    // switch the filter off.
                    setFilter(pill.id);
                    props.onFilterChange?.(pill.id);
                  }}
                >
                  {wordsOf(pill)}
                </WordButton>
              ))}
            </div>
          ) : null}
          {hasSearch ? (
            <div className={styles.search}>
              <TextField
                label={searchPlaceholder}
                labelHidden
                type="search"
                placeholder={searchPlaceholder}
                value={search}
                data-testid="master-detail-search"
                onChange={({ target }) => {
                  setSearch(target.value);
                  onSearchChange?.(target.value);
                }}
              />
            </div>
          ) : null}
        </div>
      ) : null}
    </header>
  );
}

/**
 * Takes `renderDossier` and the tabs out of the props and puts what was drawn inside the tabs, or
 * bare when there are none. The tab only reaches the content through `activeTab`: a `dossierSlot`
 * or `children` stay the same whichever tab is selected, unless the owner changes them.
 */
function BookDossier({ renderDossier, dossierTabs = [], ...props }: MasterDetailBookShellProps & DossierInputs) {
  const { item, selectedId, activeTab, setActiveTab, onBack } = props;
  // A `renderDossier` that returns null leaves the dossier empty; the slot and the children are
  // used only when no such function is given.
  const dossier = renderDossier
    ? renderDossier({ item, selectedId, activeTab, setActiveTab, onBack })
    : (props.dossierSlot ?? props.children);
  return (
    <>
      <div className={styles.back} data-always-show={props.alwaysShowBack ?? false}>
        <WordButton quiet data-testid="master-detail-back-btn" onClick={onBack}>
          {props.backLabel ?? "← Back to list"}
        </WordButton>
      </div>
      {props.dossierHeaderSlot}
      {dossierTabs.length > 0 ? (
        <Tabs
          label="Dossier sections"
          data-testid="master-detail-dossier-tabs"
          tabs={dossierTabs.map((tab) => ({
            id: tab.id,
            label: wordsOf(tab),
            "data-testid": `master-dossier-tab-${tab.id}`,
          }))}
          selected={activeTab}
          onSelect={setActiveTab}
        >
          {dossier}
        </Tabs>
      ) : (
        dossier
      )}
    </>
  );
}
