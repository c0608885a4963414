/*
 * Shows one opened record of the portfolio in the shared property dossier: either a settled title
 * or a sale in progress. Each pane turns its record into the property that the dossier displays
 * and fills the header and overview slots with its own buttons and sections. For a sale these are
 * the follow-up on its deed, the offers while it is listed, and the mandate with the House's
 * assessment. Selling, withdrawing and uploading all go through the acts from the panel around it,
 * which also hold their outcomes by sale id.
 */
import { useMemo } from "react";
import { PropertyDossierShell } from "../../listings/sharedDossier/PropertyDossierShell";
import { papersOf } from "../../mandates/sales/salesOnRecord";
import { Outcome } from "../../session/actions/Outcome";
import { FileButton } from "../../ui/fields/FileButton";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { useIntoView } from "../../ui/focus/useIntoView";
import { formatDubaiDate, formatIsoDay } from "../../ui/formats/houseTime";
import { factLine } from "../../ui/primitives/FactLine";
import { PanelSection } from "../../ui/primitives/PanelSection";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { Fact, Facts } from "../../ui/records/Facts";
import { classNames } from "../../ui/styles/classNames";
import { docApi } from "../../vault/sharedDocApi";
import { DisposalOffersPanel } from "./DisposalOffersPanel";
import { DisposalChip, DisposalWays } from "./HoldingParts";
import { deedLine, deedReference, deedState, disposalDossier, titleDossier } from "./holdingDossier";
import { type ClientDisposalRecord, disposalFigures, isPlot, plotFacts, type SettledTitle } from "./holdingRows";
import styles from "./panel.module.css";
import type { PortfolioActs } from "./portfolioActs";
import { usePaperFacts } from "./usePaperFacts";

/**
 * Both endings and types are named for the file picker. It only steers the choice there and
 * doesn't check what a file contains.
 */
const DEED_FILES = ".pdf,.png,.jpg,.jpeg,.webp,application/pdf,image/*";
/** Before the House has issued its figure, a deed can still be given. */
const TAKES_DEEDS = ["submitted", "verified"];
const SIGNED_ISNT_CLOSED = "Signed does not mean funded, contracted or closed — completion is recorded by the Desk.";

interface PaneProps {
  acts: PortfolioActs;
  onBack: () => void;
}

/**
 * Spread first into both dossiers. "as const" keeps values such as "client" as literal types
 * instead of plain strings.
 */
const shell = { isPrivate: true, audience: "client", docApi, backLabel: "← Back to Portfolio" } as const;

/** A home that is settled through the House. */
export function SettledTitlePane({ title, acts, onBack }: PaneProps & { title: SettledTitle }) {
  // The dossier gets the same object until the title itself changes.
  const property = useMemo(() => titleDossier(title), [title]);
  // The whole title is handed over because the sale form is begun from its id, community and
  // project; without a home the form would open blank.
  const sell = () => acts.sell(title);
  return (
    <PropertyDossierShell
      {...shell}
      onBack={onBack}
      property={property}
      headerActionsSlot={
        <>
          <StatusChip tone="green">SIGNED</StatusChip>
          <PortalButton primary small onClick={sell}>
            Sell through the House
          </PortalButton>
        </>
      }
      overviewExtraSlot={
        <PanelSection label="Settled Title · House Stewardship" right={<StatusChip tone="green">SIGNED</StatusChip>}>
          <div className={styles.told}>
            <p>{factLine([title.id, "signed", formatIsoDay(title.updated)])}</p>
            <p className={styles.note}>{SIGNED_ISNT_CLOSED}</p>
            <PortalButton small onClick={sell}>
              Sell through the House
            </PortalButton>
          </div>
        </PanelSection>
      }
    />
  );
}

/**
 * The deed section takes the same props as the pane, which passes them on whole.
 */
interface DisposalPaneProps extends PaneProps {
  sale: ClientDisposalRecord;
  /** The client is asked for its deed, whatever its record says. */
  isDeedAsked: boolean;
  /** The client has been led to it; another number each time. */
  asked?: number;
}

/**
 * Shows how the deed stands and takes a new file while the sale's status allows it. What was told
 * of the last upload is weighed against the record, because a fresh request from the Desk outdates
 * an earlier success.
 */
