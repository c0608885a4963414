import type { JsonRequest } from "../session/requests/askHouse";
import { askInDetail } from "../session/requests/askInDetail";

const SEAT_PATHS: Readonly<Record<string, string>> = {
  client: "client",
  investor: "capital",
  capital: "capital",
  agent: "agent",
  staff: "book",
  desk: "book",
  admin: "book",
  mlro: "book",
};

const seatPath = (role: string) => (Object.hasOwn(SEAT_PATHS, role) ? SEAT_PATHS[role] : "partner");

/** Where a seat's listings lie below the API base. Seats are named exactly; any other is a partner's. */
export const listingsBaseForRole = (role: string) => `/${seatPath(role)}/zorv-listings`;
export const viewingsBaseForRole = (role: string) => `/${seatPath(role)}/viewings`;

/** Where one listing lies below a seat's base. */
export const listingPath = (base: string, ref: string) => `${base}/${encodeURIComponent(ref)}`;

export const LISTINGS_PAGE_SIZES: readonly number[] = [20, 50, 100];
export const LISTINGS_DEFAULT_PAGE_SIZE = 20;
/** All at once, for the conversation's filters and the shortlist narrow them on the page. */
export const LISTINGS_BULK_PAGE_SIZE = 500;

/** Asks the House about listings; with a body it is told something, and need not say anything itself. */
export const askListings = (
  path: string,
  request: Pick<JsonRequest, "body" | "signal" | "confirms"> = {},
): Promise<unknown> =>
  askInDetail(path, {
    ...request,
    mayBeEmpty: Boolean(request.body),
    otherwise: (status) =>
      request.body
        ? `The House could not take this (HTTP ${status}).`
        : `The listings could not be read (HTTP ${status}).`,
  });

/** Reads something of the listings. */
export const getListingJson = (path: string, signal?: AbortSignal) => askListings(path, { signal });

/** The pages that a pager names: the first, the last and those around the current one, "…" where some are left out. */
export function zqlPageWindow(current: number, count: number, neighbours = 1): (number | "…")[] {
  const near = Array.from({ length: 2 * neighbours + 1 }, (_, at) => current - neighbours + at);
  const shown = [1, ...near.filter((page) => page > 1 && page < count), count].filter(
    (page, at, all) => page >= 1 && page <= count && page !== all[at - 1],
  );
  return shown.flatMap((page, at) => (at > 0 && page - (shown[at - 1] ?? 0) > 1 ? ["…" as const, page] : [page]));
}
