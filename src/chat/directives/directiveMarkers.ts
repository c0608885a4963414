/** Each name stands between two "§", before a JSON object that the member never sees. */
export const MARK_NAMES = [
  "PLACES",
  "OPEN",
  "NAV",
  "WEB",
  "MAIL",
  "VIEW",
  "MARKET_PUBLIC",
  "MARKET",
  "NEXT",
  "BRIEF",
  "IMPORT",
  "CHART",
  "OFFPLAN_VALUATION",
  "PROPERTY_DOSSIER",
  "ASK",
  "ANSWER",
  // All that follows this one is for other parts of the House.
  "MANDATE",
  "ITEM",
  "CMD",
  "ACTION_CARD",
] as const;

export type MarkName = (typeof MARK_NAMES)[number];

export const BRIEF_MARK = "§BRIEF§";
