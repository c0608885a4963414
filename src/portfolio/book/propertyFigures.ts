import { formatPortfolioPercent, type PortfolioCurrency, portfolioMoney } from "../../ui/formats/moneyText";
import type { ManagedProperty } from "./managedPropertyRecords";

/** A figure as it is written; "—" for one that nobody knows. */
export const known = (figure: number | undefined, write: (figure: number) => string): string =>
  figure === undefined ? "—" : write(figure);

/** What a home is held to be worth, once it was valued; older records have it under another name. */
export const worthOf = ({ current_valuation_aed, valuation_aed }: ManagedProperty): number | undefined =>
  current_valuation_aed || valuation_aed || undefined;

export const debtOf = ({ financing }: ManagedProperty): number => financing?.debt_outstanding_aed ?? 0;

export function equityOf(property: ManagedProperty): number | undefined {
  const value = worthOf(property);
  return value && value - debtOf(property);
}

/** What it is worth beyond its price; nothing for one that was free, or of which nobody said the price. */
export function gainOf(property: ManagedProperty): number | undefined {
  const [value, paid] = [worthOf(property), property.acquisition_price_aed];
  return value && (paid > 0 ? value - paid : 0);
}

export const rentOf = ({ lease_info }: ManagedProperty): number => lease_info?.annual_rent_aed ?? 0;

/** What follows today's rent: ", then AED 195,000 from 2027-12-01 to 2029-11-30". */
export function nextRentText(next: ManagedProperty["next_lease"], currency: PortfolioCurrency = "AED"): string {
  if (!next) return "";
  const { annual_rent_aed, lease_start, lease_expiry } = next;
  return `, then ${portfolioMoney(annual_rent_aed, currency)} from ${lease_start}${lease_expiry && ` to ${lease_expiry}`}`;
}

/** How far a home has been built, as far as anybody has told. */
export const progressText = ({ construction_progress_pct: progress }: ManagedProperty): string =>
  progress === undefined ? "—" : formatPortfolioPercent(progress);

/** In per cent of what a home is worth. */
function shareOf(property: ManagedProperty, amount: number): number | undefined {
  const value = worthOf(property);
  return value && (amount / value) * 100;
}

/** A year's rent over the value. */
export const grossYieldOf = (property: ManagedProperty) => shareOf(property, rentOf(property));
/** What is owed on it. */
export const loanToValueOf = (property: ManagedProperty) => shareOf(property, debtOf(property));

export const nameOf = ({ title, project_name }: ManagedProperty): string => title || project_name;

/** "COMPLETED", "OFF-PLAN", "LAND". */
export const classText = ({ category }: ManagedProperty): string =>
  (category || "completed").replace("_", "-").toUpperCase();
