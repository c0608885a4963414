import { type ReactNode, useId } from "react";
import type { FieldOption } from "../../ui/fields/Field";
import { SelectField, TextField } from "../../ui/fields/Field";
import { counted } from "../../ui/formats/counted";
import { WordButton } from "../../ui/primitives/WordButton";
import { type BookChoice, useChoice, wordsOf } from "../../workspace/registerBook/bookChoice";
import styles from "./InventoryBookShell.module.css";

/** What a search, a filter or the intake form holds is kept by the book, unless its owner hands it in. */
export interface InventoryBookHeaderProps {
  searchValue?: string | null;
  defaultSearchValue?: string;
  onSearchChange?: (text: string) => void;
  searchPlaceholder?: string;
  showBedroomFilter?: boolean;
  bedroomFilter?: string;
  onBedroomFilterChange?: (value: string) => void;
  bedroomOptions?: readonly FieldOption[];
  showStatusFilter?: boolean;
  statusFilter?: string;
  onStatusFilterChange?: (value: string) => void;
  statusOptions?: readonly FieldOption[];
  filterPills?: readonly BookChoice[];
  activeFilterPill?: string;
  onFilterPillChange?: (id: string) => void;
  toolbarExtraSlot?: ReactNode;
  savedOnly?: boolean;
  savedCount?: number;
  onToggleSavedOnly?: () => void;
  compareActive?: boolean;
  compareCount?: number;
  onToggleCompare?: () => void;
  /** The comparison. */
  compareSlot?: ReactNode;
  onRefresh?: () => void;
  refreshing?: boolean;
  /** The form by which properties come in. */
  intakeSlot?: ReactNode;
  intakeButtonLabel?: string;
  intakeOpen?: boolean | null;
  defaultIntakeOpen?: boolean;
  onIntakeOpenChange?: (open: boolean) => void;
}

const BEDROOMS: readonly FieldOption[] = [
  { value: "", label: "ALL BEDS" },
  { value: "0", label: "STUDIO" },
  ...["1", "2", "3", "4"].map((value) => ({ value, label: `${value} BR` })),
  { value: "5", label: "5+ BR" },
];
const STATUSES: readonly FieldOption[] = [
  { value: "", label: "ALL STATUSES" },
  ...["active", "live", "submitted", "draft", "reserved"].map((value) => ({ value, label: value.toUpperCase() })),
];

/** All that narrows a book's list, and what stands between it and the list. */
export function InventoryBookHeader(props: InventoryBookHeaderProps) {
  const { filterPills = [], intakeSlot, onToggleSavedOnly, onToggleCompare, onRefresh, refreshing = false } = props;
  const [search, setSearch] = useChoice(props.searchValue, props.defaultSearchValue ?? "");
  const [isIntakeOpen, openIntake] = useChoice(props.intakeOpen, props.defaultIntakeOpen ?? false);
  const intakeId = useId();
  const toggleIntake = () => {
    openIntake(!isIntakeOpen);
    props.onIntakeOpenChange?.(!isIntakeOpen);
  };
  return (
    <>
      <div className={styles.toolbar}>
        <div className={styles.search}>
          <TextField
            label="Search inventory"
            labelHidden
            type="search"
            placeholder={props.searchPlaceholder ?? "Search project, building, unit, community, ref..."}
            value={search ?? ""}
            onChange={({ target }) => {
              setSearch(target.value);
              props.onSearchChange?.(target.value);
            }}
          />
        </div>
        {props.showBedroomFilter ? (
          <SelectField
            label="Filter by bedrooms"
            labelHidden
            options={props.bedroomOptions ?? BEDROOMS}
            value={props.bedroomFilter ?? ""}
            onChange={({ target }) => props.onBedroomFilterChange?.(target.value)}
          />
        ) : null}
        {props.showStatusFilter ? (
          <SelectField
            label="Filter by status"
            labelHidden
            options={props.statusOptions ?? STATUSES}
            value={props.statusFilter ?? ""}
            onChange={({ target }) => props.onStatusFilterChange?.(target.value)}
          />
        ) : null}
        <div className={styles.words}>
          {onToggleSavedOnly ? (
            <WordButton quiet aria-pressed={props.savedOnly ?? false} onClick={onToggleSavedOnly}>
              {counted("SAVED", props.savedCount)}
            </WordButton>
          ) : null}
          {onToggleCompare ? (
            <WordButton quiet aria-pressed={props.compareActive ?? false} onClick={onToggleCompare}>
              {counted("COMPARE", props.compareCount)}
            </WordButton>
          ) : null}
          {onRefresh ? (
            <WordButton quiet longest="REFRESHING..." disabled={refreshing} onClick={onRefresh}>
              {refreshing ? "REFRESHING..." : "REFRESH"}
            </WordButton>
          ) : null}
          {props.toolbarExtraSlot}
          {intakeSlot ? (
            <WordButton aria-expanded={Boolean(isIntakeOpen)} aria-controls={intakeId} onClick={toggleIntake}>
              {isIntakeOpen ? "Close Intake Form" : (props.intakeButtonLabel ?? "+ Upload / Add Inventory")}
            </WordButton>
          ) : null}
        </div>
      </div>
      {filterPills.length > 0 ? (
        <div className={styles.words}>
          {filterPills.map((pill) => (
            <WordButton
              key={pill.id}
              quiet
              aria-pressed={pill.id === props.activeFilterPill}
              onClick={() => props.onFilterPillChange?.(pill.id)}
            >
              {wordsOf(pill)}
            </WordButton>
          ))}
        </div>
      ) : null}
      {intakeSlot && isIntakeOpen ? (
        <section id={intakeId} className={styles.intake}>
          <header>
            <h3>INVENTORY UPLOAD & IMPORT</h3>
            <WordButton quiet onClick={toggleIntake}>
              COLLAPSE
            </WordButton>
          </header>
          {intakeSlot}
        </section>
      ) : null}
      {props.compareSlot}
    </>
  );
}
