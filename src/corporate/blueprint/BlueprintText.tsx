/*
 * Lays out the main column of a blueprint: parameters, prose, lists, advice, estimate and
 * milestones, in a fixed order. Each part appears if it has content or is offered for filling in,
 * and the parts from BlueprintPart then choose between editor and text by the sheet's amend. The
 * component keeps no state: whoever shows it holds isExpanded and sets it when onExpand is called.
 */
import { unbrokenReferences } from "../../ui/primitives/FactLine";
import { WordButton } from "../../ui/primitives/WordButton";
import { isMeaningfulBriefValue } from "../brief/briefValues";
import { BlueprintPart, BriefList, BriefText, editorOf, type Sheet } from "./BlueprintPart";
import { BlueprintMilestonesEditor } from "./editors/BlueprintMilestonesEditor";
import { MilestoneTimeline } from "./editors/MilestoneTimeline";
import styles from "./ProjectPresentation.module.css";

/**
 * Pairs of brief field and label, shown in this order. The const assertion keeps the field names
 * as literal types, so they can index the brief and be passed to BriefText without a cast.
 */
const PARAMETERS = [
  ["business_type", "Business"],
  ["jurisdiction", "Jurisdiction"],
  ["target_market", "Target market"],
  ["users", "Stakeholders / Scale"],
  ["stage", "Stage"],
  ["timeline", "Timeline"],
  ["budget", "Target Budget Envelope"],
] as const;

/**
 * Field, heading and the placeholder for its editor. A reader sees an entry whenever its text
 * isn't empty: unlike the parameters, these don't pass through isMeaningfulBriefValue, so a scope
 * of "TBD" still gets its heading.
 */
const PROSE = [
  ["objective", "THE OBJECTIVE", "Define the primary business or transaction objective…"],
  ["scope", "SCOPE OF MANDATE", "Specify in-scope workstreams, boundaries, and counterparties…"],
] as const;

/**
 * The whole block shows once one of these is filled or the optional fields are expanded. Inside
 * it, someone who can edit sees all four: with only "obstacles" filled and nothing expanded, the
 * other three stand there too, ready to be written. A reader sees just the filled ones.
 */
const ADVICE = [
  ["architecture", "ARCHITECTURE & TECHNICAL APPROACH"],
  ["recommendation", "THE HOUSE'S PLAN"],
  ["feasibility_risks", "FEASIBILITY, RISKS & ALTERNATIVES"],
  ["obstacles", "OBSTACLES TO MANAGE"],
] as const;

interface BlueprintTextProps {
  sheet: Sheet;
  /** The fields that come later are there to be filled in, too. */
  isExpanded: boolean;
  /**
   * Called by a button that is there only while the sheet can be edited and isn't expanded yet;
   * there is no button here to fold the fields up again.
   */
  onExpand: () => void;
}

