/*
 * Shows what a finished development would bring: headline returns, a matrix of three scenarios and
 * the comparable sales behind the exit price. Headline figures are read straight from the returns
 * record, whereas landScenarios prepares the matrix from returns, cost and the assessment, and
 * comparableSales supplies the list. What is absent falls back to a dash, a usual value or an
 * explanatory sentence.
 */
import { asNumber, firstGiven, firstPresent, isGiven, isRecord } from "../../session/requests/replyFields";
import { Fact, Facts } from "../../ui/records/Facts";
import { FigureTable } from "../../ui/tables/FigureTable";
import styles from "./LandOpportunityDossier.module.css";
import { LandPart } from "./LandPart";
import { type AssessedLand, comparableSales } from "./landAssessment";
import { landScenarios } from "./landScenarios";
import { displayValue, formatLandAed, formatLandNumber, formatLandPercent } from "./looseValues";

/**
 * The ids pick the entries out of what landScenarios returns, and as const keeps them literal for
 * that lookup. The order is that of the rows, and name is used where a scenario has no label of
 * its own.
 */
const SCENARIOS = [
  { id: "downside", name: "DOWNSIDE", tone: "amber" },
  { id: "base", name: "BASE CASE", tone: "gold" },
  { id: "upside", name: "UPSIDE", tone: "green" },
] as const;
/**
 * The headings match the cells of a row by position alone, so a column added or moved here needs
 * the same change in the array built for each scenario below.
 */
const COLUMNS = ["SCENARIO", "EXIT PSF", "GDV", "TOTAL COST", "NET PROFIT", "ROI ON COST", "MARGIN ON GDV"];
/** What of a building can be sold where nobody says. */
const USUAL_EFFICIENCY = 85;

/** What the finished building would bring, if all goes as planned and if it doesn't. */
export function LandReturnsTab({ land }: { land: AssessedLand }) {
  // The usual efficiency steps in when efficiency_pct is null or undefined, so a stated 0 is kept.
  // It is shown beside the sellable area and not used to calculate it: 153,000 sqft without an
  // efficiency reads "153,000 sqft (85.0%)".
  const { returns, cost, assessment } = land;
  // Takes alternative keys with the preferred one first, as some figures go by two names, such as
  // net_development_profit_aed and net_profit_aed.
  const amount = (...names: string[]) => formatLandAed(firstPresent(returns, ...names));
  const percent = (name: string) => formatLandPercent(returns[name]);
  const scenarios = landScenarios(returns, cost, assessment);
  const sales = comparableSales(land);
  return (
    <>
      <Facts className={styles.tiles}>
        <Fact label="Sellable Area & Efficiency" figure>
          {`${formatLandNumber(returns.sellable_area_sqft, "sqft")} (${formatLandPercent(returns.efficiency_pct ?? USUAL_EFFICIENCY)})`}
        </Fact>
        <Fact label="Target Exit PSF" figure>
          {amount("target_sale_psf_aed", "exit_psf_aed")}
        </Fact>
        <Fact label="Gross Development Value (GDV)" figure>
          <span data-tone="gold">{amount("gdv_aed")}</span>
        </Fact>
        <Fact label="Net Development Profit" figure>
          <span data-tone="green">{amount("net_development_profit_aed", "net_profit_aed")}</span>
        </Fact>
        <Fact label="Margin on GDV %" figure>
          {percent("margin_on_gdv_pct")}
        </Fact>
        <Fact label="ROI on Total Cost %" figure>
          {percent("roi_on_cost_pct")}
        </Fact>
        <Fact label="Break-Even Exit PSF" figure>
          {amount("break_even_psf_aed")}
        </Fact>
        <Fact label="Residual Land Value" figure>
          {amount("residual_land_value_aed")}
        </Fact>
        <Fact label="Rental Yield & Yield on Cost" figure>
          {`${percent("achievable_rental_yield_pct")} · YoC ${percent("yield_on_cost_pct")}`}
        </Fact>
      </Facts>
      <LandPart heading="DOWNSIDE / BASE / UPSIDE SCENARIO COMPARISON MATRIX">
        <FigureTable
          label="Downside, base and upside"
          amounts
          headings={COLUMNS}
          rows={SCENARIOS.map(({ id, name, tone }) => {
            // An entry is expected for each of the three ids, even where the assessment says
            // nothing of that scenario, since its fields are read without a check.
            const scenario = scenarios[id];
            // The cells follow the order of COLUMNS. The two elements carry keys because they sit
            // in an array, which React needs to tell its children apart.
            return [
              <span key="name" data-tone={tone} className={styles.scenario}>
                {displayValue(scenario.label, name)}
              </span>,
              formatLandAed(scenario.exit_psf_aed),
              formatLandAed(scenario.gdv_aed),
              formatLandAed(scenario.total_cost_aed),
              <span key="profit" data-tone={tone}>
                {formatLandAed(scenario.net_profit_aed)}
              </span>,
              formatLandPercent(scenario.roi_on_cost_pct),
              formatLandPercent(scenario.margin_on_gdv_pct),
            ];
          })}
        />
      </LandPart>
      <LandPart heading="AUTHORITATIVE COMPARABLE TRANSACTIONS (DLD / ADREC VERIFIED)">
        {sales.length > 0 ? (
          <ul className={styles.sales}>
            {sales.map((sale, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two sales may read the same, and none moves
              <li key={at}>
                <ComparableSale sale={sale} />
              </li>
            ))}
          </ul>
        ) : (
          <p data-tone="amber">
            No verified database comparables found — exit PSF is treated as an unverified benchmark assumption until
            corroborated by DLD/ADREC records.
          </p>
        )}
      </LandPart>
    </>
  );
}

function ComparableSale({ sale }: { sale: unknown }) {
  // A comparable may be a mere text such as "Canal Exchange, 2026", which is shown whole, without
  // a price or source beside it.
  if (!isRecord(sale)) return displayValue(sale);
  // The most specific place goes first: building, then project, then community.
  const place = displayValue(firstGiven(sale, "building", "project", "community"), "Comparable Transaction");
  // The price per square foot is preferred, but 0 counts as not given: psf_aed 0 with price_aed
  // 4,700,000 shows "AED 4,700,000", while psf_aed 2300 shows "AED 2,300/sqft". The date is added
  // after it only where there is one.
  const price = asNumber(sale.psf_aed) ? `${formatLandAed(sale.psf_aed)}/sqft` : formatLandAed(sale.price_aed);
  return (
    <>
      <span>{`${place} · ${displayValue(sale.source, "DLD")}`}</span>
      <span className={styles.price}>{isGiven(sale.date) ? `${price} · ${displayValue(sale.date)}` : price}</span>
    </>
  );
}
