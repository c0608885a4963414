/** What a listing draft can begin with. */
export interface ListingPrefill {
  community: string;
  building: string;
  unit_no: string;
  beds: string;
  size_sqft: string;
}

/** What the member says when they ask for a listing from a filed property pack. */
export const PROPERTY_PACK_LISTING_PROMPT =
  "Create a live listing from this uploaded property pack in the Vault and ask me any missing details if needed.";
