import type { ReactNode } from "react";
import { PanelHead } from "../ui/PanelHead";
import styles from "./ListingSection.module.css";

interface ListingSectionProps {
  label: ReactNode;
  /** Stands at the label's right. */
  right?: ReactNode;
  children: ReactNode;
}

/** The frame of every view of the listings. */
export function ListingSection({ label, right, children }: ListingSectionProps) {
  return (
    <section className={styles.section}>
      <PanelHead title={label}>{right}</PanelHead>
      <div className={styles.body}>{children}</div>
    </section>
  );
}
