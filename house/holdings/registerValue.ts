import { recentLeases, recentSales, scopeOf, sum } from "../market/marketFigures";
import { Refusal } from "../refusal";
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

/** Refuses in words what the register can't value. */
export function requireRegisterValue(property: ManagedProperty): number {
  const { area, category, construction_progress_pct, size_sqft } = property;
  const name = nameOf(property);
  if (category === "land") {
    throw new Refusal(409, `The register holds sales of homes, not of plots, so it can’t value ${name}.`);
  }
  if (category === "off_plan" && construction_progress_pct === null) {
    throw new Refusal(
      409,
      `Nobody has verified how far ${name} is built, so the register holds nothing to compare it with.`,
    );
  }
  if (!size_sqft) throw new Refusal(409, `The House can’t value ${name} without its size.`);
  const value = registerValue(area, size_sqft);
  if (!value)
    throw new Refusal(409, `The register holds too few sales in ${area || "its community"} to value ${name}.`);
  return value;
}
