/*
 * Turns the panel's state into a short text that the conversation's model can read, together with
 * a name and a title. describePanel picks the branch by `mode` and by whether that mode has
 * something to tell, then hands places, a property or a table to its own writer. It reads only the
 * state and the viewport it is given and changes neither. Lists are cut by count first, and the
 * map's and table's texts then by length.
 */
import type { OpenPanelItem } from "../../chat/prompts/panelNote";
import type { ReplyRecord } from "../../session/requests/replyFields";
import type { ActivePropertyContext } from "../activePropertyContext";
import type { MapViewport } from "../map/mapViewport";
import type { SplitViewState } from "./splitViewState";
import type { PanelTable } from "./table/panelTable";

/** What the panel tells the conversation about itself. */
export interface PanelContext extends OpenPanelItem {
  kind: "vault" | "map" | "custom" | "table" | "mail" | "url";
  name: string;
  title: string;
  /** For the model. */
  excerpt: string;
  /** A connected view's own key. */
  key?: string;
  /** For a connected view: the property that it shows. */
  activeProperty?: ActivePropertyContext | null;
}

/**
 * Counted in UTF-16 units, as `slice` does, so a cut can fall in the middle of a line.
 */
const LONGEST_EXCERPT = 6000;
const ROWS_TOLD = 14;
const PLACES_TOLD = 10;

/** A value as a cell or a line shows it. */
export const valueText = (value: unknown): string =>
  value === undefined || value === null ? "" : typeof value === "object" ? JSON.stringify(value) : String(value);

/** The members of a row that mean something to the member. */
export const shownFields = (row: ReplyRecord): [name: string, value: unknown][] =>
  Object.entries(row).filter(([name]) => name !== "version" && !name.startsWith("_"));

/**
 * Position 0 gives A and position 9 gives J; the limit of ten places keeps this within the
 * alphabet.
 */
const placeLetter = (at: number) => String.fromCharCode(65 + at);

/**
 * Writes one lettered line for each place told, then the selected place, then the viewport. The
 * length is cut last, so an overlong text loses its end first, which is where the viewport stands.
 */
function aboutPlaces(
  { placeHits, placeSel }: Pick<SplitViewState, "placeHits" | "placeSel">,
  viewport?: MapViewport | null,
): string {
  const lines = placeHits
    .slice(0, PLACES_TOLD)
    .map(
      ({ name, rating, address }, at) =>
        `${placeLetter(at)}. ${name}${rating ? ` (${rating}★)` : ""} — ${address ?? ""}`,
    );
  if (placeSel) {
    const { name, address, rating, phone, website, hours } = placeSel;
    // A missing phone, website or rating leaves no gap, since empty parts are filtered out before
    // joining. A rating of 0 counts as missing too.
    const about = [`SELECTED: ${name} — ${address ?? ""}`, rating && `${rating}★`, phone, website];
    lines.push(about.filter(Boolean).join(" · "));
    if (hours?.length) lines.push(`Hours: ${hours.join("; ")}`);
  }
  if (viewport) {
    const { center, zoom } = viewport;
    lines.push(
      `VIEWPORT: centred ${center.lat.toFixed(4)},${center.lng.toFixed(4)} at zoom ${zoom} — the user may have panned away from the markers; places listed are the last search.`,
    );
  }
  return lines.join("\n").slice(0, LONGEST_EXCERPT);
}

/**
 * Without a property only the open workroom is told.
 */
function aboutProperty(title: string, property: ActivePropertyContext | null): string {
  const room = `The ${title} workroom is open beside the conversation.`;
  if (!property) return room;
  const { ref, beds, size_sqft } = property;
  // Zero is a real value here: a studio with `beds` 0 becomes "0 BR", where a plain truth test
  // would drop it.
  const isGiven = (value: unknown) => value !== undefined && value !== null;
  const details = [
    isGiven(beds) && `${beds} BR`,
    isGiven(size_sqft) && `${size_sqft} sqft`,
    property.priceFormatted,
    property.tenure,
    property.valuation_status &&
      `valuation_status=${property.valuation_status} (${property.qualifying_comps_count ?? 0} comps)`,
    property.yield_status && `yield_status=${property.yield_status}`,
    property.location_status && `location_status=${property.location_status}`,
  ].filter(Boolean);
  const place = property.community ? ` in ${property.community}` : "";
  return `${room} Active Property: ${[`${property.title || ref} (${ref})${place}`, ...details].join(" · ")}.`;
}

/**
 * The title and the labels each take a line, even an empty title, so a table of 20 rows gives 2 +
 * 14 = 16 lines. Cells follow the order of `columns`, and members of a row without a column aren't
 * told.
 */
function aboutTable({ title = "", columns, rows }: PanelTable): string {
  const lines = rows.slice(0, ROWS_TOLD).map((row) => columns.map(({ key }) => valueText(row[key])).join(" | "));
  return [title, columns.map(({ label }) => label).join(" | "), ...lines].join("\n").slice(0, LONGEST_EXCERPT);
}

/** What the panel shows, as far as it knows without asking the House; null for what tells the model nothing. */
export function describePanel(state: SplitViewState, viewport?: MapViewport | null): PanelContext | null {
  const { mode, customKey, table, tableSel, mailThread, activeProperty } = state;
  if (mode === "map" && state.placeHits.length > 0) {
    const title = `Map results for “${state.pq}”`;
    return { kind: "map", name: `Map: ${state.pq}`, title, excerpt: aboutPlaces(state, viewport) };
  }
  if (mode === "custom" && customKey) {
    const title = customKey.title ?? customKey.key;
    // The title is preferred and the reference stands in for it. With neither, the view is named
    // by its own title alone.
    const property = activeProperty && (activeProperty.title || activeProperty.ref);
    return {
      kind: "custom",
      key: customKey.key,
      name: property ? `${title} · ${property}` : title,
      title: property ? `${title} — ${property}` : title,
      excerpt: aboutProperty(title, activeProperty),
      activeProperty,
    };
  }
  if (mode === "table" && table) {
    const title = table.title ?? "";
    if (!tableSel) return { kind: "table", name: title, title, excerpt: aboutTable(table) };
    // An opened row is told by all its shown members, not just those with a column, while
    // `version` and names that begin with an underscore stay out.
    const lines = shownFields(tableSel.row).map(([name, value]) => `${name}: ${valueText(value)}`);
    return {
      kind: "table",
      name: `${title} — detail`,
      title: `${title} — selected entry`,
      excerpt: lines.join("\n").slice(0, LONGEST_EXCERPT),
    };
  }
  if (mode === "mail" && mailThread) {
    const { subject, excerpt } = mailThread;
    return { kind: "mail", name: `Mail: ${subject}`, title: subject, excerpt };
  }
  // Reached by modes without a branch, such as `pick` and `url`, and by a mode whose content is
  // absent, such as a map without hits.
  return null;
}
