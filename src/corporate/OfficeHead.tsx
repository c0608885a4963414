import { PortalButton } from "../ui/primitives/PortalButton";
import { SpacedLabel } from "../ui/primitives/SpacedLabel";
import styles from "./OfficeHead.module.css";

interface OfficeHeadProps {
  /** What the panel shows, where its content doesn't say so itself. */
  children?: string;
  /** Leads to the whole workspace. */
  onOpenFull?: () => void;
}

/** Heads a panel of the Private Office beside the conversation. */
export const OfficeHead = ({ children, onOpenFull }: OfficeHeadProps) => (
  <div className={styles.head}>
    {children ? <SpacedLabel color="var(--zq-gold-text)">{children}</SpacedLabel> : null}
    {onOpenFull ? (
      <PortalButton small onClick={onOpenFull}>
        OPEN FULL CORPORATE WORKSPACE →
      </PortalButton>
    ) : null}
  </div>
);
