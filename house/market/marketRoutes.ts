import { asList, asNumber, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { FIRST_MONTH, monthKey, monthsBetween } from "./landRegister";
import {
  latestMonths,
  type MarketQuestion,
  median,
  monthFigures,
  recentLeases,
  recentSales,
  roomsText,
  type Scope,
  scopeOf,
} from "./marketFigures";
import { forecastFor } from "./marketForecast";
import { houseBrief, marketIntelligence } from "./propertyView";
import { publicReport } from "./publicReports";
import { pulseQuotes } from "./quotes";

const salesSource = "Dubai Land Department register, demonstration figures of this House";
const leaseSource = "Ejari register, demonstration figures of this House";

/** A month, as "2026-11". */
const isMonth = (text: string) => /^\d{4}-(0[1-9]|1[0-2])$/.test(text);

function readQuestion(given: ReplyRecord): MarketQuestion {
  const text = (field: string) => asText(given[field]).trim();
  return { area: text("area"), emirate: text("emirate"), rooms: text("rooms"), usage: text("usage") };
}

const filtersOf = ({ area, usage }: Scope, question: MarketQuestion) => ({
  area: area?.registered ?? question.area,
  requested_area: question.area,
  area_scope: area?.name ?? "",
  rooms: question.rooms,
  usage,
});

/** What the House advises when its register says too little. */
const fallbackOf = (scope: Scope, question: MarketQuestion, focus: string, count: number, enough: number) =>
  count < enough
    ? {
        needed: true,
        reason: scope.known ? "The register holds few such entries." : "The register does not know this area.",
        focus,
        ...question,
        emirate: scope.emirate,
        months: latestMonths(4).slice(0, 3),
      }
    : undefined;

/** Abu Dhabi publishes a sample only. */
function abuDhabiSample(scope: Scope, filters: object): object {
  const { sales } = recentSales(scope);
  return {
    provider: "ADREC_PUBLIC",
    emirate: "Abu Dhabi",
    limitation: "Abu Dhabi publishes a sample of its sales; medians and trends cannot be drawn from it.",
    sample: {
      lines: sales.slice(0, 8).map((sale) => ({
        registration_date: sale.date,
        project_name: sale.project,
        district: sale.area.name,
        property_layout: roomsText(sale.beds),
        sale_application_type: sale.plan ?? "",
        property_sale_price_aed: sale.value,
      })),
    },
    source_label: "Abu Dhabi Real Estate Centre, public page, demonstration figures of this House",
    freshness: { collected_at: new Date().toISOString() },
    disclaimer: "Not verified by the House.",
    filters,
  };
}

function registeredSales(question: MarketQuestion): object {
  const scope = scopeOf(question);
  const filters = filtersOf(scope, question);
  if (scope.emirate === "Abu Dhabi") return abuDhabiSample(scope, filters);
  const { sales, summary } = recentSales(scope);
  return {
    provider: "DLD",
    emirate: scope.emirate,
    filters,
    summary,
    recent: sales.slice(0, 10).map((sale) => ({
      transaction_number: sale.transaction_number,
      instance_date: sale.date,
      project_en: sale.project,
      area_en: sale.area.registered,
      rooms_en: roomsText(sale.beds),
      is_offplan_en: sale.plan ?? "",
      trans_value: sale.value,
    })),
    source: salesSource,
    public_fallback: fallbackOf(scope, question, "comps", sales.length, 5),
  };
}

function registeredRents(question: MarketQuestion): object {
  const scope = scopeOf(question);
  const filters = filtersOf(scope, question);
  if (scope.emirate === "Abu Dhabi") return abuDhabiSample(scope, filters);
  const figures = (leases: ReturnType<typeof recentLeases>) => ({
    contracts: leases.length,
    median_annual_rent: median(leases.map((lease) => lease.annual_rent)),
  });
  const asked = figures(recentLeases(scope));
  const all = figures(recentLeases(scope, { anyRooms: true }));
  const period = { window_from: `${latestMonths(12)[0]}-01`, window_to: new Date().toISOString().slice(0, 10) };
  const byRooms = scope.beds !== undefined;
  return {
    provider: "DLD",
    emirate: scope.emirate,
    filters,
    summary: {
      ...asked,
      ...(byRooms
        ? { unfiltered_contracts: all.contracts, unfiltered_median_annual_rent: all.median_annual_rent }
        : {}),
      ...period,
    },
    area_wide_summary: { ...all, ...period },
    room_filter_applied: byRooms ? question.rooms : undefined,
    source: leaseSource,
    public_fallback: fallbackOf(scope, question, "rents", asked.contracts, 1),
  };
}

function monthlySales(question: MarketQuestion, from: string, to: string): object {
  const scope = scopeOf(question);
  if (!isMonth(from) || !isMonth(to) || from > to) {
    throw new Refusal(400, "Ask for a first and a last month, such as 2026-01 to 2026-11.");
  }
  const filters = { ...filtersOf(scope, question), from_month: from, to_month: to };
  if (scope.emirate === "Abu Dhabi") return abuDhabiSample(scope, filters);
  const now = monthKey(new Date());
  // Nobody has figures of centuries.
  const months = monthsBetween(from < "2000-01" ? "2000-01" : from, to > "2100-12" ? "2100-12" : to);
  const missing = months.filter((month) => month < FIRST_MONTH || month > now);
  const held = months.filter((month) => !missing.includes(month));
  return {
    provider: "DLD",
    emirate: scope.emirate,
    months: monthFigures(scope, held),
    coverage: {
      missing_months: missing,
      partial_month: held.includes(now) ? now : undefined,
      available_from: FIRST_MONTH,
      available_to: new Date().toISOString().slice(0, 10),
    },
    fallback: missing.length > 0 ? { months: missing.slice(0, 12) } : undefined,
    filters,
    source: salesSource,
  };
}

/** What the House's own research into the market finds, by the name of its tool. */
export const marketTools: Readonly<Record<string, (given: ReplyRecord) => unknown>> = {
  market_comps: (given) => registeredSales(readQuestion(given)),
  market_rents: (given) => registeredRents(readQuestion(given)),
  market_trend: (given) => monthlySales(readQuestion(given), asText(given.from), asText(given.to)),
  market_public: (given) => publicReport(readQuestion(given), asList(given.months).map(asText), asText(given.focus)),
};

/** Registered and publicly reported figures of the property market. */
export const marketRoutes: Routes = ({ members }) => {
  members.get("/market/comps", ({ given }) => registeredSales(readQuestion(given)));

  members.get("/market/rents", ({ given }) => registeredRents(readQuestion(given)));

  members.get("/market/monthly", ({ given }) =>
    monthlySales(readQuestion(given), asText(given.from_month), asText(given.to_month)),
  );

  members.get("/market/public", ({ given }) => {
    const months = asText(given.months).split(",").filter(isMonth).slice(0, 12);
    const report = publicReport(readQuestion(given), months, asText(given.focus));
    if (!report) throw new Refusal(400, "Name one of the seven emirates.");
    return report;
  });

  members.get("/market/forecast", ({ given }) => {
    const question = readQuestion(given);
    if (!question.area) throw new Refusal(400, "Name the area that the forecast is for.");
    const beds = asText(given.beds) ? asNumber(given.beds) : undefined;
    const price = asNumber(given.price);
    return forecastFor(
      { ...scopeOf(question), beds, usage: "Residential" },
      { area: question.area, beds, price: price && price > 0 ? price : undefined },
    );
  });
  members.get("/market/intelligence", marketIntelligence);
  members.get("/pulse/quotes", () => ({ quotes: pulseQuotes() }));
  members.get("/pulse/brief", houseBrief);
};
