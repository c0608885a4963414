/*
 * Links the properties in a client's book with the House's sales of them. instructSale refuses
 * what can't be sold or is on sale already, using isSaleOf to recognise an earlier instruction,
 * and then turns the property into the terms of a disposal. The property's id is stored with that
 * disposal, so later comparisons no longer depend on names and numbers.
 */
import { onSaleAlready } from "../../src/mandates/sales/salesOnRecord";
import { formatHouseTime } from "../../src/ui/formats/houseTime";
import type { Seat } from "../accounts";
import type { Kept } from "../jsonRecords";
import { type Disposal, disposals, isOnSale, readDisposalTerms, recordDisposal } from "../mandates/disposals";
import { numberOf } from "../mandates/mandatePaper";
import { Refusal } from "../refusal";
import type { Store } from "../store";
import { homeKey } from "./book";
import { leasesOf, type ManagedProperty, nameOf, worthOf } from "./managedProperties";

type Sold = Pick<Disposal, "property_id" | "asset_class" | "community" | "building" | "unit_no" | "plot_no">;

/** Whether a sale is of this property: instructed from the book, or given to the House as the same home. */
export function isSaleOf(
  property: Kept<ManagedProperty>,
  { property_id, community, building, ...sale }: Sold,
): boolean {
  // An id on the sale settles the matter alone, even if names or numbers have since changed.
  if (property_id) return property_id === property.id;
  // Who sells a plot needn't name its project.
  const isPlot = sale.asset_class === "land" && property.category === "land";
  // A plot sold without a building borrows the property's own project and title, so these can't
  // tell the two apart. Community and number still come from the sale and have to match.
  const named = building || !isPlot ? { project_name: building, title: "" } : property;
  const sold = { ...named, area: community, unit_number: numberOf(sale) };
  // Without a number nothing matches; otherwise two homes in one project that both lack one could
  // pass for the same.
  return sold.unit_number !== "" && homeKey(sold) === homeKey(property);
}

const tenancies = { tenanted: "Let", vacant: "Vacant", owner_occupied: "Lived in by its owner" };

/**
 * Leases take precedence over the occupancy status. Two of them read as "Let until … for AED
 * 215,000 a year, then until … for AED …"; a lease without an end skips the "until" part.
 */
export function tenancyOf(property: ManagedProperty): string {
  const { occupancy_status } = property;
  const leases = leasesOf(property).map(({ lease_expiry: end, annual_rent_aed: rent }) =>
    [end && ` until ${formatHouseTime(end)}`, ` for AED ${rent.toLocaleString("en-US")} a year`].join(""),
  );
  if (leases.length > 0) return `Let${leases.join(", then")}`;
  return occupancy_status ? tenancies[occupancy_status] : "";
}

/** Asks the House to sell a property of the book that it doesn't sell yet. */
export function instructSale(store: Store, seat: Seat, property: Kept<ManagedProperty>): Kept<Disposal> {
  const name = nameOf(property);
  if (property.archived) throw new Refusal(409, `${name} is archived, so it can’t be sold.`);
  // Also finds a sale that carries no property id, by comparing the home itself.
  const known = disposals.of(store, seat).find((sale) => isOnSale(sale) && isSaleOf(property, sale));
  if (known) throw new Refusal(409, onSaleAlready(known));
  if (!property.area) throw new Refusal(422, `Say first in which community ${name} lies.`);
  const isPlot = property.category === "land";
  // A plot gives its number as plot_no and has no beds. A size or worth of 0 goes in as null, so
  // that it reads as not known rather than as a figure.
  const terms = readDisposalTerms({
    asset_class: isPlot ? "land" : "residential",
    community: property.area,
    building: property.project_name || name,
    [isPlot ? "plot_no" : "unit_no"]: property.unit_number,
    beds: isPlot ? null : property.bedrooms,
    size_sqft: property.size_sqft || null,
    tenancy: tenancyOf(property),
    ownership_details: property.spv_entity && `Held by ${property.spv_entity}`,
    expectation_aed: worthOf(property) || null,
    deed_node_id: property.deed_doc_id,
  });
  return recordDisposal(store, seat, { ...terms, property_id: property.id, dedup_key: "", doc_node_ids: [] });
}
