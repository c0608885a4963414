import type { ReactNode } from "react";
import { classNames } from "../ui/styles/classNames";
import styles from "./ListingBlock.module.css";
import { DossierSectionTitle } from "./sharedDossier/DossierSectionTitle";

interface ListingBlockProps {
  heading: ReactNode;
  /** Stands at the heading's right. */
  right?: ReactNode;
  className?: string;
  children?: ReactNode;
}

/** One part of a listings view under its heading. */
export function ListingBlock({ heading, right, className, children }: ListingBlockProps) {
  return (
    <section className={classNames(styles.block, className)}>
      <DossierSectionTitle right={right}>{heading}</DossierSectionTitle>
      {children}
    </section>
  );
}
