import { houseRecords } from "../../session/houseRecords";
import { raise } from "../../shell/houseEvents";
import { clientRealEstateApi } from "./realEstateApi";

/** The signed-in member's book has one key. */
export const OWN_BOOK = "own";

/** The book's figures, read once for the page. */
export const bookSummary = houseRecords(
  (_own, signal) => clientRealEstateApi.fetchSummary(signal),
  ["zq:re-portfolio-updated", "zq:disposals-updated"],
);
/** All holdings, archived ones included. */
export const managedAssets = houseRecords(
  (_own, signal) => clientRealEstateApi.fetchProperties(signal),
  ["zq:re-portfolio-updated", "zq:disposals-updated"],
);

/** For whoever has changed the book: whatever is made of it is read again. */
export const tellBookChanged = () => raise("zq:re-portfolio-updated");
