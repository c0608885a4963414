import { readAgainAfter } from "../../session/actions/readAgainAfter";
import { houseRecords } from "../../session/loading/houseRecords";
import { type HouseEventName, raise } from "../../shell/houseEvents";
import { clientRealEstateApi } from "./realEstateApi";

/** The signed-in member's book has one key. */
export const OWN_BOOK = "own";

const NEWS: readonly HouseEventName[] = ["zq:re-portfolio-updated", "zq:disposals-updated"];

/** The book's figures, read once for the page. */
export const bookSummary = houseRecords((_own, signal) => clientRealEstateApi.fetchSummary(signal), NEWS);
/** All holdings, archived ones included. */
export const managedAssets = houseRecords((_own, signal) => clientRealEstateApi.fetchProperties(signal), NEWS);
/** One holding by its id, whole. */
export const managedProperty = houseRecords((id, signal) => clientRealEstateApi.fetchPropertyDetail(id, signal), NEWS);

/** For whoever has changed the book: whatever is made of it is read again. */
export const tellBookChanged = async () => raise("zq:re-portfolio-updated");

/** Has the House sell a holding, which then stands among the client's sales. */
export async function sellHolding(id: string): Promise<undefined> {
  await readAgainAfter(
    () => clientRealEstateApi.initiateDisposal(id),
    async () => raise("zq:disposals-updated", {}),
  );
}
