import { askHouse } from "../session/askHouse";
import { asText, isRecord } from "../session/replyFields";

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

export const LISTINGS_PAGE_SIZES: readonly number[] = [20, 50, 100];
export const LISTINGS_DEFAULT_PAGE_SIZE = 20;
/** All at once, for the conversation's filters and the shortlist narrow them on the page. */
export const LISTINGS_BULK_PAGE_SIZE = 500;

/** Reads something of the listings; a refusal fails with the reply's detail, whatever kind it has. */
export function getListingJson(path: string, signal?: AbortSignal): Promise<unknown> {
  return askHouse(path, { signal, otherwise: (status) => `HTTP ${status}` }).catch((failure) => {
    const detail = isRecord(failure?.reply) ? failure.reply.detail : undefined;
    // A detail that is no sentence still tells the Desk what was wrong.
    throw detail && !asText(detail) ? new Error(JSON.stringify(detail)) : failure;
  });
}

/** The pages that a pager names: the first, the last and those around the current one, "…" where some are left out. */
export function zqlPageWindow(current: number, count: number, neighbours = 1): (number | "…")[] {
  const shown = Array.from({ length: Math.max(0, count) }, (_, at) => at + 1).filter(
    (page) => page === 1 || page === count || Math.abs(page - current) <= neighbours,
  );
  return shown.flatMap((page, at) => (at > 0 && page - (shown[at - 1] ?? 0) > 1 ? ["…" as const, page] : [page]));
}
