/*
 * Makes up a land register of sales and leases, month by month and area by area. salesOf draws an
 * area's month from a generator named after both, registered gathers all areas and keeps the month
 * in memory, and salesIn and leasesIn return the entries up to today. The same month therefore
 * always holds the same entries, and a day's entries appear when that day comes.
 */
import { chance, pick } from "../chance";
import { type Area, areas } from "../places/areas";

export interface Sale {
  transaction_number: string;
  /** "2026-11-08" */
  date: string;
  area: Area;
  project: string;
  /** Bedrooms; undefined for an office. */
  beds?: number;
  usage: "Residential" | "Commercial";
  /** The register sometimes doesn't say. */
  plan?: "Off-Plan" | "Ready";
  size_sqft: number;
  value: number;
}

export interface Lease {
  date: string;
  area: Area;
  project: string;
  beds?: number;
  usage: "Residential" | "Commercial";
  size_sqft: number;
  annual_rent: number;
}

/** The register begins here. */
export const FIRST_MONTH = "2023-01";

export const monthKey = (date: Date) => date.toISOString().slice(0, 7);

export function monthsBetween(from: string, to: string): string[] {
  const months: string[] = [];
  // Both ends are included: "2026-11" to "2027-01" gives three months, and a start after the end
  // gives none. Stepping from the first of the month in UTC never skips a short month.
  for (const day = new Date(`${from}-01T00:00:00Z`); monthKey(day) <= to; day.setUTCMonth(day.getUTCMonth() + 1)) {
    months.push(monthKey(day));
  }
  return months;
}

/** Prices are stated for this moment. */
const priceDate = Date.parse("2026-12-01T00:00:00Z");
const yearsAfter = (month: string) => (Date.parse(`${month}-15T00:00:00Z`) - priceDate) / (365.25 * 24 * 3_600_000);

/**
 * The result can carry a binary tail, as 3 * 0.1 does, when the step isn't a whole number.
 */
export const roundTo = (step: number, value: number) => Math.round(value / step) * step;

/** Flats are smaller than villas with as many bedrooms. */
export const sizeOf = (beds: number, villa: boolean, random: () => number) =>
  roundTo(5, (villa ? 1100 + beds * 700 : 420 + beds * 430) * (0.85 + random() * 0.35));

function salesOf(area: Area, month: string): { sales: Sale[]; leases: Lease[] } {
  // All draws below share this one generator, so adding, dropping or moving one changes every
  // later entry of the month.
  const random = chance(`${area.name} ${month}`);
  // Growth is compounded from the price date. Earlier months have negative years: with a growth of
  // 0.08, a month one year before costs psf / 1.08.
  const psf = area.psf * (1 + area.growth) ** yearsAfter(month);
  const busy = { "07": 0.75, "08": 0.7, "11": 1.15, "12": 1.1 }[month.slice(5)] ?? 1;
  const day = () => `${month}-${String(1 + Math.floor(random() * 28)).padStart(2, "0")}`;
  const sales: Sale[] = [];
  const leases: Lease[] = [];
  // An area with 40 monthly sales has 22 to 34 in August: 40 * 0.7 * (0.8 to 1.2). A quiet area
  // still gets one.
  const count = Math.max(1, Math.round(area.monthlySales * busy * (0.8 + random() * 0.4)));
  for (let each = 0; each < count; each += 1) {
    const office = area.homes === "towers" && random() < 0.12;
    const villa = !office && (area.homes === "villas" || (area.homes === "both" && random() < 0.4));
    // Villas have three to six bedrooms. Flats have none to four, and four is rare, as only draws
    // above 4 out of 4.2 reach it.
    const beds = office ? undefined : villa ? 3 + Math.floor(random() * 4) : Math.floor(random() * 4.2);
    const size = beds === undefined ? roundTo(5, 600 + random() * 2400) : sizeOf(beds, villa, random);
    const value = roundTo(5000, size * psf * (0.9 + random() * 0.22));
    const usage = office ? "Commercial" : "Residential";
    // One draw splits three ways: 3% say nothing of the plan, 45% are off-plan and 52% are ready.
    const planned = random();
    const date = day();
    const project = pick(area.buildings, random);
    sales.push({
      transaction_number: `${area.registered.replace(/[^A-Z]/g, "")}-${date.replaceAll("-", "")}-${each + 1}`,
      date,
      area,
      project,
      beds,
      usage,
      plan: planned < 0.03 ? undefined : planned < 0.48 ? "Off-Plan" : "Ready",
      size_sqft: size,
      value,
    });
    // Each sale brings a lease of the same home, with a date of its own and a rent worked out from
    // the sale's value.
    leases.push({
      date: day(),
      area,
      project,
      beds,
      usage,
      size_sqft: size,
      annual_rent: roundTo(1000, value * area.rentYield * (0.92 + random() * 0.16)),
    });
  }
  return { sales, leases };
}

const kept = new Map<string, ReturnType<typeof salesOf>>();

/** What was registered in a month, up to today. */
function registered(month: string): ReturnType<typeof salesOf> {
  const known = kept.get(month);
  if (known) return known;
  const all = areas.map((area) => salesOf(area, month));
  const record = { sales: all.flatMap(({ sales }) => sales), leases: all.flatMap(({ leases }) => leases) };
  // The whole month is kept, days still to come included. Dropping them here would freeze the
  // month at the day it was first asked for.
  kept.set(month, record);
  return record;
}

const untilToday = <Entry extends { date: string }>(entries: Entry[]) => {
  const today = new Date().toISOString().slice(0, 10);
  // ISO dates sort correctly as text. filter makes a new array, so the sort leaves the kept months
  // as they are.
  return entries.filter(({ date }) => date <= today).sort((one, other) => other.date.localeCompare(one.date));
};

/** Registered sales of these months, the latest first. */
export const salesIn = (months: readonly string[]) => untilToday(months.flatMap((month) => registered(month).sales));

/** Registered leases of these months, the latest first. */
export const leasesIn = (months: readonly string[]) => untilToday(months.flatMap((month) => registered(month).leases));
