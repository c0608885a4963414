/*
 * Shows the kind of a commercial property and those of its specs that are filled in as one list of
 * labels and values, or nothing at all when there are none.
 */
import type { ReplyRecord } from "../../session/requests/replyFields";
import { COMMERCIAL_SUBTYPES } from "./commercialSubtypes";
import styles from "./subtypes.module.css";

/**
 * The list follows this order. A unit is appended as it stands, so 12 becomes "12m" and 120
 * becomes "120 kW".
 */
const SPECS: readonly [label: string, key: string, unit?: string][] = [
  ["FRONTAGE", "frontage_m", "m"],
  ["CLEARANCE", "clearance_height_m", "m"],
  ["POWER", "power_capacity_kw", " kW"],
  ["BAYS", "loading_bays_count"],
  ["KEYS", "room_keys_count"],
  ["FIT-OUT", "fitout_condition"],
  ["GRADE", "building_grade"],
  ["OCCUPANCY", "occupancy_status"],
];

/** A commercial property in one line. */
export function CommercialSpecsSummary({ specs = {}, subtype = "" }: { specs?: ReplyRecord; subtype?: string }) {
  // Only own keys count, so a subtype called "constructor" finds nothing. An unknown subtype is
  // shown as written.
  const known = Object.hasOwn(COMMERCIAL_SUBTYPES, subtype) ? COMMERCIAL_SUBTYPES[subtype] : undefined;
  const items = [
    ...(subtype ? [["TYPE", known?.label ?? subtype]] : []),
    ...SPECS.filter(([, key]) => specs[key]).map(([label, key, unit = ""]) => [label, `${specs[key]}${unit}`]),
  ];
  if (items.length === 0) return null;
  return (
    <ul className={styles.summary} data-testid="commercial-specs-summary">
      {items.map(([label, shown]) => (
        <li key={label}>
          <strong>{label}:</strong> {shown}
        </li>
      ))}
    </ul>
  );
}
