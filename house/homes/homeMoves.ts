/*
 * Lets the Desk reserve, release or sell a home, and passes the news on to the members concerned.
 * Each move names the standings it may start from and the one it leads to; its effect then tells
 * whoever has a request for that home.
 */
import type { Kept } from "../jsonRecords";
import { movesOf } from "../moves";
import { enquiries } from "../requests/enquiries";
import { tellOfHome } from "../requests/homeNews";
import { offers } from "../requests/offers";
import { cancelViewingsOf } from "../requests/viewingMoves";
import { viewings } from "../requests/viewings";
import type { House } from "../sessions";
import { homeStandings, standingOf } from "./listings";
import { ownHomes } from "./openingListings";

/**
 * Falls back on the ref for a home that isn't among the House's own.
 */
const titleOf = (ref: string) => ownHomes().find((home) => home.ref === ref)?.title ?? ref;

/** Whoever has asked about a home hears whether it is still to be had. */
const told =
  (news: string) =>
  (house: House, { id: ref }: Kept<object>) => {
    // A member may have enquired, booked a viewing and made an offer for one home; the set of
    // accounts sees to it that they hear once.
    const { store } = house;
    const asked = [...enquiries.all(store), ...viewings.all(store), ...offers.all(store)];
    const accounts = new Set(asked.filter((request) => request.ref === ref).map(({ account_id }) => account_id));
    for (const account_id of accounts) {
      tellOfHome(
        house,
        { account_id, ref },
        {
          title: `A home that you asked about is ${news}`,
          body: titleOf(ref),
          event_type: "listing.availability_changed",
          category: "inventory_pricing",
        },
      );
    }
  };

/** Whether a home is still to be had. The Desk sees those that members have asked for, and can name any other. */
export const homeMoves = movesOf({
  path: "homes",
  title: "Homes that members asked for",
  records: { ...homeStandings, require: standingOf },
  entry: ({ id }) => ({ title: titleOf(id), line: id }),
  moves: {
    reserve: { from: ["available"], to: "reserved", effect: told("reserved") },
    release: { from: ["reserved", "sold"], to: "available", effect: told("available again") },
    sell: {
      from: ["available", "reserved"],
      to: "sold",
      // Only a sale cancels viewings. A reservation leaves them standing, and a later release
      // doesn't bring cancelled ones back.
      effect: (house, home) => {
        told("sold")(house, home);
        cancelViewingsOf(house.store, home.id, "The home is sold");
      },
    },
  },
});
