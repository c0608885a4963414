/*
 * Draws the side column of a blueprint: completeness, division, services, platforms, milestone
 * count and status. The sheet's amend decides between editors and plain text; while it is there,
 * division and services are offered even when empty, so that they can be filled in. Platforms are
 * only shown, and left out when there are none.
 */
import { exactChoice } from "../../chat/directives/payloadFields";
import { SelectField } from "../../ui/fields/Field";
import { CORPORATE_DIVISIONS, filterCorporatePlatforms, resolveCorporateDivision } from "../brief/corporateDivision";
import { formatCorporateServiceLabel } from "../brief/corporateServices";
import { editorOf, type Sheet } from "./BlueprintPart";
import type { BlueprintStage } from "./blueprintStage";
import { CompletenessRing } from "./CompletenessRing";
import { LabelChips } from "./editors/BlueprintChip";
import { BlueprintServicesEditor } from "./editors/BlueprintServicesEditor";
import styles from "./ProjectPresentation.module.css";

/**
 * The empty value stands for no division of one's own; choosing it stores "" in the brief, and the
 * division is then worked out again.
 */
const DIVISIONS = [
  { value: "", label: "Auto-resolve division" },
  ...CORPORATE_DIVISIONS.map((division) => ({ value: division, label: division })),
];

/** What there is to know of a blueprint at a glance. */
export function BlueprintMargin({ sheet, stage }: { sheet: Sheet; stage: BlueprintStage }) {
  const { brief, amend } = sheet;
  // A stored division wins over the resolved one. The select gets this result too, so with ""
  // stored it shows the resolved division where there is one.
  const division = brief.division || resolveCorporateDivision(brief);
  // Labels are formed before duplicates are dropped, so two spellings that give the same label
  // appear once. The editor gets these labels too: its value comes after the spread of editorOf
  // and replaces the raw services.
  const services = [...new Set(brief.services.map(formatCorporateServiceLabel).filter(Boolean))];
  const platforms = filterCorporatePlatforms(brief.platforms, brief);
  return (
    <aside className={styles.margin}>
      <div>
        <CompletenessRing pct={stage.completeness} size={96} />
        <h4>CONFIRMED COMPLETENESS</h4>
      </div>
      {amend || division ? (
        <div>
          <h4>DELIVERY DIVISION</h4>
          {amend ? (
            <SelectField
              label="Delivery division"
              labelHidden
              options={DIVISIONS}
              value={division}
              onChange={({ target }) => amend({ division: exactChoice(CORPORATE_DIVISIONS, target.value) ?? "" })}
            />
          ) : (
            <p>{division}</p>
          )}
        </div>
      ) : null}
      {amend || services.length > 0 ? (
        <div>
          <h4>ZORV QENT SERVICES</h4>
          {amend ? (
            <BlueprintServicesEditor {...editorOf(sheet, "services")} value={services} />
          ) : (
            <LabelChips labels={services} />
          )}
        </div>
      ) : null}
      {platforms.length > 0 ? (
        <div>
          <h4>DRAVELIN PLATFORMS</h4>
          <LabelChips labels={platforms} />
        </div>
      ) : null}
      <div>
        <h4>MILESTONES</h4>
        <p>{brief.milestones.length || "—"} mapped</p>
      </div>
      <div>
        <h4>STATUS</h4>
        <p className={styles[stage.tone]}>{stage.label}</p>
      </div>
    </aside>
  );
}
