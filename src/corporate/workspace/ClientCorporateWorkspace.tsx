import { use, useState } from "react";
import { ProjectAtHandContext } from "../drafts/projectAtHand";
import { OfficeHead } from "../OfficeHead";
import { InvestmentOpportunities } from "../opportunities/InvestmentOpportunities";
import styles from "./ClientCorporateWorkspace.module.css";
import { CorporateWorkspace } from "./CorporateWorkspace";
import type { WorkspaceTab } from "./WorkspaceTabs";

interface ClientCorporateWorkspaceProps {
  /** "services" stands beside a conversation, and shows its project where that has one. */
  section?: "all" | "services" | "investments";
  memberName?: string;
  /** The tab asked for, each time that `openSeq` counts on. */
  initialTab?: string;
  openSeq?: number;
  /** Leads to the whole workspace. */
  onOpenFull?: () => void;
}

/** The Private Office as its client has it: their projects, and what the House offers them to invest in. */
export function ClientCorporateWorkspace(props: ClientCorporateWorkspaceProps) {
  const { section = "all", memberName, initialTab, openSeq, onOpenFull } = props;
  const atHand = use(ProjectAtHandContext);
  const [tab, setTab] = useState<WorkspaceTab>("build");
  const isBeside = section === "services";
  return (
    <div className={styles.view} data-section={section}>
      {section === "all" ? null : (
        <OfficeHead onOpenFull={onOpenFull}>
          {section === "investments" ? "Corporate · curated opportunities & private data rooms" : undefined}
        </OfficeHead>
      )}
      {section === "investments" ? null : (
        <div className={styles.frame} data-builds={tab === "build" || undefined}>
          <CorporateWorkspace
            roleLabel="a private client"
            memberName={memberName}
            initialTab={initialTab}
            openSeq={openSeq}
            beside={isBeside ? atHand : null}
            autoSizeListTabs={!isBeside}
            onTabChange={setTab}
            onOpenFullWorkspace={isBeside ? onOpenFull : undefined}
          />
        </div>
      )}
      {isBeside ? null : <InvestmentOpportunities />}
    </div>
  );
}
