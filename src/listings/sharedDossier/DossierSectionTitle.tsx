import type { ReactNode } from "react";
import styles from "./DossierSectionTitle.module.css";

/** The heading of one part of a property's dossier. */
export function DossierSectionTitle({ children, right }: { children: ReactNode; right?: ReactNode }) {
  return (
    <header className={styles.head}>
      <h3 className={styles.heading}>{children}</h3>
      {right}
    </header>
  );
}
