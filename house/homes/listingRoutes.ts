import { isHouseRole } from "../../src/session/houseRoles";
import { asNumber, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import { askedLimit } from "../askedLimit";
import { requireHouseSeat } from "../houseSeat";
import { isPaused, sellerOf } from "../mandates/disposals";
import { Refusal } from "../refusal";
import { viewings } from "../requests/viewings";
import { rooms } from "../rooms/rooms";
import type { Asked, Routes } from "../routes";
import type { SignedIn } from "../sessions";
import type { Store } from "../store";
import { drawnPicture } from "../vault/pictures";
import { intelligenceOf } from "./homeIntelligence";
import { sourceOf } from "./homeSources";
import { allListings, listingBehind, requireListing } from "./listings";
import { type Listing, openingListings } from "./openingListings";
import { drawingsOf } from "./photoDrawings";
import { suppliedHomes } from "./suppliedHomes";

const MOST_AT_ONCE = 500;
/** The widths that pictures come in. */
const widths = [480, 1600];

/** Whose listings lie where. */
const desks: Record<string, (seat: Seat) => boolean> = {
  client: ({ role }) => role === "client",
  book: ({ role }) => isHouseRole(role),
};

/** The panel looks for a search in each of these by itself, and the House must count the same homes. */
const isNamed = (query: string) => {
  const wanted = query.trim().toLowerCase();
  return ({ ref, title, building, community, unit_no = "", unit_type }: Listing) =>
    [ref, title, building, community, unit_no, unit_type].some((name) => name.toLowerCase().includes(wanted));
};

/** What the House's own people see of a home besides; nobody else learns whose it is or where it came from. */
const confidential = (seat: Seat, listing: Listing) => (isHouseRole(seat.role) ? sourceOf(listing) : {});

/** Lists leave out what is read only once a home is opened. The House has none to let. */
const rowOf = ({ description: _text, property_highlights: _highlights, amenities: _amenities, ...row }: Listing) => ({
  ...row,
  id: row.ref,
  for_sale: true,
});

/** What the House sells for members, the newest first, then its own stock: the first pages lack nothing new. */
function newestFirst(store: Store): Listing[] {
  const [homes, stock] = [allListings(store), openingListings().length];
  return [...homes.slice(stock).reverse(), ...homes.slice(0, stock)];
}

function pageOf(store: Store, seat: Seat, given: ReplyRecord): object {
  const size = askedLimit(given.page_size, 20, MOST_AT_ONCE);
  const page = askedLimit(given.page, 1, Number.POSITIVE_INFINITY);
  const [beds, tenure] = [asText(given.beds), asText(given.tenure)];
  const found = newestFirst(store)
    .filter(isNamed(asText(given.q)))
    .filter((home) => (!beds || String(home.beds) === beds) && (!tenure || home.tenure === tenure));
  const items = found
    .slice((page - 1) * size, page * size)
    .map((home) => ({ ...rowOf(home), ...confidential(seat, home) }));
  return { items, total: found.length };
}

/** Whoever is buying a home, or is to see it, goes on reading it while its seller has paused the sale. */
export function readableHome(store: Store, seat: Seat, { ref }: ReplyRecord): Listing {
  const sale = sellerOf(store, asText(ref));
  const asked = sale && isPaused(sale) ? [...rooms.of(store, seat), ...viewings.of(store, seat)] : [];
  const own = asked.find((each) => each.ref === ref);
  return own ? { ...listingBehind(store, own.ref), availability: "Reserved" } : requireListing(store, asText(ref));
}

const wholeListing = (base: string, listing: Listing) => ({
  ...listing,
  id: listing.ref,
  media: drawingsOf(listing).map(({ name }, index) => ({
    index,
    role: name === "plan" ? "floor_plan" : "photo",
    url_path: `${base}/${listing.ref}/media/${index}`,
  })),
  contact: { name: "Zorv Qent" },
});

/** What members ask for of a home; the House's own people answer it at the Desk. */
const requests = ["interest", "offers", "viewings"];

/** The House's homes: a page of them, one of them, its pictures. */
export const listingRoutes: Routes = ({ members }, { store }) => {
  for (const [desk, admits] of Object.entries(desks)) {
    const base = `/${desk}/zorv-listings`;
    const get = (path: string, answer: (asked: Asked & SignedIn) => unknown) =>
      members.get(base + path, (asked) => {
        if (!admits(asked.seat)) throw new Refusal(403, "Those listings belong to another desk.");
        return answer(asked);
      });

    get("", ({ seat, given }) => pageOf(store, seat, given));

    get("/:ref", ({ seat, given }) => {
      const listing = readableHome(store, seat, given);
      const intel = given.include_intel === "false" ? {} : { institutional_intel: intelligenceOf(listing) };
      return { ...wholeListing(base, listing), ...confidential(seat, listing), ...intel };
    });

    get("/:ref/intel", ({ seat, given }) => ({
      institutional_intel: intelligenceOf(readableHome(store, seat, given)),
    }));

    get("/:ref/media/:index", async ({ seat, given, reply }) => {
      const listing = readableHome(store, seat, given);
      const drawing = drawingsOf(listing)[asNumber(given.index) ?? -1];
      if (!drawing) throw new Refusal(404, "That picture is no longer there.");
      const width = given.w === undefined ? 1600 : asNumber(given.w);
      if (!width || !widths.includes(width)) throw new Refusal(400, `Pictures come ${widths.join(" or ")} wide.`);
      const { bytes, mime } = await drawnPicture(listing, drawing, width);
      return reply.type(mime).header("Cache-Control", "private, max-age=3600").send(bytes);
    });
  }

  members.get("/products", ({ seat }) => {
    requireHouseSeat(seat);
    return suppliedHomes(store);
  });

  // What the register said about a home reaches its intelligence from the register itself.
  members.post("/zorv-listings/:ref/intelligence/chat-sync", ({ given }) => {
    requireListing(store, asText(given.ref));
    return {};
  });

  for (const request of requests) {
    members.post(`/book/zorv-listings/:ref/${request}`, () => {
      throw new Refusal(409, "The House’s own people answer this at the Desk; they ask for nothing here.");
    });
  }
};
