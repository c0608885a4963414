import { movesOf } from "../moves";
import { homeStandings, standingOf } from "./listings";
import { openingListings } from "./openingListings";

/** Whether a home is still to be had. The Desk sees those that members have asked for, and can name any other. */
export const homeMoves = movesOf({
  path: "homes",
  title: "Homes that members asked for",
  records: { ...homeStandings, require: standingOf },
  entry: ({ id }) => ({ title: openingListings().find(({ ref }) => ref === id)?.title ?? id, line: id }),
  moves: {
    reserve: { from: ["available"], to: "reserved" },
    release: { from: ["reserved", "sold"], to: "available" },
    sell: { from: ["available", "reserved"], to: "sold" },
  },
});
