/*
 * Turns the available listings into records for matching: up to nine homes, then up to three
 * plots, both in the order of the listings.
 */
import { formatAedAmount } from "../../src/listings/listingFormats";
import type { Store } from "../store";
import { sourceOf } from "./homeSources";
import { allListings } from "./listings";
import type { Listing } from "./openingListings";

const HOMES = 9;
const PLOTS = 3;

/**
 * Land is asked for first, so a plot sold off plan still counts as land.
 */
const classOf = ({ asset_class, tenure }: Listing) =>
  asset_class === "land" ? "land" : tenure === "offplan" ? "offplan" : "property";

/** What the House's own people match with its clients: some of its homes and plots, one of which nobody has checked yet. */
export function suppliedHomes(store: Store): object[] {
  const available = allListings(store).filter(({ availability }) => availability === "Available");
  const plots = available.filter((home) => classOf(home) === "land").slice(0, PLOTS);
  const supplied = [...available.filter((home) => classOf(home) !== "land").slice(0, HOMES), ...plots];
  // Only the first home that came from a client's disposal is pending; if there is none, all are
  // matching.
  const unchecked = supplied.find((home) => sourceOf(home).channel === "client_disposal");
  return supplied.map((home) => ({
    id: home.ref,
    title: home.title,
    cls: classOf(home),
    basis: home.price === null ? "Price on request" : `Listed at ${formatAedAmount(home.price)}`,
    status: home === unchecked ? "VERIFICATION PENDING" : "MATCHING",
    specs: { units: 1 },
  }));
}
