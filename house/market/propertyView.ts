import { asNumber, asRecord } from "../../src/session/requests/replyFields";
import { houseDayAndTime, houseInstant, houseTimeText } from "../../src/ui/formats/houseTime";
import { type Area, areas } from "../places/areas";
import { salesIn } from "./landRegister";
import { areaPrices, latestMonths, monthFigures, recentSales, type Scope, scopeOf, sum, within } from "./marketFigures";
import { forecastFor } from "./marketForecast";
import { monthName, publicReport } from "./publicReports";
import { rates, sectorTape } from "./quotes";

const dubai: Scope = scopeOf({ area: "", emirate: "Dubai", rooms: "", usage: "" });
const SHOWN_DISTRICTS = 5;

const percent = (value: number) => Number((value * 100).toFixed(1));

/** The last whole month, the twelve up to it, and the twelve before those. */
function wholeMonths() {
  const months = latestMonths(25).slice(0, 24);
  return { month: months.at(-1) ?? "", year: months.slice(12), yearBefore: months.slice(0, 12) };
}

/** What a square foot cost over the last twelve months, and by how many per cent that is more than in those before. */
function yearOfPrices(scope: Scope) {
  const { avg_price_per_sqft: avg_psf } = recentSales(scope).summary;
  const before = areaPrices(salesIn(latestMonths(24).slice(0, 12)).filter(within(scope))).avg_price_per_sqft;
  return { avg_psf, growth_yoy: percent(avg_psf / before - 1) };
}

/** How the House sees a community, or its homes of a size; undefined where the register says too little to look ahead. */
export function districtView(area: Area, beds?: number) {
  const scope: Scope = { ...dubai, area, beds, usage: "Residential" };
  const forecast = asRecord(forecastFor(scope, { area: area.name, beds }));
  if (forecast.insufficient) return undefined;
  const { conservative_pct, base_pct, optimistic_pct } = asRecord(forecast.growth);
  return {
    name: area.name,
    ...yearOfPrices(scope),
    yield_pct: asNumber(asRecord(forecast.yield).gross_pct) ?? 0,
    ahead: {
      area: area.name,
      low_cagr_pct: conservative_pct,
      base_cagr_pct: base_pct,
      high_cagr_pct: optimistic_pct,
    },
  };
}

/** Dubai's communities, the one that rose most first. */
export const districtsOf = (beds?: number) =>
  areas
    .filter(({ emirate }) => emirate === "Dubai")
    .flatMap((area) => districtView(area, beds) ?? [])
    .sort((one, other) => other.growth_yoy - one.growth_yoy);

const phaseOf = (growth: number) =>
  growth >= 6 ? "Expansion" : growth >= 2 ? "Steady growth" : growth > -2 ? "Plateau" : "Correction";

const moved = (pct: number) => `${Math.abs(pct)}% ${pct < 0 ? "less" : "more"}`;

function viewOf() {
  const { month, year, yearBefore } = wholeMonths();
  const [latest] = monthFigures(dubai, [month]);
  const { avg_psf, growth_yoy } = yearOfPrices(dubai);
  const soldIn = (months: readonly string[]) => sum(monthFigures(dubai, months).map((each) => each.registered_sales));
  const sold = soldIn(year);
  const offPlan = sum(monthFigures(dubai, year).map((each) => each.offplan_sales));
  const districts = districtsOf();
  const [first] = districts;
  const best = [...districts].sort((one, other) => other.yield_pct - one.yield_pct)[0];
  return {
    dld: {
      month: monthName(month),
      registered_sales: latest?.registered_sales,
      median_price_aed: latest?.median_sale_price,
      aed_per_sqft: latest?.avg_price_per_sqft,
      sales_value_aed: latest?.gross_sales_value_aed,
      off_plan_sales: latest?.offplan_sales,
    },
    near_term: {
      bullets: [
        `A square foot in Dubai cost AED ${avg_psf.toLocaleString("en-US")} over the last twelve months, ${moved(growth_yoy)} than in the twelve before.`,
        `${sold.toLocaleString("en-US")} sales were registered in the last twelve whole months, ${moved(percent(sold / soldIn(yearBefore) - 1))} than a year earlier; ${Math.round((offPlan / sold) * 100)}% of them off plan.`,
        ...(first ? [`Prices moved most in ${first.name}: ${moved(first.growth_yoy)} than a year earlier.`] : []),
        ...(best ? [`Rents bring most in ${best.name}: ${best.yield_pct}% of the price a year.`] : []),
      ],
    },
    long_term: { areas: districts.map(({ ahead }) => ahead) },
    districts: districts.map(({ ahead: _ahead, ...district }) => district),
    market_phase: phaseOf(growth_yoy),
  };
}

let kept: { day: string; view: ReturnType<typeof viewOf> } | undefined;

/** The register's figures of whole months change with the day at most. */
function propertyView() {
  const { day } = houseDayAndTime(new Date());
  if (kept?.day !== day) kept = { day, view: viewOf() };
  return kept.view;
}

/** How the House sees the property market today. */
export function marketIntelligence(): object {
  const view = propertyView();
  return {
    ...sectorTape(),
    rates: rates(),
    ...view,
    top_districts: view.districts.slice(0, SHOWN_DISTRICTS),
    generated_at: houseTimeText(new Date()),
    sources: [{ title: "The House’s land register" }],
    disclaimer:
      "Sales, prices and scenarios are drawn from this House’s register; past prices do not tell future ones. Shares, indexes and rates are invented for this demonstration and are nobody’s prices.",
  };
}

/** The House's short word on the markets, written every morning. */
export function houseBrief(): object {
  const now = new Date();
  const { day } = houseDayAndTime(now);
  const written = houseInstant(day, "08:30");
  const ts = written <= now ? written : new Date(written.getTime() - 86_400_000);
  const points = propertyView().near_term.bullets.map((point) => `- ${point}`);
  const reported = publicReport({ area: "", emirate: "Sharjah", rooms: "", usage: "" }, [], "comps");
  return {
    body: [
      "**The markets this morning**",
      ...points,
      `${reported?.answer} [1]`,
      "- The quotes in this strip are invented for this demonstration and are nobody’s prices.",
    ].join("\n"),
    ts: houseTimeText(ts),
    sources: reported?.sources,
  };
}
