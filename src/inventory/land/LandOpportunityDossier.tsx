/*
 * Puts the land dossier together from its sources: standing and flags on top, four tabs below, and
 * a decision bar for those allowed to decide. readLand turns the props into one AssessedLand,
 * which the header and the open tab both read, so they work from the same data. The chosen tab is
 * state of the dossier and the note is state of the decision bar; decisions leave through the
 * callbacks.
 */
import { type ReactNode, useState } from "react";
import { TextField } from "../../ui/fields/Field";
import { Tabs } from "../../ui/panels/Tabs";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { LandAuditTab } from "./LandAuditTab";
import { LandCostTab } from "./LandCostTab";
import { LandLegalTab } from "./LandLegalTab";
import styles from "./LandOpportunityDossier.module.css";
import { LandChip } from "./LandPart";
import { LandReturnsTab } from "./LandReturnsTab";
import {
  type AssessedLand,
  flagsOf,
  isApproved,
  isEntitled,
  type LandAssessment,
  type LandSources,
  readLand,
} from "./landAssessment";
import { type LandTheme, landColours } from "./landTheme";

type TabId = "legal" | "cost" | "comps" | "epistemic";

/**
 * The order here is the order of the tabs, and the dossier takes both the tab labels and the views
 * from this list. A new tab needs an id in TabId and a view that can do with the land alone.
 */
export const LAND_DOSSIER_TABS: readonly {
  id: TabId;
  label: string;
  view: (props: { land: AssessedLand }) => ReactNode;
}[] = [
  { id: "legal", label: "Legal, Title & Permit", view: LandLegalTab },
  { id: "cost", label: "Cost & Timeline Pro-Forma", view: LandCostTab },
  { id: "comps", label: "Comps & 3-Scenario Matrix", view: LandReturnsTab },
  { id: "epistemic", label: "Epistemic Audit", view: LandAuditTab },
];

type Decide = (note: string) => void;

/**
 * The decision handlers are optional one by one: a button appears only if its handler is passed
 * and canDecide is set. Each handler receives the note as typed, which may be empty.
 */
interface LandOpportunityDossierProps extends LandSources {
  /** Whether who looks at it decides whether the plot is offered to others. */
  canDecide?: boolean;
  onApprove?: Decide;
  onRequestChanges?: Decide;
  onDecline?: Decide;
  /** Gets the assessment, where there is one. */
  onAskAi?: (assessment?: LandAssessment) => void;
  theme?: Partial<LandTheme>;
}

/** Whether a plot is worth building on: what it is, costs and would bring, and how much of that is proven. */
export function LandOpportunityDossier({ onAskAi, theme, ...props }: LandOpportunityDossierProps) {
  // Has to stand before the early return below, since React needs the same hooks to run on every
  // render.
  const [selected, select] = useState<TabId>("legal");
  // Read anew on each render, so changed props show at once. When readLand finds nothing to show,
  // the whole dossier stays away, decision bar included.
  const land = readLand(props);
  if (!land) return null;
  return (
    <section className={styles.dossier} style={landColours(theme)} aria-label="Permitted development-land dossier">
      <Standing land={land} onAskAi={onAskAi} />
      <Tabs
        label="Land Opportunity Dossier Sections"
        tabs={LAND_DOSSIER_TABS.map(({ id, label }) => ({ id, label: label.toUpperCase() }))}
        selected={selected}
        onSelect={select}
      >
        <div className={styles.parts}>
          {LAND_DOSSIER_TABS.map(({ id, view: View }) => (id === selected ? <View key={id} land={land} /> : null))}
        </div>
      </Tabs>
      {props.canDecide ? <DecisionBar {...props} /> : null}
    </section>
  );
}

/** Whether the plot is offered to others, and what speaks against it. */
function Standing({ land, onAskAi }: { land: AssessedLand } & Pick<LandOpportunityDossierProps, "onAskAi">) {
  // Approval and entitlement are judged separately, so a plot can be approved for distribution and
  // still be marked as a preliminary assumption. The frame takes its colour from the approval
  // alone.
  const approved = isApproved(land);
  const entitled = isEntitled(land);
  // A flag reads "⚠ code: label — message"; with an empty message the dash is left out and the
  // chip gets no title.
  const flags = flagsOf(land);
  return (
    <header className={styles.standing} data-tone={approved ? "green" : "amber"}>
      <h3>PERMITTED DEVELOPMENT-LAND DOSSIER</h3>
      <div className={styles.chips}>
        <LandChip tone={approved ? "green" : "amber"}>
          {approved
            ? "APPROVED FOR MULTI-CHANNEL DISTRIBUTION (Developers · Investors · Brokers · Agents)"
            : "PENDING HOUSE APPROVAL — WITHHELD FROM DISTRIBUTION"}
        </LandChip>
        <LandChip tone={entitled ? "green" : "amber"}>
          {entitled ? "VERIFIED PLANNING ENTITLEMENT" : "PRELIMINARY DEVELOPMENT ASSUMPTION"}
        </LandChip>
      </div>
      {onAskAi ? (
        <PortalButton small onClick={() => onAskAi(land.given)}>
          ASK DESK AI ABOUT THIS PLOT
        </PortalButton>
      ) : null}
      {flags.length > 0 ? (
        <div className={styles.chips}>
          {flags.map(({ code, label, tone, message }, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a plot may carry the same flag twice
            <LandChip key={at} tone={tone} title={message || undefined}>
              {`⚠ ${code}: ${label}${message && ` — ${message}`}`}
            </LandChip>
          ))}
        </div>
      ) : null}
    </header>
  );
}

/**
 * Stands outside the tabs, so a half-written note survives a change of tab. It is lost when
 * canDecide turns false, because the bar is then unmounted.
 */
function DecisionBar({ onApprove, onRequestChanges, onDecline }: LandOpportunityDossierProps) {
  // One note is shared by the three buttons and is not cleared after a decision, so a second click
  // sends the same text again.
  const [note, setNote] = useState("");
  return (
    <div className={styles.decision}>
      <TextField
        label="House note on this plot"
        labelHidden
        placeholder="House underwriting / distribution note…"
        value={note}
        onChange={({ target }) => setNote(target.value)}
      />
      {onApprove ? (
        <PortalButton className={styles.approve} onClick={() => onApprove(note)}>
          APPROVE &amp; DISTRIBUTE
        </PortalButton>
      ) : null}
      {onRequestChanges ? (
        <PortalButton className={styles.change} onClick={() => onRequestChanges(note)}>
          REQUEST CHANGES
        </PortalButton>
      ) : null}
      {onDecline ? (
        <PortalButton danger onClick={() => onDecline(note)}>
          DECLINE
        </PortalButton>
      ) : null}
    </div>
  );
}
