const LISTINGS_PANELS = [
  "zqlistings",
  "zorv_listings",
  "house_zorv_listings",
  "residences",
  "listings",
  "inventory",
  "zqstock",
  "house_inventory",
  "house_book",
];

/** Whether a panel shows listings, which a listing filter narrows. */
export function isListingsPanelKey(key?: string | null): boolean {
  return LISTINGS_PANELS.includes((key ?? "").toLowerCase().replaceAll("-", "_"));
}
