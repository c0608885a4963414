/*
 * Shows one holding in a dialog: its key figures on top and below them tabs that depend on whether
 * it is off-plan. useManagedProperty supplies the property, the actions on it and their outcome,
 * which the figures and several tabs share. Half-typed entries, the renewal and the commute answer
 * are kept in the dossier itself, because just the chosen tab is rendered and would lose them on a
 * change of tab. What is typed but not sent is watched, so that leaving can be questioned first.
 */
import { useState } from "react";
import { Outcome } from "../../session/actions/Outcome";
import { ConfirmBox } from "../../ui/dialogs/ConfirmBox";
import { Dialog } from "../../ui/dialogs/Dialog";
import { useEntry } from "../../ui/fields/useEntry";
import { deviceFigure, formatPortfolioAed, formatPortfolioPercent } from "../../ui/formats/moneyText";
import { Tabs } from "../../ui/panels/Tabs";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { WordButton } from "../../ui/primitives/WordButton";
import { KeyFigure, KeyFigures } from "../book/KeyFigures";
import type { ManagedProperty } from "../book/managedPropertyRecords";
import {
  classText,
  equityOf,
  gainOf,
  grossYieldOf,
  known,
  loanToValueOf,
  nameOf,
  progressText,
  rentOf,
  worthOf,
} from "../book/propertyFigures";
import styles from "./dossier.module.css";
import { CashflowsTab, ConnectivityTab, FinancingTab, OverviewTab, useConnectivity } from "./FactTabs";
import { MilestonesTab, NO_MILESTONE } from "./MilestonesTab";
import { type Renewal, renewalOf } from "./RentCapCalculator";
import { NO_LEASE, TenancyTab } from "./TenancyTab";
import { type ManagedPropertyState, useManagedProperty } from "./useManagedProperty";

interface ManagedPropertyDossierProps {
  propertyId: string;
  onClose: () => void;
  /** The House is asked to sell it: its sale will stand behind this window. */
  onInitiateDisposal: () => void;
  /** The question goes to the conversation, out of reach while this window lies over it. */
  onAskConcierge?: (prompt: string) => void;
}

const ALWAYS = ["overview"] as const;
/**
 * Gives an off-plan home overview, milestones, financing and connectivity, and other homes tenancy
 * and cashflows in place of milestones. The "as const" keeps the ids literal, and TabId is made
 * from them.
 */
const ids = (isOffplan: boolean) =>
  [
    ...ALWAYS,
    ...(isOffplan ? (["milestones"] as const) : (["tenancy", "cashflows"] as const)),
    "financing",
    "connectivity",
  ] as const;
type TabId = ReturnType<typeof ids>[number];
/**
 * Typed by TabId, so a tab added to ids doesn't compile until it has a label here and contents in
 * the dossier.
 */
const LABELS: Record<TabId, string> = {
  overview: "Overview & DLD",
  milestones: "SPA Milestones & Escrow",
  tenancy: "Tenancy & RERA 43",
  cashflows: "Cashflows & Cheques",
  financing: "Financing & Covenants",
  connectivity: "Commute Connectivity",
};

/**
 * The four figures at the top. The last one is construction progress for an off-plan home and
 * gross yield for the others; until the property is loaded it is the yield.
 */
