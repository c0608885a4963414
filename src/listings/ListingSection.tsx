import type { ReactNode } from "react";
import { PanelHead } from "../ui/panels/PanelHead";
import styles from "./ListingSection.module.css";

interface ListingSectionProps {
  label: ReactNode;
  /** Stands at the label's right. */
  right?: ReactNode;
  /** Leads from one home back to the list. */
  onBack?: () => void;
  children: ReactNode;
}

/** The frame of every view of the listings. */
export function ListingSection({ label, right, onBack, children }: ListingSectionProps) {
  return (
    <section className={styles.section}>
      <PanelHead title={label} back={onBack && { label: "Back", onClick: onBack }}>
        {right}
      </PanelHead>
      <div className={styles.body}>{children}</div>
    </section>
  );
}
