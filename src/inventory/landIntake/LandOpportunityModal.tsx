/*
 * Collects a plot's data and papers in a dialog and sends them either for an assessment or as a
 * submission. Both ways build the same payload from the current entry and evidence, and share one
 * action, so a failure of either is told in the footer. An assessment that comes back is shown
 * below the form, and a submission also leaves a receipt. All state lives in the inner component,
 * which exists only while the dialog is open.
 */
import { useRef, useState } from "react";
import { useAction } from "../../session/actions/useAction";
import { asRecord, firstGiven, firstId, type ReplyRecord } from "../../session/requests/replyFields";
import { Dialog } from "../../ui/dialogs/Dialog";
import { NumberField, TextField } from "../../ui/fields/Field";
import { FigureField } from "../../ui/fields/FigureField";
import { isReadable } from "../../ui/fields/isReadable";
import { useEntry } from "../../ui/fields/useEntry";
import { useIntoView } from "../../ui/focus/useIntoView";
import { Part } from "../../ui/panels/Part";
import { ErrorStrip, NoticeStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { LandOpportunityDossier } from "../land/LandOpportunityDossier";
import type { LandAssessment } from "../land/landAssessment";
import { type LandTheme, landColours } from "../land/landTheme";
import { type LandEvidenceFile, newKey } from "./landEvidence";
import styles from "./landIntake.module.css";
import { type LandRequestSettings, landApiRequest, landOpportunityPaths } from "./landOpportunityPaths";
import {
  buildLandOpportunityPayload,
  LAND_OPPORTUNITY_DEFAULTS,
  type LandOpportunityForm,
  obstacleIn,
} from "./landSubmission";
import { UploadLandDocuments } from "./UploadLandDocuments";

interface LandOpportunityModalProps extends LandRequestSettings {
  open: boolean;
  onClose: () => void;
  /** The seat that registers the plot; it decides where that goes. */
  role?: string;
  /**
   * Called with the House's reply once a submission has succeeded, never after a preview.
   */
  onSubmitted?: (reply: ReplyRecord) => void;
  theme?: Partial<LandTheme>;
}

/** Registers a plot with the House and has it assessed. Each opening begins another one. */
export function LandOpportunityModal({ open, ...props }: LandOpportunityModalProps) {
  // Unmounting is what clears entry, papers, assessment and draft id; keeping the form mounted
  // while closed would carry them into the next plot.
  return open ? <LandIntake {...props} /> : null;
}

/**
 * Undefined when the reply has neither name, which the two callers treat differently.
 */
const assessmentIn = (reply: ReplyRecord) => firstGiven(reply, "land_assessment", "assessment");

function LandIntake(props: Omit<LandOpportunityModalProps, "open">) {
  const { onClose, role = "developer", onSubmitted, theme, ...settings } = props;
  // The function runs on the first render only, so each request of this opening carries the same
  // id.
  const [draftSessionId] = useState(() => newKey("draft"));
  const { entry, field } = useEntry(LAND_OPPORTUNITY_DEFAULTS);
  const [evidence, setEvidence] = useState<readonly LandEvidenceFile[]>([]);
  const [assessment, setAssessment] = useState<LandAssessment | string>();
  const [receipt, setReceipt] = useState<ReplyRecord>();
  const { run, busy, told } = useAction();
  // Stays set after the request ends, so it says which button was pressed last and not whether
  // anything runs; running combines it with busy for the button texts.
  const [step, setStep] = useState<"preview" | "submit">();
  const running = busy ? step : undefined;
  const form = useRef<HTMLDivElement>(null);
  const dossier = useIntoView<HTMLDivElement>(assessment !== undefined);

  const now = { entry, evidence };
  // What the House last accepted, starting with the untouched form, so a dialog just opened has
  // nothing unsaved.
  const [sent, setSent] = useState(now);
  // Compared by identity, not by content: a new list of papers counts as a change even if it holds
  // the same ones. Whoever updates the evidence should therefore keep the old list where nothing
  // changed.
  const isUnsaved = entry !== sent.entry || evidence !== sent.evidence;

  const paths = landOpportunityPaths(role);
  // Takes entry and evidence from the render in which the button was pressed. The comparison of
  // paths tells landApiRequest whether this is the assessment.
  const send = async (path: string) => {
    const payload = buildLandOpportunityPayload(entry, role, draftSessionId, evidence);
    return asRecord(await landApiRequest(settings, path, payload, path === paths.assessPath));
  };
  const begin = (next: typeof step, act: () => Promise<void>) => {
    // Stops before any state changes when the form holds something that can't be read, so no
    // request goes out with it.
    if (form.current && !isReadable(form.current)) return;
    setStep(next);
    // Whatever act throws ends up with useAction, whose error the footer shows; the sentence below
    // is passed along for failures.
    run(async () => {
      await act();
      return undefined;
    }, "The House could not take this plot. Please try again.");
  };
  // Works with papers that are missing, failed or still uploading, since only the submission asks
  // obstacleIn.
  const previewFeasibility = () =>
    begin("preview", async () => {
      const reply = await send(paths.assessPath);
      // A reply that names no assessment is taken to be the assessment itself. The submission
      // can't assume that, as its reply may be a mere receipt.
      setAssessment((assessmentIn(reply) ?? reply) as LandAssessment);
    });
  const submitLandOpportunity = () =>
    begin("submit", async () => {
      // Thrown rather than shown directly, so that an upload under way or a failed paper is told
      // in the same place as a refusal, before anything is sent.
      const obstacle = obstacleIn(evidence);
      if (obstacle) throw new Error(obstacle);
      // The steps below run only if this succeeds: after a refusal there is no receipt, the form
      // still counts as unsaved and onSubmitted isn't called.
      const reply = await send(paths.submitPath);
      setReceipt(reply);
      // This is the same entry and evidence that went into the payload, so whatever changed while
      // the request ran still counts as unsaved.
      setSent(now);
      const assessed = assessmentIn(reply);
      // Without an assessment in the reply, the one from an earlier preview stays on screen.
      if (assessed) setAssessment(assessed as LandAssessment);
      onSubmitted?.(reply);
    });

  // The dialog gets no onClose while a request runs, and both buttons and the upload area are
  // disabled, so a second request can't be started alongside the first. The receipt says "Pending
  // Review" where the reply has no id.
  return (
    <Dialog
      label="Register & Underwrite Permitted Land Plot"
      overline="PERMITTED DEVELOPMENT-LAND OPPORTUNITY · INSTITUTIONAL INTAKE"
      width={960}
      flush
      unsaved={isUnsaved}
      onClose={busy ? undefined : onClose}
    >
      <div ref={form} style={landColours(theme)}>
        <div className={styles.content}>
          <Part>
            <Fields field={field} />
          </Part>
          <UploadLandDocuments
            {...settings}
            role={role}
            evidenceItems={evidence}
            onEvidenceChange={setEvidence}
            theme={theme}
            disabled={busy}
          />
          {assessment === undefined ? null : (
            <div ref={dossier}>
              <Part>
                <LandOpportunityDossier assessment={assessment} theme={theme} />
              </Part>
            </div>
          )}
        </div>
        <footer className={styles.footer}>
          <ErrorStrip>{told.error}</ErrorStrip>
          <NoticeStrip>
            {receipt &&
              `✓ Permitted Land Opportunity submitted to Zorv Qent Desk for institutional vetting (${firstId(receipt, "id") || "Pending Review"}).`}
          </NoticeStrip>
          <div className={styles.ways}>
            <PortalButton disabled={busy} onClick={previewFeasibility}>
              {running === "preview" ? "RUNNING GROUNDED FEASIBILITY…" : "RUN GROUNDED FEASIBILITY PREVIEW"}
            </PortalButton>
            <PortalButton primary disabled={busy} onClick={submitLandOpportunity}>
              {running === "submit" ? "SUBMITTING TO ZORV QENT DESK…" : "SUBMIT TO ZORV QENT DESK FOR APPROVAL"}
            </PortalButton>
          </div>
        </footer>
      </div>
    </Dialog>
  );
}

/** No field is required: the stars say what the House needs for an assessment. */
const Fields = ({ field }: { field: ReturnType<typeof useEntry<LandOpportunityForm>>["field"] }) => (
  <div className={styles.fields}>
    <TextField
      label="Opportunity Title / Plot Name *"
      placeholder="e.g. Dubai Islands Waterfront Plot"
      {...field("building")}
    />
    <TextField label="Community / Master Plan *" placeholder="e.g. Business Bay, Dubai Hills" {...field("community")} />
    <TextField label="Plot Number *" placeholder="e.g. BB-A-042" {...field("plot_no")} />
    <TextField label="Title Deed No." placeholder="DLD / ADREC Title Deed No." {...field("title_deed_no")} />
    <FigureField label="Plot Area (SQFT) *" unit="sqft" fils placeholder="e.g. 45000" {...field("plot_size_sqft")} />
    <FigureField
      label="Permitted Buildable GFA (SQFT) *"
      unit="sqft"
      fils
      placeholder="e.g. 180000"
      {...field("gfa_sqft")}
    />
    <NumberField label="FAR (Floor Area Ratio)" step={0.01} placeholder="e.g. 4.0" {...field("far")} />
    <TextField label="Height Allowance" placeholder="e.g. G+3P+18" {...field("height_allowance")} />
    <TextField
      label="Zoning & Permitted Use"
      placeholder="Residential / Mixed-Use / Hospitality"
      {...field("permitted_use")}
    />
    <TextField label="Construction Permit No." placeholder="Permit reference" {...field("permit_no")} />
    <TextField
      label="Permit Authority"
      placeholder="DM / Trakhees / DDA / AD Municipality"
      {...field("permit_authority")}
    />
    <TextField label="Permit Expiry Date" type="date" {...field("permit_expiry")} />
    <FigureField label="Land Asking Price (AED) *" placeholder="e.g. 85000000" {...field("ask_price")} />
    <FigureField label="Hard Construction Cost / SQFT (AED)" fils {...field("construction_cost_per_sqft_aed")} />
    <FigureField label="Target Exit Sale PSF (AED)" fils {...field("target_sale_psf_aed")} />
    <NumberField label="Development Timeline (Months)" {...field("timeline_months")} />
  </div>
);