function Figures({ state: { property, refreshDldValuation, busy, isRefreshing } }: { state: ManagedPropertyState }) {
  // Reads a figure from the property and writes it, leaving to known what to show when either the
  // property or the figure is missing.
  const figure = (read: (home: ManagedProperty) => number | undefined, write: (value: number) => string) =>
    known(property && read(property), write);
  // What the gain is measured against: 2,000,000 paid and a gain of 500,000 make 25 percent.
  const paid = property?.acquisition_price_aed ?? 0;
  const gain = property && gainOf(property);
  // A gain of 0 is no loss, so it is green and gets a plus; an unknown gain has no tone at all.
  const isLoss = gain !== undefined && gain < 0;
  // Wraps a writer so that a plus goes before what isn't a loss. For a loss nothing is added, as
  // the minus comes with the value.
  const signed = (write: (value: number) => string) => (value: number) => (isLoss ? "" : "+") + write(value);
  const isOffplan = property?.category === "off_plan";
  return (
    <KeyFigures>
      <KeyFigure
        label="CURRENT VALUATION"
        leading
        note={
          <WordButton sign="again" disabled={busy} onClick={refreshDldValuation}>
            {isRefreshing ? "Refreshed via DLD..." : "Refresh DLD Valuation"}
          </WordButton>
        }
      >
        {figure(worthOf, formatPortfolioAed)}
      </KeyFigure>
      <KeyFigure label="NET EQUITY" note={`LTV: ${figure(loanToValueOf, formatPortfolioPercent)}`}>
        {figure(equityOf, formatPortfolioAed)}
      </KeyFigure>
      <KeyFigure
        label="UNREALIZED GAIN"
        tone={gain === undefined ? undefined : isLoss ? "red" : "green"}
        note={known(gain && (gain / paid) * 100, signed(formatPortfolioPercent))}
      >
        {known(gain, signed(formatPortfolioAed))}
      </KeyFigure>
      {isOffplan ? (
        <KeyFigure
          label="CONSTRUCTION PROGRESS"
          note={`Stage Val: ${known(property.stage_adjusted_valuation_aed ?? worthOf(property), formatPortfolioAed)}`}
        >
          {progressText(property)}
        </KeyFigure>
      ) : (
        <KeyFigure label="GROSS YIELD" note={`${figure(rentOf, formatPortfolioAed)} / yr`}>
          {figure(grossYieldOf, formatPortfolioPercent)}
        </KeyFigure>
      )}
    </KeyFigures>
  );
}

/**
 * Joins what is known with dots and drops the rest, a size of 0 included. Unit 1204 without a
 * project or an area, at 950 sq ft, reads "Unit 1204 • Dubai, UAE • 950 sq ft".
 */
function placeOf({ unit_number, project_name, area, size_sqft }: ManagedProperty): string {
  const facts = [unit_number && `Unit ${unit_number}`, project_name, area || "Dubai, UAE"];
  return [...facts, size_sqft && `${deviceFigure(size_sqft)} sq ft`].filter(Boolean).join(" • ");
}

