import type { ReactNode } from "react";
import { InventoryChip } from "../../ui/primitives/InventoryChip";
import { classNames } from "../../ui/styles/classNames";
import styles from "./LandOpportunityDossier.module.css";

interface LandPartProps {
  heading: ReactNode;
  /** A coloured part stands in a frame. */
  tone?: "green" | "amber" | "red";
  children: ReactNode;
}

/** What stands below one heading of the land dossier. */
export function LandPart({ heading, tone, children }: LandPartProps) {
  return (
    <section className={classNames(styles.part, tone && styles.framed)} data-tone={tone}>
      <h4>{heading}</h4>
      {children}
    </section>
  );
}

interface LandChipProps {
  tone?: string;
  title?: string;
  children: ReactNode;
}

/** A chip that says a whole sentence or a file's name, on as many lines as it takes. */
export const LandChip = ({ tone, title, children }: LandChipProps) => (
  <InventoryChip tone={tone} title={title} style={{ whiteSpace: "normal", textTransform: "none" }}>
    {children}
  </InventoryChip>
);
