import { salesIn } from "./landRegister";
import { areaPrices, latestMonths, median, recentLeases, recentSales, type Scope, sum, within } from "./marketFigures";

/** Fewer sales say nothing about a trend. */
const LEAST_SALES = 12;
const costs = { registration_fee_pct: 4, agency_fee_pct: 2, trustee_fee_aed: 4200 };
const disclaimer =
  "An indicative view drawn from this House’s register. Past prices do not tell future ones; this is no valuation and no advice.";
const sources = [{ title: "The House’s land register" }];

const percent = (value: number) => Math.round(value * 10) / 10;
const money = (value: number) => Math.round(value / 1000) * 1000;

/** Where the price of a home may go, judged by what comparable homes did; `rent` is what it is known to bring in a year. */
export function forecastFor(
  scope: Scope,
  asked: { area: string; beds?: number; price?: number; basis?: string; rent?: number },
): object {
  const { sales } = recentSales(scope);
  const cohort = { area: scope.area?.name ?? asked.area, beds: asked.beds, price: asked.price };
  if (!scope.area || sales.length < LEAST_SALES) {
    return {
      insufficient: true,
      status: "insufficient",
      reason: `${sales.length} comparable sales in the last twelve months`,
      cohort,
      sources,
      disclaimer,
    };
  }

  const anyRooms = within(scope, { anyRooms: true });
  const months = latestMonths(37).slice(0, 36);
  const quarters = Array.from({ length: 12 }, (_, quarter) => months.slice(quarter * 3, quarter * 3 + 3));
  const prices = quarters.map((quarter) => areaPrices(salesIn(quarter).filter(anyRooms)).avg_price_per_sqft);
  const latest = sum(prices.slice(-4)) / 4;
  const yearly = (latest / (sum(prices.slice(0, 4)) / 4)) ** (1 / 2) - 1;

  const value = asked.price ?? sales[0]?.value ?? 0;
  // Prices that rose quickly are not expected to keep their pace.
  const base = Math.min(Math.max(yearly * 60, 1), 7);
  const growth = {
    downside_pct: percent(-base / 2),
    conservative_pct: percent(base * 0.45),
    base_pct: percent(base),
    optimistic_pct: percent(base * 1.5),
  };
  const leases = recentLeases(scope);
  const rentYield = median(leases.map((lease) => lease.annual_rent)) / median(sales.map((sale) => sale.value));
  const rent = asked.rent ?? value * rentYield;
  const after = (years: number, pct: number) => money(value * (1 + pct / 100) ** years);
  const rents = (years: number) => money(rent * years * (1 + ((years - 1) * base) / 200));
  const path = (years: number) =>
    Array.from({ length: years }, (_, index) => ({
      year: index + 1,
      value_downside: after(index + 1, growth.downside_pct),
      value_low: after(index + 1, growth.conservative_pct),
      value_base: after(index + 1, growth.base_pct),
      value_high: after(index + 1, growth.optimistic_pct),
      cum_rent_base: rents(index + 1),
    }));
  const horizon = (years: number) => ({
    downside_value_aed: after(years, growth.downside_pct),
    conservative_value_aed: after(years, growth.conservative_pct),
    base_value_aed: after(years, growth.base_pct),
    optimistic_value_aed: after(years, growth.optimistic_pct),
    cumulative_gross_rent_aed: rents(years),
  });
  const gross = ((after(5, growth.base_pct) + rents(5)) / value - 1) * 100;
  return {
    confidence: sales.length > 40 ? "high" : "medium",
    cohort,
    current_estimated_value: {
      amount_aed: value,
      basis_label: asked.price ? (asked.basis ?? "the price you named") : "the latest comparable sale",
    },
    history: quarters.map((quarter, index) => ({
      period: `${quarter[0]?.slice(0, 4)} Q${Math.ceil(Number(quarter[0]?.slice(5)) / 3)}`,
      value: money((value * (prices[index] ?? latest)) / (prices.at(-1) ?? latest)),
    })),
    projection: path(5),
    projection_10y: path(10),
    horizons: { "1y": horizon(1), "3y": horizon(3), "5y": horizon(5), "10y": horizon(10) },
    growth,
    roi: {
      gross_5y_pct: percent(gross),
      net_5y_pct: percent(gross - costs.registration_fee_pct - costs.agency_fee_pct),
      annualized_base_pct: percent(((1 + gross / 100) ** (1 / 5) - 1) * 100),
      costs,
    },
    yield: {
      gross_pct: percent((rent / value) * 100),
      rent_basis: asked.rent || leases.length > 0 ? "bedrooms" : "area_wide",
    },
    key_drivers: [
      `${sales.length} comparable sales were registered in ${scope.area.name} in the last twelve months`,
      `A square foot there rose by ${percent(yearly * 100)}% a year over the last three years`,
    ],
    downside_risks: ["Homes under construction nearby will be handed over together", "Borrowing may cost more"],
    sources,
    disclaimer,
  };
}
