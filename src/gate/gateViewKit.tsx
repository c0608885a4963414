import type { ReactNode } from "react";
import { OrnamentDivider } from "../ui/primitives/OrnamentDivider";
import { PanelSection } from "../ui/primitives/PanelSection";
import { PortalButton, type PortalButtonProps } from "../ui/primitives/PortalButton";
import { classNames } from "../ui/styles/classNames";
import styles from "./gateViewKit.module.css";

/** Fields bring their own label. */
export {
  FieldGroup as GateField,
  SelectField as GateSelect,
  TextAreaField as GateTextarea,
  TextField as GateInput,
} from "../ui/fields/Field";
export { ErrorStrip as GateAlert } from "../ui/primitives/ErrorStrip";

/** A line button as wide as its form; `primary` fills it, `small` makes it as wide as its text. */
export function GateButton({ small = false, ...button }: PortalButtonProps) {
  return <PortalButton full={!small} small={small} {...button} />;
}

/** The card that holds a screen; `mark` replaces its diamond. Its paragraphs and forms need no style of their own. */
export function GateSection({ label, mark, children }: { label: string; mark?: ReactNode; children: ReactNode }) {
  return (
    <PanelSection
      label={<h1 className={styles.title}>{label}</h1>}
      left={mark ? <span className={styles.mark}>{mark}</span> : undefined}
    >
      <div className={styles.body}>{children}</div>
    </PanelSection>
  );
}

/** The small buttons under a section. */
export function GateFoot({ children }: { children: ReactNode }) {
  return <div className={styles.foot}>{children}</div>;
}

/** The House's name over a short ornament; large at the front door, smaller above a section. */
export function GateWordmark({ large = false }: { large?: boolean }) {
  return (
    <div className={classNames(styles.wordmark, large && styles.large)}>
      <div className={styles.name}>
        ZORV <span className={styles.gold}>QENT</span>
      </div>
      <div className={styles.rule}>
        <OrnamentDivider />
      </div>
    </div>
  );
}

/** The House's monogram at a screen's foot, for show only. */
export function GateEmblem() {
  return (
    <img
      className={styles.emblem}
      src="/brand/zq-monogram-512.png"
      srcSet="/brand/zq-monogram-512.png 1x, /brand/zq-monogram-1024.png 2x"
      width={64}
      height={64}
      alt=""
    />
  );
}

/** The gate's page: one column in the middle of the window, and the House's two lines under it. */
export function GatePage({ wide = false, children }: { wide?: boolean; children: ReactNode }) {
  return (
    <div className={styles.page}>
      <main className={classNames(styles.column, wide && styles.wide)}>{children}</main>
      <footer className={styles.footer}>
        <div>ZORV QENT · PRIVATE PROPERTY TRADING HOUSE · DUBAI — RAK — ABU DHABI</div>
        <div>BY INVITATION ONLY · APPLICATIONS REVIEWED BY THE DESK</div>
      </footer>
    </div>
  );
}
