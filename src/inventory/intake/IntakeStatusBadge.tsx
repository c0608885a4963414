/*
 * Shows an intake status as a chip with a toned dot and a word.
 */
import type { CSSProperties } from "react";
import { InventoryChip } from "../../ui/primitives/InventoryChip";
import { classNames } from "../../ui/styles/classNames";
import styles from "./intake.module.css";
import { deriveIntakeStatus, intakeStatusConfig } from "./intakeStatus";

interface IntakeStatusBadgeProps {
  status?: string;
  /** Tells it where there is no status. */
  listing?: object;
  size?: "normal" | "small";
  style?: CSSProperties;
}

/** How far a listing's intake is, in a word. */
export function IntakeStatusBadge({ status, listing, size = "normal", style }: IntakeStatusBadgeProps) {
  // An empty status counts as none. With no listing either, deriveIntakeStatus gives
  // draft_created.
  const now = status || deriveIntakeStatus(listing);
  // The dot keeps a dim tone through data-tone, whereas the chip around it gets gold instead.
  const { badgeLabel, tone } = intakeStatusConfig(now);
  return (
    <InventoryChip tone={tone === "dim" ? "gold" : tone} style={style}>
      <span className={classNames(styles.badge, size === "small" && styles.small)}>
        <i
          aria-hidden="true"
          data-tone={tone}
          className={classNames(styles.dot, now === "media_processing" && styles.pulsing)}
        />
        {badgeLabel}
      </span>
    </InventoryChip>
  );
}
