import { useState } from "react";
import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { unbrokenReferences } from "../../ui/primitives/FactLine";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { CorporatePdfPreviewModal } from "../export/CorporatePdfPreviewModal";
import type { EditBlueprint } from "./amendBrief";
import { BlueprintMargin } from "./BlueprintMargin";
import { BriefText, type Sheet } from "./BlueprintPart";
import { BlueprintText } from "./BlueprintText";
import { awaitsConfirmation, isPastDiscovery, readBlueprintStage } from "./blueprintStage";
import { hasUnsavedEditors } from "./editors/openEditors";
import { commitOpenEditors } from "./editors/saveWrittenFields";
import styles from "./ProjectPresentation.module.css";
import { useBlueprintAmendments } from "./useBlueprintAmendments";
import { useBlueprintPdf } from "./useBlueprintPdf";

interface ProjectPresentationProps {
  /** Without one, the pane says what it is for. */
  brief: CorporateBrief | null | undefined;
  /** The draft or project that it belongs to. What is typed in open editors is kept for it. */
  draftId?: string | null;
  /** Another for another project, so that no correction is taken back in the wrong one. Without it, the draft's id. */
  project?: string | number;
  /** The id under which the House has it. */
  submitted?: string | null;
  /** Saves a correction; without it, the blueprint can only be read. */
  onEdit?: EditBlueprint;
  /** Hands the blueprint to the House. It is called once everything typed is saved. */
  onSubmit?: () => unknown;
  /** A "pane" fills its place and scrolls by itself; a "flow" is as high as what it holds, for lists. */
  layoutMode?: "pane" | "flow";
}

/** A project's blueprint as a document: to read, to correct in its place, to print and to submit. */
export function ProjectPresentation({ brief, project, ...props }: ProjectPresentationProps) {
  return brief ? <Blueprint key={project ?? props.draftId} brief={brief} {...props} /> : <NoBlueprint />;
}

const INVITATION =
  "Share what you wish to architect, engineer, structure, or source in the Private Office conversation. We will gather tailored requirements step by step, confirm your brief, and assemble your full Project Blueprint here before submission for a Formal House Quotation (CQ-*).";

function NoBlueprint() {
  return (
    <div className={styles.none}>
      <p className={styles.kicker}>ZORV QENT · PRIVATE OFFICE</p>
      <h2>Project Blueprint</h2>
      <hr />
      <p>{unbrokenReferences(INVITATION)}</p>
    </div>
  );
}

const LEAST_TO_SUBMIT = 40;

function Blueprint({
  brief: given,
  draftId,
  submitted,
  onEdit,
  onSubmit,
  layoutMode = "pane",
}: ProjectPresentationProps & { brief: CorporateBrief }) {
  const { brief, amend, undo, canUndo, status } = useBlueprintAmendments(given, onEdit, submitted);
  const stage = readBlueprintStage(brief, Boolean(submitted));
  const pdf = useBlueprintPdf({ brief, status: stage.label, draftId: draftId || submitted });
  // What is typed in a field that comes later must be in sight.
  const [isExpanded, setExpanded] = useState(() => hasUnsavedEditors(draftId));
  const [submitOnce, submitting] = useSingleAction();
  const sheet: Sheet = { brief, draftId, amend: onEdit && ((patch) => void amend(patch)) };

  const submit = () =>
    void submitOnce(async () => {
      if (await commitOpenEditors(draftId, brief, amend)) await onSubmit?.();
    });

  // What the last change came to is told, too, when there can be no other.
  const saving =
    onEdit || status ? (
      <div className={styles.state}>
        <span role="status" className={status ? styles[status.tone] : undefined}>
          {status?.text}
        </span>
        {onEdit && canUndo ? (
          <WordButton quiet onClick={undo}>
            UNDO LAST CHANGE
          </WordButton>
        ) : null}
      </div>
    ) : null;
  return (
    <div className={classNames(styles.frame, styles[layoutMode])}>
      <CorporatePdfPreviewModal {...pdf.preview} onClose={pdf.close} />
      <article className={styles.paper}>
        <header className={styles.head}>
          <div className={styles.line}>
            <p className={styles.kicker}>ZORV QENT · PRIVATE OFFICE · PROJECT BLUEPRINT</p>
            {submitted ? saving : null}
            <p className={styles[stage.tone]}>{stage.label}</p>
          </div>
          <h2>
            {onEdit ? (
              <BriefText sheet={sheet} field="title" label="Title" placeholder="Untitled Mandate" />
            ) : (
              brief.title || "Project blueprint"
            )}
          </h2>
          {onEdit && !submitted ? (
            <div className={styles.line}>
              <p className={styles.hint}>CLICK ANY FIELD BELOW TO AMEND DIRECTLY OR REFINE IN CONVERSATION</p>
              {saving}
            </div>
          ) : null}
        </header>
        <div className={styles.leaf}>
          <BlueprintText
            sheet={sheet}
            isExpanded={isExpanded || isPastDiscovery(brief)}
            onExpand={() => setExpanded(true)}
          />
          <BlueprintMargin sheet={sheet} stage={stage} />
        </div>
        <footer className={styles.foot}>
          <WordButton onClick={pdf.look}>PREVIEW PDF</WordButton>
          <WordButton onClick={pdf.save}>DOWNLOAD PDF</WordButton>
          {onSubmit && submitted ? <p className={styles.green}>SUBMITTED · {submitted}</p> : null}
          {onSubmit && !submitted ? (
            <PortalButton
              // Before that, confirming what is wanted is the next step.
              primary={stage.tone === "gold" && !awaitsConfirmation(brief)}
              disabled={stage.completeness < LEAST_TO_SUBMIT || submitting}
              onClick={submit}
            >
              SUBMIT TO THE HOUSE
            </PortalButton>
          ) : null}
        </footer>
        <ErrorStrip>{pdf.told.error}</ErrorStrip>
      </article>
    </div>
  );
}