function DeedFollowUp({ sale, acts: { deeds }, isDeedAsked }: DisposalPaneProps) {
  const { tone, label, isRequested } = deedState(sale);
  const reference = deedReference(sale);
  // Brings this section into view when the client was led here for the deed.
  const asked = useIntoView<HTMLDivElement>(isDeedAsked);
  // A note of nothing but spaces counts as none.
  const note = sale.deed_verification_note.trim();
  // Looked up by sale, so an upload for another home doesn't mark this button as busy.
  const isUploading = deeds.uploading.has(sale.id);
  const last = deeds.told[sale.id];
  // A deed counts as sent until the Desk asks again.
  const told = last && !(last.done && isRequested) ? last : { done: "", error: "" };
  // A request on the record keeps the deed wanted. Being led here does so only until an upload
  // succeeds: with isDeedAsked true and nothing requested, the button first reads "Upload
  // Requested Title Deed" and afterwards "Replace Title Deed Document".
  const isWanted = isRequested || (isDeedAsked && !told.done);
  return (
    <PanelSection label="Title Deed Verification & Follow-Up" right={<StatusChip tone={tone}>{label}</StatusChip>}>
      <div ref={asked} className={styles.told}>
        {reference ? <p>DEED REF {reference}</p> : null}
        {note ? (
          <p className={classNames(styles.deskNote, tone === "red" && styles.rejected)}>
            <strong>HOUSE DESK NOTE</strong> {note}
          </p>
        ) : null}
        {TAKES_DEEDS.includes(sale.status) ? (
          <FileButton
            primary={isWanted}
            accept={DEED_FILES}
            busy={isUploading}
            onFile={(file) => deeds.upload(sale.id, file)}
          >
            {isUploading
              ? "Uploading Title Deed…"
              : isWanted
                ? "Upload Requested Title Deed"
                : "Replace Title Deed Document"}
          </FileButton>
        ) : null}
        <Outcome told={told} />
      </div>
    </PanelSection>
  );
}

/** A home that the House sells for the client: its deed, the offers on it, and the House's word. */
export function DisposalPane(props: DisposalPaneProps) {
  const { sale, acts, onBack, isDeedAsked, asked } = props;
  // Only this sale's withdrawal; undefined when the last one concerned another sale.
  const told = acts.told[sale.id];
  // Tied to the status because a change of it can take away the button that had the focus. The
  // section has tabIndex -1 so that it can receive focus from code without being a tab stop.
  const assessment = useFocusKept<HTMLDivElement>(sale.status);
  // Kept for as long as the sale is the same object, since the dossier below is rebuilt whenever
  // this list changes.
  const papers = useMemo(() => papersOf({ doc_node_ids: sale.given.doc_node_ids }), [sale]);
  const facts = usePaperFacts(papers);
  // Built again when the facts of the papers change, so the dossier takes in what is learnt after
  // it was first shown.
  const property = useMemo(() => disposalDossier(sale, papers, facts), [sale, papers, facts]);
  // The offers get the number in asked only when the deed isn't what the client was led to;
  // otherwise both sections would ask to be brought into view. With isDeedAsked false and asked 3
  // they get 3, with isDeedAsked true they get false. The header repeats the sale's buttons in
  // short form, without the note on compliance.
  return (
    <PropertyDossierShell
      {...shell}
      onBack={onBack}
      property={property}
      headerActionsSlot={
        <>
          {isPlot(sale) ? <StatusChip tone="gold">LAND PLOT</StatusChip> : null}
          <DisposalChip sale={sale} />
          <DisposalWays sale={sale} acts={acts} isOpened isShort />
        </>
      }
      overviewExtraSlot={
        <>
          <DeedFollowUp {...props} />
          {sale.status === "listed" ? <DisposalOffersPanel disposalId={sale.id} asked={!isDeedAsked && asked} /> : null}
          <PanelSection label="Disposal Mandate & House Assessment">
            <div ref={assessment} tabIndex={-1} className={styles.told}>
              <p>{factLine([sale.id, deedLine(sale), formatDubaiDate(sale.created)])}</p>
              {isPlot(sale) ? (
                <Facts>
                  {plotFacts(sale).map(([name, value]) => (
                    <Fact key={name} label={name}>
                      {value}
                    </Fact>
                  ))}
                </Facts>
              ) : null}
              {sale.next_step ? <p>{sale.next_step}</p> : null}
              {disposalFigures(sale).map((line) => (
                <p key={line} className={styles.figure}>
                  {line}
                </p>
              ))}
              <div className={styles.ways}>
                <DisposalWays sale={sale} acts={acts} isOpened />
              </div>
              {told ? <Outcome told={told} /> : null}
            </div>
          </PanelSection>
        </>
      }
    />
  );
}
