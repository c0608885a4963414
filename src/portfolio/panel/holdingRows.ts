/*
 * Turns raw reply records into typed titles and disposals, and derives from them the names, plot
 * facts, figures and search results that the panel shows. Each typed row carries its raw record
 * along as `given`, which the search reads instead of the typed fields. Captions leave out what is
 * missing and fall back to the id, so a row has a name even when its place is unknown.
 */
import { asNumber, asText, firstId, isGiven, type ReplyRecord } from "../../session/requests/replyFields";
import { asCount, asId, asTrue, record } from "../../session/requests/replyRecords";
import { deviceAedText, deviceFigure } from "../../ui/formats/moneyText";
import { factLine } from "../../ui/primitives/FactLine";

/** One of a record's texts or figures as it came. */
const written = (value: unknown) => (isGiven(value) ? String(value).trim() : "");

/** One that nobody has named may be 0. */
const figure = (value: unknown) => asNumber(value) || undefined;

const readTitleRow = record({
  id: asId,
  project: asText,
  community: asText,
  building: asText,
  unit_no: asId,
  unit_type: asText,
  asset_class: asText,
  title_deed_ref: asText,
  hero_media_node_id: asId,
  updated: asText,
});
/** A purchase that is settled, with all that its room says. */
export type SettledTitle = ReturnType<typeof readTitleRow> & { given: ReplyRecord };

/**
 * The three prices use `figure`, which makes 0 undefined so that `??` can move on to the next
 * price. Areas are plain counts, so their users test for 0 themselves. `far` and
 * `height_allowance` stay text, as in "1.2", because they are only shown.
 */
const readDisposalRow = record({
  id: asId,
  status: asText,
  active: asTrue,
  signable: asTrue,
  awaiting_signature: asTrue,
  withdrawable: asTrue,
  mandate_sign_request_id: asId,
  next_step: asText,
  asking_price_aed: figure,
  expectation_aed: figure,
  house_figure_aed: figure,
  figure_basis: asText,
  title_deed_ref: asText,
  created: asText,
  asset_class: asText,
  community: asText,
  building: asText,
  project: asText,
  unit_no: asId,
  plot_no: asId,
  size_sqft: asCount,
  gfa_sqft: asCount,
  far: written,
  zoning: asText,
  height_allowance: written,
  hero_media_node_id: asId,
  deed_verification_status: asText,
  deed_verification_note: asText,
});
/** A home that the House sells for the client, with all that it says. */
export type ClientDisposalRecord = ReturnType<typeof readDisposalRow> & { given: ReplyRecord };

/**
 * Only the exact status "signed" passes, so other rooms never reach the titles. Undefined rooms
 * give an empty list.
 */
export const settledTitles = (rooms: readonly ReplyRecord[] = []): SettledTitle[] =>
  rooms.filter(({ status }) => status === "signed").map((given) => ({ ...readTitleRow(given), given }));

export const disposalRows = (rows: readonly ReplyRecord[] = []): ClientDisposalRecord[] =>
  rows.map((given) => ({ ...readDisposalRow(given), given }));

export const titleCaption = ({ id, project, community }: SettledTitle) => factLine([project, community]) || id;

/** "Plot 31": the number says "plot" itself on some deeds. */
export function plotText({ plot_no }: ClientDisposalRecord): string {
  // Leading “plot” words go in any case and number: "PLOT plot 31" gives "Plot 31". If nothing is
  // left, the number stays as it came, so "plot" gives "Plot plot".
  if (!plot_no) return "";
  return `Plot ${plot_no.replace(/^(?:plot\s*)+/i, "").trim() || plot_no}`;
}

/**
 * An exact match: "Land" would be treated as a home.
 */
export const isPlot = ({ asset_class }: Pick<ClientDisposalRecord, "asset_class">) => asset_class === "land";

export function disposalTitle(sale: ClientDisposalRecord): string {
  const { id, community, building, unit_no, plot_no } = sale;
  // Land with no plot number falls back to its unit. A missing unit leaves an empty string, which
  // the caption drops.
  const unit = isPlot(sale) && plot_no ? plotText(sale) : unit_no && `unit ${unit_no}`;
  return factLine([community, building, unit]) || id;
}

