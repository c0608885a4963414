/*
 * Lays out the development costs of a plot as tiles, followed by its timeline phase by phase.
 * Figures come from the assessment's cost record, and the land price, construction rate and total
 * months fall back to the listing. Amounts pass through formatLandAed, and durations that nobody
 * gives are filled with usual ones.
 */
import { firstPresent, isGiven } from "../../session/requests/replyFields";
import { Fact, Facts } from "../../ui/records/Facts";
import styles from "./LandOpportunityDossier.module.css";
import { LandPart } from "./LandPart";
import type { AssessedLand } from "./landAssessment";
import { coerceRecord, displayValue, formatLandAed } from "./looseValues";

/**
 * The ids are the keys looked up in cost.phased_timeline, so they must match it exactly; usual is
 * the text shown for a phase without a length.
 */
const PHASES = [
  { id: "pre_construction_months", label: "Pre-Construction & Mobilisation", usual: "4–6 mos" },
  { id: "substructure_months", label: "Substructure & Enabling Works", usual: "6–8 mos" },
  { id: "superstructure_months", label: "Superstructure & MEP Envelope", usual: "12–16 mos" },
  { id: "handover_exit_months", label: "Testing, Handover & Exit", usual: "4–6 mos" },
];
/**
 * Lies within the sum of the usual phases, which run from 26 months (4 + 6 + 12 + 4) to 36 (6 + 8
 * + 16 + 6).
 */
const USUAL_MONTHS = 30;

/** What the plot and everything built on it cost, and how long that takes. */
export function LandCostTab({ land: { cost, listing } }: { land: AssessedLand }) {
  // Several names stand for the same figure under different keys, with the preferred one first.
  const amount = (...names: string[]) => formatLandAed(firstPresent(cost, ...names));
  // Starts with a space because it is appended straight to an amount: 900,000 and 8 give "AED
  // 900,000 (8%)". Without a percentage it adds nothing.
  const share = (percent: unknown) => (isGiven(percent) ? ` (${displayValue(percent)}%)` : "");
  // The ?? passes over null and undefined alone, so a 0 in cost is not replaced by the listing's
  // figure; || then turns that 0 into the usual 30. The total is not added up from the phases
  // below.
  const months = (cost.timeline_months ?? listing.timeline_months) || USUAL_MONTHS;
  // An absent or unusable phased_timeline becomes an empty record, so the lookups below still work
  // and the phases show their usual ranges.
  const phases = coerceRecord(cost.phased_timeline) ?? {};
  return (
    <>
      <Facts className={styles.tiles}>
        <Fact label="Land Acquisition Price" figure>
          <span data-tone="gold">
            {formatLandAed(
              firstPresent(cost, "land_acquisition_price_aed", "acquisition_price_aed") ?? listing.ask_price,
            )}
          </span>
        </Fact>
        <Fact label="DLD / ADREC Registration Fee" figure>
          {amount("registration_fee_aed", "dld_fee_aed")}
        </Fact>
        <Fact label="Hard Construction Cost / SQFT" figure>
          {formatLandAed(cost.construction_cost_per_sqft_aed ?? listing.construction_cost_per_sqft_aed)}
        </Fact>
        <Fact label="Hard Construction Total" figure>
          {amount("hard_construction_cost_aed", "construction_total_aed")}
        </Fact>
        <Fact label="Professional / Consultant Fees" figure>
          {amount("professional_fees_aed") + share(cost.professional_fees_pct)}
        </Fact>
        <Fact label="Authority / NOC / Utility Charges" figure>
          {amount("authority_noc_utility_aed", "authority_charges_aed")}
        </Fact>
        <Fact label="Contingency Reserve" figure>
          {amount("contingency_aed") + share(cost.contingency_pct)}
        </Fact>
        <Fact label="Financing Carry" figure>
          {amount("financing_carry_aed")}
        </Fact>
        <Fact label="Sales & Marketing" figure>
          {amount("sales_marketing_aed")}
        </Fact>
        <Fact label="Total Development Cost (incl. Sales)" figure leading>
          {amount("total_development_cost_aed")}
        </Fact>
      </Facts>
      <LandPart heading={`PHASED TIMELINE BREAKDOWN (${displayValue(months)} MONTHS TOTAL)`}>
        <Facts className={styles.tiles}>
          {PHASES.map(({ id, label, usual }) => {
            // A number gets its unit here, so 7 becomes "7 mos" and 0 stays "0 mos". Other values
            // are shown as displayValue gives them, with the usual range as fallback.
            const length = phases[id];
            return (
              <Fact key={id} label={label} figure>
                {typeof length === "number" ? `${length} mos` : displayValue(length, usual)}
              </Fact>
            );
          })}
        </Facts>
      </LandPart>
    </>
  );
}
