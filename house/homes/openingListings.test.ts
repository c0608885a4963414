/*
 * Checks that the listings panel's community filters and the communities written on the House's
 * opening homes agree, for single communities and for a whole emirate.
 */
import { expect, test } from "vitest";
import { filterListingsByPanelCriteria } from "../../src/chat/intents/listingMatches";
import { COMMUNITY_ALIASES } from "../../src/chat/intents/propertyWords";
import { findArea } from "../places/areas";
import { openingListings } from "./openingListings";

const filters = new Set(COMMUNITY_ALIASES.map(([, community]) => community));

// Names that findArea doesn't know are skipped. For the others, finding no home fails as surely as
// finding one elsewhere.
test.each([...filters].filter(findArea))("the listing filter for %s finds the House's homes there", (community) => {
  const found = filterListingsByPanelCriteria([...openingListings()], { community });
  expect([...new Set(found.map((home) => home.community))]).toEqual([findArea(community)?.name]);
});

test("the filter for an emirate finds its homes and no others", () => {
  const found = filterListingsByPanelCriteria([...openingListings()], { community: "Abu Dhabi" });
  const communities = ["Saadiyat Island", "Yas Island", "Al Reem Island"].sort();
  expect([...new Set(found.map((home) => home.community))].sort()).toEqual(communities);
});
