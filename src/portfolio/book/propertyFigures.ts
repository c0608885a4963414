import { formatPortfolioPercent } from "../../ui/formats/moneyText";
import type { ManagedProperty } from "./managedPropertyRecords";

/** What a home is held to be worth; older records have it under another name. */
export const worthOf = ({ current_valuation_aed, valuation_aed }: ManagedProperty): number =>
  current_valuation_aed || valuation_aed || 0;

export const debtOf = ({ financing }: ManagedProperty): number => financing?.debt_outstanding_aed ?? 0;

export const equityOf = (property: ManagedProperty): number => worthOf(property) - debtOf(property);

export const rentOf = ({ lease_info }: ManagedProperty): number => lease_info?.annual_rent_aed ?? 0;

/** How far a home has been built, as far as anybody has told. */
export const progressText = ({ construction_progress_pct: progress }: ManagedProperty): string =>
  progress === undefined ? "—" : formatPortfolioPercent(progress);

/** A year's rent over the value, in per cent; 0 for a home without either. */
export function grossYieldOf(property: ManagedProperty): number {
  const value = worthOf(property);
  return value > 0 ? (rentOf(property) / value) * 100 : 0;
}

export const nameOf = ({ title, project_name }: ManagedProperty): string => title || project_name;

/** What is owed on it, in per cent of its value; 0 without a value. */
export function loanToValueOf(property: ManagedProperty): number {
  const value = worthOf(property);
  return value > 0 ? (debtOf(property) / value) * 100 : 0;
}

/** "COMPLETED", "OFF-PLAN", "LAND". */
export const classText = ({ category }: ManagedProperty): string =>
  (category || "completed").replace("_", "-").toUpperCase();
