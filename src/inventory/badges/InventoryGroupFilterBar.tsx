import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { normalizeInventoryAudience } from "../provenance/inventoryAudience";
import type { InventoryFilterKey } from "../provenance/inventoryFilter";
import { INVENTORY_GROUPS } from "../provenance/inventoryGroups";
import styles from "./badges.module.css";

interface InventoryGroupFilterBarProps {
  value?: string;
  onChange?: (key: InventoryFilterKey) => void;
  counts?: Readonly<Partial<Record<string, number>>>;
  compact?: boolean;
  audience?: string;
}

const FILTERS: readonly { key: InventoryFilterKey; shortLabel: string }[] = [
  { key: "all", shortLabel: "All" },
  ...INVENTORY_GROUPS,
  { key: "source_review", shortLabel: "Source Review" },
];

/** Narrows the House's book to one kind of stock, or to what waits for a review. */
export function InventoryGroupFilterBar(props: InventoryGroupFilterBarProps) {
  const { value = "all", onChange, counts = {}, compact = false, audience = "house" } = props;
  if (normalizeInventoryAudience(audience) !== "house") return null;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame
    <div role="group" aria-label="Inventory groups" className={classNames(styles.filters, compact && styles.compact)}>
      {FILTERS.map(({ key, shortLabel }) => {
        const count = counts[key];
        const isWaiting = key === "source_review" && (key === value || Number(count) > 0);
        return (
          <WordButton
            key={key}
            quiet
            aria-pressed={key === value}
            className={classNames(isWaiting && styles.waiting)}
            onClick={() => onChange?.(key)}
          >
            {shortLabel}
            {count === undefined ? null : ` · ${count}`}
          </WordButton>
        );
      })}
    </div>
  );
}
