import { publicEmirate } from "../../src/chat/directives/emirates";
import { areas, findArea } from "../places/areas";
import { latestMonths, type MarketQuestion } from "./marketFigures";

/** What newspapers report where the House has no register: AED for a square foot, and a year's change. */
const reported: Record<string, { psf: number; change: number; rent: number }> = {
  Sharjah: { psf: 790, change: 7.4, rent: 46_000 },
  Ajman: { psf: 560, change: 5.8, rent: 34_000 },
  "Ras Al Khaimah": { psf: 1240, change: 11.6, rent: 62_000 },
  "Umm Al Quwain": { psf: 610, change: 4.9, rent: 31_000 },
  Fujairah: { psf: 540, change: 3.7, rent: 33_000 },
};

function figuresOf(emirate: string, area: string): { place: string; psf: number; change: number; rent: number } {
  const known = reported[emirate];
  if (known) return { place: emirate, ...known };
  const named = findArea(area);
  const covered = named ? [named] : areas.filter((each) => each.emirate === emirate);
  const mean = (value: (each: (typeof areas)[number]) => number) =>
    covered.reduce((total, each) => total + value(each), 0) / Math.max(covered.length, 1);
  const psf = Math.round(mean((each) => each.psf) / 10) * 10;
  return {
    place: named?.name ?? emirate,
    psf,
    change: Math.round(mean((each) => each.growth) * 1000) / 10,
    rent: Math.round((psf * 1000 * mean((each) => each.rentYield)) / 1000) * 1000,
  };
}

const monthNames = new Intl.DateTimeFormat("en-GB", { month: "long", year: "numeric", timeZone: "UTC" });
export const monthName = (month: string) => monthNames.format(new Date(`${month}-01T00:00:00Z`));

/** What is publicly reported about an emirate's market; undefined for any other place. */
export function publicReport(question: MarketQuestion, askedMonths: string[], focus: string) {
  const emirate = publicEmirate(question.emirate);
  if (!emirate) return undefined;
  const months = askedMonths.length > 0 ? askedMonths : latestMonths(4).slice(0, 3);
  const { place, psf, change, rent } = figuresOf(emirate, question.area);
  const period =
    months.length > 1
      ? `${monthName(months[0] ?? "")} to ${monthName(months.at(-1) ?? "")}`
      : monthName(months[0] ?? "");
  const price = `- Homes in ${place} changed hands at about **AED ${psf.toLocaleString("en-US")} a square foot**.`;
  const yearly = `- Prices stood ${change}% above those of a year before.`;
  const rents = `- A home of 1,000 square feet was let for about AED ${rent.toLocaleString("en-US")} a year.`;
  const lines =
    focus === "rents"
      ? [rents]
      : focus === "yields"
        ? [price, rents]
        : focus === "comps"
          ? [price]
          : [price, yearly, rents];
  return {
    emirate,
    area: question.area,
    label: `Publicly reported — ${place}, ${period}`,
    answer: lines.join("\n"),
    months,
    sources: [
      { url: "https://gulf-property-review.example/monthly", title: "Gulf Property Review, monthly digest" },
      { url: "https://northern-emirates-homes.example/figures", title: "Northern Emirates Homes, figures" },
    ],
  };
}
