import { PortalButton } from "../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { InvestmentOpportunities } from "../opportunities/InvestmentOpportunities";
import styles from "./ClientCorporateWorkspace.module.css";

interface ClientCorporateWorkspaceProps {
  section: "investments";
  /** Leads to the whole workspace. */
  onOpenFull?: () => void;
}

/** The Private Office as its client has it: what the House offers them to invest in. */
export function ClientCorporateWorkspace({ section, onOpenFull }: ClientCorporateWorkspaceProps) {
  return (
    <div className={styles.view} data-section={section}>
      {onOpenFull ? (
        <PortalButton small className={styles.full} onClick={onOpenFull}>
          OPEN FULL CORPORATE WORKSPACE →
        </PortalButton>
      ) : null}
      <SpacedLabel color="var(--zq-gold-text)">Corporate · curated opportunities & private data rooms</SpacedLabel>
      <InvestmentOpportunities />
    </div>
  );
}
