/** The first rule that holds names the kind. Listings without a photograph have another, older set of codes. */
const RULES: readonly [code: string, words: RegExp][] = [
  ["PNTH", /PENTHOUSE|\bPNTH\b/],
  ["TWNHS", /TOWN ?HOUSE|\bTWNHS?\b/],
  ["VILLA", /VILLA|MANSION/],
  ["PLOT", /PLOT|LAND/],
  ["COMM", /COMM|OFFICE|RETAIL|WAREHOUSE|INDUSTRIAL|HOTEL|HOSPITALITY/],
  ["APT", /APARTMENT|FLAT|STUDIO|DUPLEX|LOFT|RESIDENCE|\bAPT\b|\b\d+[\s-]*BR\b/],
];

/** What stands for a property without a picture in the books. */
export function resolvePropertyTypeCode(type: string | null | undefined): string {
  const text = (type ?? "").trim().toUpperCase();
  return RULES.find(([, words]) => words.test(text))?.[0] ?? "UNIT";
}
