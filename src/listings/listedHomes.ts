import { registerSessionCacheCleaner } from "../session/sessionCaches";
import { getSessionCacheKey } from "../session/sessionStore";
import type { ListingRecord } from "./listingRecord";

/** The homes of a page of the list, as they stand there. */
export interface ListedHomes {
  homes: readonly ListingRecord[];
  /** How many the list has on all its pages. */
  count: number;
  /** All of these, where they have been read. */
  all?: readonly ListingRecord[];
  /** What the member has typed and chosen on the list itself. */
  typed?: readonly string[];
}

/** Answers for the filter in force, also before the list is drawn anew; null where other homes are to be read for it. */
type TellHomes = () => ListedHomes | null;

/** The list may be closed again when the member speaks of it. */
let list: { tell: TellHomes; seat: string } | null = null;
registerSessionCacheCleaner(() => {
  list = null;
});

export function tellListedHomes(tell: TellHomes): void {
  list = { tell, seat: getSessionCacheKey() };
}

/** What the member's list of homes shows, or showed last. */
export const listedHomes = (): ListedHomes | null => (list?.seat === getSessionCacheKey() ? list.tell() : null);