/** What there is to know of a plot, by name. */
export const plotFacts = (sale: ClientDisposalRecord): [name: string, value: string][] =>
  (
    [
      ["Plot", plotText(sale).replace("Plot ", "")],
      ["Plot Area", sale.size_sqft ? `${deviceFigure(sale.size_sqft)} sqft` : ""],
      ["Permitted GFA", sale.gfa_sqft ? `${deviceFigure(sale.gfa_sqft)} sqft` : ""],
      ["FAR", sale.far],
      ["Zoning", sale.zoning.replaceAll("_", " ")],
      ["Height Allowance", sale.height_allowance],
    ] as [string, string][]
  ).filter(([, value]) => value);

/** The same in one line. */
export const plotLine = (sale: ClientDisposalRecord): string =>
  factLine([
    plotText(sale),
    sale.size_sqft > 0 && `${deviceFigure(sale.size_sqft)} sqft plot`,
    sale.gfa_sqft > 0 && `GFA ${deviceFigure(sale.gfa_sqft)} sqft`,
    sale.far && `FAR ${sale.far}`,
    sale.zoning && `Zoning: ${sale.zoning.replaceAll("_", " ")}`,
    sale.height_allowance && `Height: ${sale.height_allowance}`,
  ]);

/** What the client expects, and what the House holds it to be worth. */
export const disposalFigures = ({
  expectation_aed,
  house_figure_aed,
  figure_basis,
}: ClientDisposalRecord): string[] => [
  ...(expectation_aed ? [`YOUR EXPECTATION ${deviceAedText(expectation_aed)}`] : []),
  ...(house_figure_aed ? [factLine([`HOUSE FIGURE ${deviceAedText(house_figure_aed)}`, figure_basis])] : []),
];

/**
 * The panel offers these in this order and looks up its counts by `id`.
 */
export const HOLDING_FILTERS = [
  { id: "all", label: "ALL" },
  { id: "titles", label: "SETTLED TITLES" },
  { id: "active_disposals", label: "ACTIVE DISPOSALS" },
  { id: "past_disposals", label: "PAST DISPOSALS" },
] as const;
/**
 * Derived from the list, so a new filter there makes the panel's table of counts fail to compile
 * until it has an entry.
 */
export type HoldingFilter = (typeof HOLDING_FILTERS)[number]["id"];

/**
 * An empty or blank search matches every record.
 */
const matches = (search: string, record: ReplyRecord, names: readonly string[]) => {
  const wanted = search.trim().toLowerCase();
  // The values are joined with spaces in the order of `names`, so a search may run across
  // neighbours: "marina reach" finds community "Marina" with building "Reach", but "reach marina"
  // doesn't.
  const text = names.map((name) => firstId(record, name)).filter(Boolean);
  return !wanted || text.join(" ").toLowerCase().includes(wanted);
};

const TITLE_NAMES = ["id", "project", "community", "building", "unit_no", "title_deed_ref"];
/**
 * `status` and `asset_class` are searched too, so typing "land" or "listed" finds sales whose
 * title says neither.
 */
const SALE_NAMES = [
  "id",
  "community",
  "building",
  "project",
  "unit_no",
  "plot_no",
  "title_deed_ref",
  "asset_class",
  "status",
];

export const searchTitles = (titles: readonly SettledTitle[], search: string) =>
  titles.filter(({ given }) => matches(search, given, TITLE_NAMES));

/**
 * Text and filter must both agree. Any filter but "all" and "active_disposals" leaves the sales
 * that are not active; that includes "titles", for which the panel draws no disposals.
 */
export const searchDisposals = (sales: readonly ClientDisposalRecord[], search: string, filter: HoldingFilter) =>
  sales.filter(
    ({ given, active }) =>
      matches(search, given, SALE_NAMES) && (filter === "all" || active === (filter === "active_disposals")),
  );