/** What a blueprint says, from what is wanted to how it is built. */
export function BlueprintText({ sheet, isExpanded, onExpand }: BlueprintTextProps) {
  const { brief } = sheet;
  // The sheet alone tells whether editing is possible, so isExpanded has no effect on a reader's
  // view.
  const canEdit = sheet.amend !== undefined;
  // For the later fields: advice, assumptions, open questions and the estimate wait for expansion
  // while they are empty. Deliverables and confirmed requirements take canEdit instead and are
  // offered from the start. Milestones depend on neither and keep their heading even when there
  // are none.
  const isOffered = canEdit && isExpanded;
  return (
    <div className={styles.text}>
      <BlueprintPart title="CONFIRMED BRIEF PARAMETERS" tag={<span className={styles.confirmed}>CONFIRMED</span>}>
        <dl className={styles.terms}>
          {PARAMETERS.filter(([field]) => canEdit || isMeaningfulBriefValue(brief[field])).map(([field, label]) => (
            <div key={field}>
              <dt>{label}</dt>
              <dd>
                <BriefText sheet={sheet} field={field} label={label} />
              </dd>
            </div>
          ))}
        </dl>
      </BlueprintPart>
      {PROSE.filter(([field]) => canEdit || brief[field]).map(([field, title, placeholder]) => (
        <BlueprintPart key={field} title={title}>
          <p>
            <BriefText sheet={sheet} field={field} label={title} placeholder={placeholder} multiline />
          </p>
        </BlueprintPart>
      ))}
      <BriefList
        sheet={sheet}
        field="deliverables"
        isOffered={canEdit}
        title="DELIVERABLES"
        addLabel="+ Add Deliverable"
        placeholder="Specify deliverable…"
        emptyHint="No deliverables listed yet."
      />
      <BriefList
        sheet={sheet}
        field="confirmed_requirements"
        isOffered={canEdit}
        title="CONFIRMED REQUIREMENTS"
        addLabel="+ Add Requirement"
        placeholder="Add confirmed requirement…"
        emptyHint="No confirmed requirements recorded yet."
      />
      {canEdit && !isExpanded ? (
        <WordButton quiet className={styles.expand} onClick={onExpand}>
          Expand optional architecture & commercial fields
        </WordButton>
      ) : null}
      {isOffered || ADVICE.some(([field]) => brief[field]) ? (
        <BlueprintPart
          title="HOUSE DELIVERY ARCHITECTURE & RECOMMENDATIONS"
          tag={<span className={styles.advice}>RECOMMENDATION</span>}
        >
          {ADVICE.filter(([field]) => canEdit || brief[field]).map(([field, title]) => (
            <div key={field} className={styles.entry}>
              <h4>{title}</h4>
              <p>
                <BriefText sheet={sheet} field={field} label={title} placeholder="Click to add details…" multiline />
              </p>
            </div>
          ))}
        </BlueprintPart>
      ) : null}
      <BriefList
        sheet={sheet}
        field="assumptions"
        isOffered={isOffered}
        title="WORKING ASSUMPTIONS"
        subtitle="SUBJECT TO CONFIRMATION"
        addLabel="+ Add Assumption"
        placeholder="Add working assumption…"
      />
      <BriefList
        sheet={sheet}
        field="unanswered_questions"
        isOffered={isOffered}
        title="OPEN QUESTIONS TO CONFIRM"
        className={styles.open}
        addLabel="+ Add Question"
        placeholder="Add open question…"
      />
      {isOffered || brief.indicative_estimate || brief.budget ? <Estimate sheet={sheet} /> : null}
      <BlueprintPart title="MILESTONES">
        {canEdit ? (
          <BlueprintMilestonesEditor {...editorOf(sheet, "milestones")} />
        ) : (
          <MilestoneTimeline milestones={brief.milestones} />
        )}
      </BlueprintPart>
    </div>
  );
}

/**
 * Shown when the optional fields are expanded, or when the brief has an estimate or a budget. With
 * only a budget, an editor still gets the field for the estimate, whereas a reader sees the notice
 * and the terms without it.
 */
function Estimate({ sheet }: { sheet: Sheet }) {
  // The budget is only repeated here; it is edited among the parameters at the top, and a change
  // there shows in both places.
  const { indicative_estimate, budget } = sheet.brief;
  // Serves as the heading and as the label of the estimate's editor, so the two can't drift apart.
  const title = "INDICATIVE COMMERCIAL FRAMEWORK";
  return (
    <BlueprintPart title={title}>
      <p className={styles.notice}>PRELIMINARY ESTIMATE · NON-BINDING · SUBJECT TO FORMAL ZORV QENT QUOTATION</p>
      {sheet.amend || indicative_estimate ? (
        <p>
          <BriefText
            sheet={sheet}
            field="indicative_estimate"
            label={title}
            placeholder="Set indicative phased range…"
            multiline
          />
        </p>
      ) : null}
      <dl className={styles.terms}>
        <div>
          <dt>TARGET BUDGET ENVELOPE</dt>
          <dd>{budget || "Scoped during consultative discovery"}</dd>
        </div>
        <div>
          <dt>FORMAL HOUSE QUOTATION</dt>
          <dd className={styles.aside}>
            {unbrokenReferences("Issued as an itemised quotation (CQ-*) after Desk review & scope sign-off.")}
          </dd>
        </div>
      </dl>
    </BlueprintPart>
  );
}
