import type { ReplyRecord } from "../../src/session/requests/replyFields";
import { sum } from "../market/marketFigures";
import { rates } from "../market/quotes";
import { Refusal } from "../refusal";
import { givenFigure } from "../requests/offerTerms";
import { interestOf, operatingIncome, yearOf } from "./bookFigures";
import { type ManagedProperty, worthOf } from "./managedProperties";

/** The House's fee with VAT, and what a transfer costs at the trustee's and for the developer's consent. */
const costs = { agency: 0.02 * 1.05, transfer_aed: 5200 };

function within(
  given: ReplyRecord,
  name: string,
  what: string,
  [least, most, usual]: [number, number, number],
): number {
  const figure = givenFigure(given[name], what) ?? usual;
  if (figure < least || figure > most) throw new Refusal(400, `Choose ${what} between ${least} and ${most}.`);
  return figure;
}

/** The yearly return, in per cent, of what is put in now, brings so much every year and is taken out at the end. */
function yearlyReturn(put: number, yearly: number, years: number, taken: number): number | undefined {
  if (put <= 0) return undefined;
  const over = (rate: number) => {
    let value = taken / (1 + rate) ** years - put;
    for (let year = 1; year <= years; year += 1) value += yearly / (1 + rate) ** year;
    return value;
  };
  let [low, high] = [-0.99, 10];
  if (over(low) < 0 || over(high) > 0) return undefined;
  for (let step = 0; step < 60; step += 1) {
    const middle = (low + high) / 2;
    if (over(middle) > 0) low = middle;
    else high = middle;
  }
  return Math.round(low * 10_000) / 100;
}

const aed = (amount: number) => `AED ${amount.toLocaleString("en-US")}`;

/**
 * Keeping properties for some years against selling them today. Instalments still to be paid weigh on both alike, for
 * whoever buys takes them over, and are left out.
 */
export function simulate(held: readonly ManagedProperty[], given: ReplyRecord) {
  const shock = within(given, "eibor_shock_bps", "a change of the rate", [-100, 250, 0]);
  const years = Math.round(within(given, "horizon_years", "a horizon in years", [1, 10, 5]));
  const growth = within(given, "annual_capital_growth_pct", "a growth in per cent", [0, 15, 6.5]);

  const value = sum(held.map(worthOf));
  const debt = sum(held.map(({ financing }) => financing.debt_outstanding_aed));
  const yearly = operatingIncome(yearOf(held)) - sum(held.map((property) => interestOf(property, shock)));
  const later = Math.round(value * (1 + growth / 100) ** years);
  const wealth = later - debt + yearly * years;

  const agency_fee_with_vat_aed = Math.round(value * costs.agency);
  const trustee_noc_fee_aed = costs.transfer_aed * held.length;
  const proceeds = value - debt - agency_fee_with_vat_aed - trustee_noc_fee_aed;
  const elsewhere = rates().us10y_latest;
  const invested = Math.round(proceeds * (1 + elsewhere / 100) ** years);
  return {
    current_valuation_aed: value,
    hold_scenario: {
      terminal_property_valuation_aed: later,
      projected_irr_pct: yearlyReturn(value - debt, yearly, years, later - debt),
      accumulated_net_cashflow_aed: yearly * years,
      terminal_equity_aed: later - debt,
      total_projected_wealth_aed: wealth,
    },
    disposal_scenario: {
      gross_sale_price_aed: value,
      mortgage_settlement_aed: debt,
      agency_fee_with_vat_aed,
      trustee_noc_fee_aed,
      net_disposal_proceeds_aed: proceeds,
      /** Invested until then. */
      total_projected_wealth_aed: invested,
    },
    comparison:
      held.length === 0
        ? undefined
        : {
            recommendation: wealth >= invested ? "HOLD" : "SELL",
            rationale: `Kept for ${years} year${years === 1 ? "" : "s"}, it comes to ${aed(wealth)}. What a sale brings today, invested at ${elsewhere}% a year, comes to ${aed(invested)}.`,
          },
  };
}
