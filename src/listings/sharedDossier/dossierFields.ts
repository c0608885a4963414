/*
 * Turns one property record into the ordered rows of its dossier, each holding a value to edit
 * and, where needed, a formatter to show it by. Land gets plot rows in place of bedrooms and
 * bathrooms. The record keeps areas and service charge by the square foot, so for a metric reader
 * the built-up area and the charge are converted on the way in, and each carries a toKept that
 * turns a typed figure back before it is saved. Nothing here saves anything or changes the record.
 */
import { asNumber, firstPresent, type ReplyRecord } from "../../session/requests/replyFields";
import { type AreaUnit, formatDualArea } from "../../ui/formats/areaPrices";
import { SQFT_PER_SQM } from "../../ui/formats/areaUnits";
import { formatAedPrice, formatHandoverLabel } from "../../ui/formats/propertyText";
import { displayListingValue } from "../intel/displayListingValue";
import { isLand } from "./dossierRecord";
import type { InlineEditableSpecProps } from "./InlineEditableSpec";

interface DossierField
  extends Pick<InlineEditableSpecProps, "label" | "fieldKey" | "value" | "step" | "min" | "formatter"> {
  type?: "number";
  /** What is saved for a typed value, where the record keeps another unit than the member reads. */
  toKept?: (typed: unknown) => unknown;
}

/**
 * Number drops the trailing zeros that toFixed leaves, so 92.90 reads 92.9.
 */
const rounded = (value: number, decimals: number) => Number(value.toFixed(decimals));

/** A figure kept by the square foot, read and typed by the square metre. Left as it was, it stays as it was. */
function inMetres(kept: number | undefined, factor: number): Pick<DossierField, "value" | "toKept"> {
  // An unknown figure stays undefined, so it isn't turned into NaN by the multiplication.
  const value = kept === undefined ? undefined : rounded(kept * factor, 2);
  return {
    value,
    toKept: (typed) => {
      // Converting back a rounded figure would shift it: 1000 sq.ft reads 92.9 m², which comes
      // back as slightly under 1000. An unchanged value therefore returns the kept one itself.
      if (typed === value) return kept;
      // What isn't a number, such as the null of an emptied field, passes through unconverted.
      return typeof typed === "number" ? rounded(typed / factor, 4) : typed;
    },
  };
}

/**
 * Zero is a count and reaches the words, which is how 0 beds becomes "Studio"; only what yields no
 * number goes to the general display.
 */
const counted = (words: (count: number) => string) => (value: unknown) => {
  const count = asNumber(value);
  return count === undefined ? displayListingValue(value) : words(count);
};

/** What a property is, in the order of its dossier. */
export function dossierFields(record: ReplyRecord, unit: AreaUnit): DossierField[] {
  const land = isLand(record);
  const isMetric = unit === "sqm";
  const size = asNumber(firstPresent(record, "size_sqft", "sqft", "bua_sqft"));
  const charge = asNumber(record.service_charge_psf);
  // The default also steps in when a caller passes undefined: the row then shows whatever the
  // record holds under fieldKey.
  const text = (label: string, fieldKey: string, value = record[fieldKey]): DossierField => ({
    label,
    fieldKey,
    value,
  });
  // The formatter ignores its argument and works from the square-foot figure given here, so it
  // stays right when the row's value is replaced by square metres.
  const area = (label: string, fieldKey: string, value: unknown): DossierField => ({
    ...text(label, fieldKey, asNumber(value)),
    type: "number",
    formatter: () => formatDualArea(value, unit) || "—",
  });
  const price = (label: string, fieldKey: string, value: unknown): DossierField => ({
    ...text(label, fieldKey, value),
    type: "number",
    formatter: (amount) => formatAedPrice(amount),
  });
  const rooms: DossierField[] = [
    {
      ...text("Bedrooms", "beds"),
      type: "number",
      step: 1,
      min: 0,
      formatter: counted((beds) => (beds === 0 ? "Studio" : `${beds} BR`)),
    },
    {
      ...text("Bathrooms", "baths"),
      type: "number",
      step: 0.5,
      min: 0,
      formatter: counted((baths) => `${baths} Baths`),
    },
  ];
  // A price with a name of its own, such as what was paid for the home, is no asking price.
  const asking = record.price_label ? record.asking_price : firstPresent(record, "price", "asking_price");
  const plotSize = asNumber(firstPresent(record, "plot_size_sqft", "plot_sqft"));
  const plot: DossierField[] = [
    area("Plot Size (sq.ft)", "plot_size_sqft", plotSize),
    area("Buildable GFA (sq.ft)", "gfa_sqft", record.gfa_sqft),
    text("FAR", "far"),
    text("Zoning", "zoning"),
    text("Permitted Use", "permitted_use"),
  ];
  // inMetres must be spread last, because it overrides the square-foot value that area has set.
  const builtUp: DossierField = {
    ...area(`Built-Up Area (${isMetric ? "m²" : "sq.ft"})`, "size_sqft", size),
    ...(isMetric && inMetres(size, 1 / SQFT_PER_SQM)),
  };
  // Land with size 5000 and plot 5000 loses the built-up row; with size 3000 it keeps both.
  return [
    ...(record.price_label && !asking ? [] : [price("Asking Price (AED)", "price", asking)]),
    ...(land ? [] : rooms),
    // A plot's only size is no building's.
    ...(land && size !== undefined && size === plotSize ? [] : [builtUp]),
    ...(land ? plot : []),
    text("Unit / Property Type", "unit_type", firstPresent(record, "unit_type", "property_type")),
    text("Floor", "floor"),
    text("Furnishing", "furnishing"),
    text("Parking", "parking"),
    { ...text("Handover", "handover"), formatter: (value) => formatHandoverLabel(value) || "—" },
    text("Payment Plan", "payment_plan"),
    {
      ...text(`Service Charge (AED/${isMetric ? "m²" : "sqft"})`, "service_charge_psf", charge),
      type: "number",
      ...(isMetric && inMetres(charge, SQFT_PER_SQM)),
    },
    text("Tenancy Status", "tenancy", firstPresent(record, "tenancy_status", "tenancy")),
    price("Disclosed Annual Rent", "disclosed_annual_rent", record.disclosed_annual_rent),
  ];
}
