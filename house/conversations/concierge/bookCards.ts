import { computeRentIncreaseCap } from "../../../src/portfolio/dossier/rentIncreaseCap";
import { addDays, formatHouseTime } from "../../../src/ui/formats/houseTime";
import { formatPortfolioAed } from "../../../src/ui/formats/moneyText";
import type { Capability } from "../../domain";
import type { heldBy } from "../../holdings/book";
import { obligations, summary } from "../../holdings/bookFigures";
import { bookOperations } from "../../holdings/bookOperations";
import { gainOn, nameOf, nextMilestone, today, worthOf } from "../../holdings/managedProperties";
import { registerRent } from "../../holdings/registerValue";
import { simulate } from "../../holdings/simulation";
import { newId } from "../../store";
import { aed } from "./question";

export type Holdings = ReturnType<typeof heldBy>;
export type Holding = Holdings[number];

const card = (inline_card: object) => ({ ui_directive: { type: "inline_card", inline_card } });

/** What the member can have done with one press. Each proposal is another, and has a key of its own. */
const proposal = ({ id }: Capability, words: { title: string; subtitle: string }, given: object) =>
  card({
    card_type: "operation_confirmation",
    capability_id: id,
    ...words,
    data: { ...given, dedup_key: newId(id) },
  });

const HORIZON_YEARS = 5;

export function briefCard(held: Holdings) {
  const { total_gav_aed, net_equity_aed, weighted_net_yield_pct } = summary(held);
  const gain = (home: Holding) => gainOn(home.acquisition_price_aed, worthOf(home));
  const [best] = held.toSorted((one, other) => gain(other) - gain(one));
  const figures = { total_gav_aed, net_equity_aed, weighted_net_yield_pct, active_count: held.length };
  return card({ card_type: "re_portfolio_brief", data: { ...figures, top_performing_asset: best && nameOf(best) } });
}

/** What is paid within ninety days; a lease that ends is no payment. */
export const duesOf = (...due: Parameters<typeof obligations>) =>
  obligations(...due).filter(({ amount_aed }) => amount_aed > 0);

export const duesCard = (obligations: readonly object[]) =>
  card({ card_type: "re_obligations_card", data: { obligations } });

/** One home, or all that is held. */
export function keepOrSell(held: Holdings, home?: Holding) {
  const { hold_scenario, disposal_scenario, comparison } = simulate(held, { horizon_years: HORIZON_YEARS });
  const data = {
    asset_name: home ? nameOf(home) : "Managed Portfolio",
    property_id: home?.id,
    horizon_years: HORIZON_YEARS,
    total_hold_wealth_aed: hold_scenario.total_projected_wealth_aed,
    total_disposal_wealth_aed: disposal_scenario.total_projected_wealth_aed,
    net_disposal_proceeds_aed: disposal_scenario.net_disposal_proceeds_aed,
    ...comparison,
  };
  const [kept, sold] = [data.total_hold_wealth_aed, data.total_disposal_wealth_aed].map(aed);
  return {
    text: `In ${HORIZON_YEARS} years keeping comes to ${kept}, and selling today to ${sold}.`,
    card: card({ card_type: "re_hold_vs_dispose_card", data }),
  };
}

/** Proposes to note the next instalment of a home as paid. */
export function paidProposal(home: Holding) {
  const next = nextMilestone(home);
  if (!next) return [];
  const { id: milestone_id, milestone_name, amount_aed } = next;
  const title = `Mark “${milestone_name}” as paid`;
  return [
    proposal(
      bookOperations.payment,
      {
        title,
        subtitle: `${nameOf(home)}: ${formatPortfolioAed(amount_aed)}, paid to the developer’s escrow account.`,
      },
      { milestone_id },
    ),
  ];
}

/** The rent that a home would bring, and how much of that the law allows its next lease. */
export function rentsOf({ area, size_sqft, lease_info }: Holding) {
  const usual = registerRent(area, size_sqft);
  const cap = computeRentIncreaseCap(lease_info?.annual_rent_aed ?? 0, usual);
  return { usual, cap, next: Math.round(cap?.maxNewRent ?? lease_info?.annual_rent_aed ?? 0) };
}

/** The next lease begins when the last one ends; one that hasn't begun yet is replaced. */
function beginningAfter({ lease_start, lease_expiry }: NonNullable<Holding["lease_info"]>): string {
  if (lease_start > today()) return lease_start;
  return lease_expiry > today() ? lease_expiry : today();
}

/** Proposes the next lease of a home, for a year. */
export function leaseProposal(home: Holding, annual_rent_aed: number, tenant = "") {
  const { lease_info: last } = home;
  const lease_start = last ? beginningAfter(last) : today();
  const lease = {
    tenant_name: tenant || last?.tenant_name || "",
    annual_rent_aed,
    lease_start,
    lease_expiry: addDays(lease_start, 365),
    cheques_count: last?.cheques_count || 4,
  };
  const whom = lease.tenant_name ? `${lease.tenant_name}, ` : "";
  return proposal(
    bookOperations.lease,
    {
      title: `Record a lease of ${nameOf(home)}`,
      subtitle: `${whom}${formatPortfolioAed(annual_rent_aed)} a year in ${lease.cheques_count} cheques, from ${formatHouseTime(lease_start)} to ${formatHouseTime(lease.lease_expiry)}.`,
    },
    { property_id: home.id, ...lease },
  );
}

/** Its lease ends within ninety days, or has ended. */
export const endsSoon = ({ lease_info }: Holding) =>
  Boolean(lease_info?.lease_expiry) && (lease_info?.lease_expiry ?? "") <= addDays(today(), 90);
