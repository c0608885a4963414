import { addDays } from "../../src/ui/formats/houseTime";
import type { Kept } from "../jsonRecords";
import { sum } from "../market/marketFigures";
import { type Lease, leasesOf, type ManagedProperty, nameOf, today, unpaidOf, worthOf } from "./managedProperties";

type Holding = Kept<ManagedProperty>;

/** What the House reckons with where nobody has told it better. */
const usual = { voids: 0.04, management: 0.05, reserve: 0.02, service_psf: 16 };

/** What the bank takes in a year, should its rate move by so many hundredths of a per cent. */
export const interestOf = ({ financing }: ManagedProperty, shock_bps = 0) =>
  Math.round((financing.debt_outstanding_aed * Math.max(financing.interest_rate_pct + shock_bps / 100, 0)) / 100);

/** What properties bring and cost in a year, each in whole dirhams. */
export function yearOf(held: readonly ManagedProperty[]) {
  const over = (figure: (property: ManagedProperty, rent: number) => number) =>
    sum(held.map((property) => Math.round(figure(property, leasesOf(property)[0]?.annual_rent_aed ?? 0))));
  return {
    rent: over((_, rent) => rent),
    voids: over((_, rent) => rent * usual.voids),
    service: over(({ category, size_sqft }) => (category === "completed" ? size_sqft * usual.service_psf : 0)),
    management: over((_, rent) => rent * usual.management),
    reserve: over((_, rent) => rent * usual.reserve),
    interest: over((property) => interestOf(property)),
  };
}

/** What is left of the rent before the bank is paid. */
export const operatingIncome = ({ rent, voids, service, management, reserve }: ReturnType<typeof yearOf>) =>
  rent - voids - service - management - reserve;

const share = (part: number, whole: number) => (whole > 0 ? Math.round((part / whole) * 10_000) / 100 : 0);

const periods: Record<string, number> = { annual: 1, quarterly: 4, monthly: 12 };

const yearsUntil = (day: string) => Math.max((Date.parse(day) - Date.parse(today())) / (365.25 * 24 * 3_600_000), 0);

/** The road from the rent to what can be paid out, line by line; every line follows from those above it. */
export function waterfall(held: readonly Holding[], period: string): object | undefined {
  const parts = Object.hasOwn(periods, period) && periods[period];
  if (!parts) return undefined;
  const year = yearOf(held);
  const figures = Object.fromEntries(
    Object.entries(year).map(([name, figure]) => [name, Math.round(figure / parts)]),
  ) as typeof year;
  const income = operatingIncome(figures);
  const leases = held.flatMap(({ lease_info }) => (lease_info?.lease_expiry ? lease_info : []));
  const toLet = held.filter(
    ({ category, occupancy_status }) => category === "completed" && occupancy_status !== "owner_occupied",
  );
  return {
    gross_rental_income_aed: figures.rent,
    void_allowance_aed: figures.voids,
    net_rental_income_aed: figures.rent - figures.voids,
    service_charges_aed: figures.service,
    management_fees_aed: figures.management,
    maintenance_reserve_aed: figures.reserve,
    net_operating_income_aed: income,
    annual_debt_service_aed: figures.interest,
    net_cashflow_aed: income - figures.interest,
    wault_years:
      Math.round(
        (sum(leases.map((lease) => lease.annual_rent_aed * yearsUntil(lease.lease_expiry))) /
          Math.max(sum(leases.map((lease) => lease.annual_rent_aed)), 1)) *
          100,
      ) / 100,
    occupancy_rate_pct: share(
      toLet.filter(({ occupancy_status }) => occupancy_status === "tenanted").length,
      toLet.length,
    ),
  };
}

interface Obligation {
  due_date: string;
  kind: "inflow" | "outflow" | "expiry";
  title: string;
  amount_aed: number;
}

/** The same day so many months later, or the last one of a shorter month. */
function monthsAfter(day: string, months: number): string {
  const [year = 0, month = 1, date = 1] = day.split("-").map(Number);
  const last = new Date(Date.UTC(year, month + months, 0)).getUTCDate();
  return new Date(Date.UTC(year, month - 1 + months, Math.min(date, last))).toISOString().slice(0, 10);
}

/** The rent's cheques that fall due between two days. */
function chequesOf(lease: Lease, from: string, until: string): { due_date: string; amount_aed: number }[] {
  const { lease_start, lease_expiry, cheques_count: count, annual_rent_aed: rent } = lease;
  if (!lease_start || !count) return [];
  const end = lease_expiry || monthsAfter(lease_start, 12);
  const cheques = [];
  for (let at = 0; ; at += 1) {
    const due_date = monthsAfter(lease_start, Math.round((at * 12) / count));
    if (due_date >= end || due_date > until) return cheques;
    const paidUntil = (cheque: number) => Math.round((rent * cheque) / count);
    if (due_date >= from) cheques.push({ due_date, amount_aed: paidUntil(at + 1) - paidUntil(at) });
  }
}

const AHEAD_DAYS = 90;

/** What comes in and goes out within ninety days, what is overdue first; `deposits` are those for homes not held yet. */
export function obligations(held: readonly Holding[], deposits: readonly Obligation[]): Obligation[] {
  const from = today();
  const until = addDays(from, AHEAD_DAYS);
  const due = held.flatMap((property): Obligation[] => {
    const { lease_info: lease, cashflows } = property;
    const name = nameOf(property);
    return [
      ...unpaidOf(property).map(({ due_date, amount_aed, milestone_name, status }) => ({
        due_date,
        kind: "outflow" as const,
        title: `${milestone_name}, ${name}${status === "overdue" ? " (overdue)" : ""}`,
        amount_aed,
      })),
      ...cashflows
        .filter(({ status }) => status === "pending")
        .map(({ due_date, kind, title, amount_aed }) => ({
          due_date,
          kind: /rent|inflow/.test(kind) ? ("inflow" as const) : ("outflow" as const),
          title: `${title}, ${name}`,
          amount_aed,
        })),
      ...(lease
        ? [
            ...leasesOf(property)
              .flatMap((each) => chequesOf(each, from, until))
              .map((cheque) => ({
                ...cheque,
                kind: "inflow" as const,
                title: `Rent cheque, ${name}`,
              })),
            ...(lease.lease_expiry >= from
              ? [{ due_date: lease.lease_expiry, kind: "expiry" as const, title: `Lease ends, ${name}`, amount_aed: 0 }]
              : []),
          ]
        : []),
    ];
  });
  return [...due, ...deposits]
    .filter(({ due_date }) => due_date && due_date <= until)
    .sort((one, other) => one.due_date.localeCompare(other.due_date));
}

/** All that a client owns, in a few figures. */
export function summary(held: readonly Holding[], deposits: readonly Obligation[] = []) {
  const value = sum(held.map(worthOf));
  const debt = sum(held.map(({ financing }) => financing.debt_outstanding_aed));
  // Of what was free, or of which nobody said the price, there is no gain.
  const bought = held.filter(({ acquisition_price_aed }) => acquisition_price_aed > 0);
  const paid = sum(bought.map(({ acquisition_price_aed }) => acquisition_price_aed));
  const gain = sum(bought.map(worthOf)) - paid;
  const year = yearOf(held);
  return {
    total_gav_aed: value,
    unrealized_gain_aed: gain,
    unrealized_gain_pct: share(gain, paid),
    net_equity_aed: value - debt,
    blended_ltv_pct: share(debt, value),
    weighted_net_yield_pct: share(operatingIncome(year), value),
    weighted_gross_yield_pct: share(year.rent, value),
    upcoming_90d: obligations(held, deposits),
  };
}
