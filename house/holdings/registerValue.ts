import { recentLeases, recentSales, scopeOf, sum } from "../market/marketFigures";
import { type ManagedProperty, nameOf } from "./managedProperties";

const homesIn = (area: string) => scopeOf({ area, emirate: "", rooms: "", usage: "residential" });
const toThousands = (value: number) => Math.round(value / 1000) * 1000;

/** What a home comes to at the price of a square foot there over the last twelve months; 0 where the register says too little. */
export const registerValue = (area: string, size_sqft = 0): number =>
  area ? toThousands(size_sqft * recentSales(homesIn(area)).summary.avg_price_per_sqft) : 0;

/** A year's rent for so many square feet there, by the leases of the last twelve months. */
export function registerRent(area: string, size_sqft: number): number {
  const leases = area ? recentLeases(homesIn(area)) : [];
  const rented = sum(leases.map((lease) => lease.size_sqft));
  return rented ? toThousands((size_sqft * sum(leases.map(({ annual_rent }) => annual_rent))) / rented) : 0;
}

type Valued = Pick<
  ManagedProperty,
  "area" | "category" | "construction_progress_pct" | "size_sqft" | "title" | "project_name"
>;

/** What the register holds a property to be worth, or why it can't value it. */
export function askRegister(property: Valued): number | string {
  const { area, category, construction_progress_pct, size_sqft } = property;
  const name = nameOf(property);
  if (category === "land") return `The register holds sales of homes, not of plots, so it can’t value ${name}.`;
  if (category === "off_plan" && construction_progress_pct === null) {
    return `Nobody has verified how far ${name} is built, so the register holds nothing to compare it with.`;
  }
  if (!size_sqft) return `The House can’t value ${name} without its size.`;
  return (
    registerValue(area, size_sqft) || `The register holds too few sales in ${area || "its community"} to value ${name}.`
  );
}