/** One holding: what it is worth, who lives there or how far it has come, what is owed on it. */
export function ManagedPropertyDossier(props: ManagedPropertyDossierProps) {
  const { propertyId, onClose, onInitiateDisposal, onAskConcierge } = props;
  const state = useManagedProperty(propertyId);
  const { property, loading } = state;
  // The tab last asked for, which the property may not have; what is shown is worked out below as
  // tab.
  const [chosen, setChosen] = useState<TabId>("overview");
  // Both entries live here and not in their tabs, so that a lease half typed is still there after
  // a look at another tab.
  const lease = useEntry(NO_LEASE);
  const milestone = useEntry(NO_MILESTONE);
  /** What is typed and not sent yet would be lost. */
  const [sent, setSent] = useState({ lease: lease.entry, milestone: milestone.entry });
  // Compares by identity with the entry last sent. It therefore relies on an untouched entry
  // staying the same object between renders.
  const isUnsaved = lease.entry !== sent.lease || milestone.entry !== sent.milestone;
  const [isLeaving, setLeaving] = useState(false);
  // Undefined until the client changes something in it. Until then the tenancy tab gets
  // renewalOf(property), which follows the property when it is loaded anew.
  const [renewal, setRenewal] = useState<Renewal>();
  // Set once the commute tab is first opened and not taken back, so the request isn't made for
  // those who don't look, and stays in place when they leave the tab.
  const [wereWaysAsked, askWays] = useState(false);
  const connectivity = useConnectivity(propertyId, wereWaysAsked);
  const tabs = ids(property?.category === "off_plan");
  // Falls back to the overview if the chosen tab is gone. That happens when an off-plan home is
  // completed while its milestones are open.
  const tab = tabs.find((id) => id === chosen) ?? "overview";
  const name = (property && nameOf(property)) || "Property Dossier";

  const show = (next: TabId) => {
    setChosen(next);
    if (next === "connectivity") askWays(true);
  };
  // Tells the caller first and then starts the request, without waiting for its outcome; success
  // or refusal is told through state.
  const dispose = () => {
    onInitiateDisposal();
    state.dispose();
  };
  // Closes the window before it asks. Called directly if nothing is unsaved, otherwise from the
  // box that offers to discard what was written.
  const ask = () => {
    onClose();
    const place = property?.area ? ` in ${property.area}` : "";
    onAskConcierge?.(
      `Give me a strategic holding intelligence brief and rental yield optimization report for my asset: ${name}${place}.`,
    );
  };
  // Functions and not elements, so that just the chosen tab is built on a render.
  const contents: Record<TabId, () => React.ReactNode> = {
    overview: () => <OverviewTab state={state} onDispose={dispose} />,
    // Saving marks the entry of this render as sent. The mark is updated from its latest value, so
    // that of the lease is left as it is.
    milestones: () => (
      <MilestonesTab
        state={state}
        milestone={milestone}
        onSaved={() => setSent((now) => ({ ...now, milestone: milestone.entry }))}
      />
    ),
    // Marks the lease as sent in the same way. The renewal goes back through setRenewal, and from
    // then on the client's own takes precedence over the one derived from the property.
    tenancy: () => (
      <TenancyTab
        state={state}
        lease={lease}
        onSaved={() => setSent((now) => ({ ...now, lease: lease.entry }))}
        renewal={renewal ?? renewalOf(property)}
        onChange={setRenewal}
      />
    ),
    cashflows: () => <CashflowsTab property={property} />,
    financing: () => <FinancingTab property={property} />,
    // Gets the answer from the hook above, so coming back to this tab shows what is already
    // loaded.
    connectivity: () => <ConnectivityTab {...connectivity} />,
  };
  // The question about discarding needs both isLeaving and isUnsaved, so it goes away by itself
  // once the entry has been saved. Errors in loading the property stand under the figures with a
  // retry, while the outcome of actions stands in the notice.
  return (
    <Dialog
      label={name}
      placement="right"
      width={820}
      flush
      holds
      unsaved={isUnsaved}
      overline={
        property ? (
          <>
            <span className={property.category === "off_plan" ? styles.green : styles.gold}>{classText(property)}</span>
            {property.spv_entity ? ` · SPV: ${property.spv_entity}` : null}
          </>
        ) : (
          "ASSET DOSSIER"
        )
      }
      tools={
        onAskConcierge && property ? (
          <WordButton onClick={() => (isUnsaved ? setLeaving(true) : ask())}>Ask Concierge</WordButton>
        ) : null
      }
      notice={
        <>
          {isLeaving && isUnsaved ? (
            <ConfirmBox
              danger
              cancelLabel="Keep writing"
              confirmLabel="Discard and ask"
              onCancel={() => setLeaving(false)}
              onConfirm={ask}
            >
              What you have written here isn't saved.
            </ConfirmBox>
          ) : null}
          <div className={styles.told}>
            <Outcome told={state.told} />
          </div>
        </>
      }
      onClose={onClose}
    >
      <div className={styles.head}>
        <p className={styles.note}>{property ? placeOf(property) : loading ? "One moment…" : "Dubai, UAE"}</p>
        <Figures state={state} />
        <ErrorStrip onRetry={() => void state.reload()}>{state.error}</ErrorStrip>
      </div>
      <div className={styles.tabs}>
        <Tabs label="Property" tabs={tabs.map((id) => ({ id, label: LABELS[id] }))} selected={tab} onSelect={show}>
          {contents[tab]()}
        </Tabs>
      </div>
    </Dialog>
  );
}
