/*
 * Shows the legal side of a plot: title, zoning, permit, measurements and the papers at hand. Text
 * facts come from the assessment's legal record and mostly fall back to the listing, while areas
 * and the floor-area check come from plotFigures and the checklist from evidenceOf. This component
 * formats those results and does no arithmetic of its own.
 */
import { firstGiven } from "../../session/requests/replyFields";
import { Fact, Facts } from "../../ui/records/Facts";
import styles from "./LandOpportunityDossier.module.css";
import { type AssessedLand, evidenceOf, type LandEvidenceChecklist, plotFigures } from "./landAssessment";
import { displayValue, formatLandNumber } from "./looseValues";

/**
 * Typing the ids as keys of LandEvidenceChecklist makes a misspelt paper a compile error instead
 * of one that is never ticked.
 */
const PAPERS: readonly { id: keyof LandEvidenceChecklist; label: string }[] = [
  { id: "title_deed", label: "Title Deed" },
  { id: "affection_plan", label: "Affection / Site Plan" },
  { id: "construction_permit", label: "Construction Permit" },
  { id: "cost_schedule", label: "Cost Schedule" },
];

/** Whose the plot is, what may be built on it, and which papers say so. */
export function LandLegalTab({ land }: { land: AssessedLand }) {
  const { legal, listing } = land;
  const evidence = evidenceOf(land);
  // The implied area is plot area times FAR: 45,000 sqft at FAR 4 implies 180,000 sqft, so a
  // stated 195,000 sqft is marked as a mismatch.
  const { area, buildable, far, implied, mismatch } = plotFigures(land);
  /** The listing tells what the assessment leaves out. */
  const said = (name: string, ...otherNames: string[]) =>
    displayValue(firstGiven(legal, ...otherNames, name) ?? firstGiven(listing, name));
  // The expiry may come from the listing, but the status is taken from the legal record alone.
  // Absent parts stay undefined so that the filter below can drop them before joining: an expiry
  // without a status reads "2027-06-30" with no separator, and with neither the tile shows a dash.
  const permit = [
    firstGiven(legal, "permit_expiry") ?? firstGiven(listing, "permit_expiry"),
    firstGiven(legal, "permit_status"),
  ];
  return (
    <>
      <Facts className={styles.tiles}>
        <Fact label="Jurisdiction">{said("emirate_or_region", "jurisdiction")}</Fact>
        <Fact label="Community / Master Plan">{said("community")}</Fact>
        <Fact label="Plot No.">{said("plot_no")}</Fact>
        <Fact label="Title Deed No.">{said("title_deed_no")}</Fact>
        <Fact label="Ownership / Tenure">{said("tenure", "ownership_tenure")}</Fact>
        <Fact label="Encumbrances / Mortgages">{said("encumbrances")}</Fact>
        <Fact label="Zoning Code">{said("zoning")}</Fact>
        <Fact label="Permitted Use">{said("permitted_use")}</Fact>
        <Fact label="Plot Area (SQFT)" figure>
          {formatLandNumber(area, "sqft")}
        </Fact>
        <Fact label="Buildable GFA (SQFT)" figure>
          {formatLandNumber(buildable, "sqft")}
        </Fact>
        <Fact label="FAR & Implied GFA Check" figure>
          FAR {displayValue(far)} · Implied {formatLandNumber(implied, "sqft")}{" "}
          <span data-tone={mismatch ? "amber" : "green"}>{mismatch ? "(MISMATCH)" : "(ALIGNED)"}</span>
        </Fact>
        <Fact label="Height Allowance">{said("height_allowance")}</Fact>
        <Fact label="Construction Permit No.">{said("permit_no", "construction_permit_no")}</Fact>
        <Fact label="Permit Authority">{said("permit_authority")}</Fact>
        <Fact label="Permit Expiry & Status">
          {permit
            .filter((part) => part !== undefined)
            .map((part) => displayValue(part))
            .join(" · ") || "—"}
        </Fact>
        <Fact label="Infrastructure / Utilities">{said("infrastructure_status")}</Fact>
        <Fact label="Road Access">{displayValue(legal.road_access)}</Fact>
      </Facts>
      <div className={styles.evidence}>
        <h4>PRIMARY EVIDENCE CHECKLIST:</h4>
        <ul>
          {PAPERS.map(({ id, label }) => (
            <li key={id} data-tone={evidence[id] ? "green" : "mut"}>
              {evidence[id] ? "✓" : "○"} {label}
            </li>
          ))}
        </ul>
      </div>
    </>
  );
}
