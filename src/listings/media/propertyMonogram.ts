/** The first rule that holds names the kind; the order matters, for a type may hold several words. */
const RULES: readonly [code: string, words: RegExp][] = [
  ["PEN", /PENTHOUSE|\bPEN\b|\bPNTH\b/],
  ["VIL", /VILLA|MANSION|\bVIL\b/],
  ["TH", /TOWN ?HOUSE|\bTH\b|\bTWNHS?\b/],
  ["LND", /LAND|PLOT|PARCEL|\bLND\b/],
  ["COM", /COMM|OFFICE|RETAIL|WAREHOUSE|INDUSTRIAL|HOTEL|HOSPITALITY/],
  ["APT", /APARTMENT|FLAT|STUDIO|DUPLEX|LOFT|\bAPT\b|\b\d+\s*-?\s*BR\b/],
];

/** What stands for a home without a photograph. */
export function propertyMonogram(type: string | null | undefined): string {
  const text = (type ?? "").trim().toUpperCase();
  return RULES.find(([, words]) => words.test(text))?.[0] ?? "RES";
}
