import { findListing } from "../homes/listings";
import { requireOwnClient } from "../ownClient";
import type { Routes } from "../routes";
import { rooms } from "./rooms";

/** Where a client's purchases stand. */
export const roomRoutes: Routes = ({ members }, { store }) => {
  members.get("/client/rooms/:client", ({ given, seat }) => {
    requireOwnClient(seat, given.client);
    return rooms.of(store, seat).map(({ id, ref, status, created_at }) => {
      const { project, community, building, unit_no, unit_type, asset_class, beds, baths, size_sqft, price } =
        findListing(store, ref) ?? {};
      const home = { project, community, building, unit_no, unit_type, asset_class, beds, baths, size_sqft, price };
      return { id, status, updated: created_at, ...home };
    });
  });
};
