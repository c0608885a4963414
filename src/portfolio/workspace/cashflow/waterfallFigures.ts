import { asNumber, asRecord, type ReplyRecord } from "../../../session/requests/replyFields";

type LineKind = "base" | "deduction" | "subtotal" | "total";

export interface WaterfallLine {
  label: string;
  amount: number;
  kind: LineKind;
}

/** The first of these that the record gives; zero is given, too. */
function given(record: ReplyRecord, ...names: string[]): number | undefined {
  for (const name of names) {
    const value = asNumber(record[name]);
    if (value !== undefined) return value;
  }
  return undefined;
}

/** A deduction of nothing is no negative zero. */
const less = (amount: number) => -amount || 0;

/** A period's income down to what can be paid out. A subtotal that the House leaves out is worked out here. */
export function waterfallLines(record: ReplyRecord): WaterfallLine[] {
  const gross = given(record, "gross_rental_income_aed", "gross_rent_aed", "gross_rent") ?? 0;
  const voids = given(record, "void_allowance_aed", "voids_aed", "voids") ?? 0;
  const net = given(record, "net_rental_income_aed", "nri_aed", "nri") ?? gross - voids;
  const service = given(record, "service_charges_aed", "service_charges") ?? 0;
  const management = given(record, "management_fees_aed", "management") ?? 0;
  const reserve = given(record, "maintenance_reserve_aed", "maintenance_reserves_aed", "maintenance") ?? 0;
  const operating = given(record, "net_operating_income_aed") ?? net - service - management - reserve;
  const debt = given(record, "annual_debt_service_aed", "debt_service_aed", "debt_service") ?? 0;
  const left = given(record, "net_cashflow_aed", "net_distributable_cashflow_aed", "net_cashflow") ?? operating - debt;
  return [
    { label: "1. Gross Rental Income", amount: gross, kind: "base" },
    { label: "2. Estimated Voids / Friction Allowance", amount: less(voids), kind: "deduction" },
    { label: "3. Net Rental Income (NRI)", amount: net, kind: "subtotal" },
    { label: "4. Building Service Charges & HOA", amount: less(service), kind: "deduction" },
    { label: "5. Private Management & Leasing Fees", amount: less(management), kind: "deduction" },
    { label: "6. Routine Sinking / Maintenance Reserve", amount: less(reserve), kind: "deduction" },
    { label: "7. Net Operating Income (NOI)", amount: operating, kind: "subtotal" },
    { label: "8. Bank Debt Service", amount: less(debt), kind: "deduction" },
    { label: "9. Net Distributable Cashflow", amount: left, kind: "total" },
  ];
}

/** How long the leases run on, by rent, and how much of the book is let. */
export function lettingFigures(record: ReplyRecord) {
  const atLeastNone = (value: number | undefined) => Math.max(0, value ?? 0).toFixed(1);
  const occupancy = given(record, "occupancy_rate_pct") ?? given(asRecord(record.waterfall), "occupancy_rate_pct");
  return { wault: `${atLeastNone(given(record, "wault_years"))} Yrs`, occupancy: `${atLeastNone(occupancy)}%` };
}
