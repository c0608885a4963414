import {
  CROSS_DIVISION_PROMPT,
  ZORV_QENT_CORPORATE_PROMPT,
  ZORV_QENT_REAL_ESTATE_PROMPT,
  ZORV_QENT_TOOL_ROUTER_PROMPT,
} from "./deskPromptTexts";

export type Division = "real_estate" | "corporate";

/** Matches any of the given words, whole and in any case; the white space between them is only for the reader. */
function wholeWords(words: string): RegExp {
  return new RegExp(`\\b(?:${words.replace(/\s+/g, "")})\\b`, "i");
}

const NAMES_REAL_ESTATE = wholeWords(String.raw`
  zorv\s*qent(?:\s*\/)?\s*real\s*estate | real\s*estate\s+desk
`);
const NAMES_CORPORATE = wholeWords(String.raw`
  zorv\s*qent(?:\s*\/)?\s*corporate | corporate\s+desk
`);

const REAL_ESTATE_TERMS = wholeWords(String.raw`
  property | properties | real\s*estate | listings? | villas? | apartments? | penthouses? | townhouses? | tenants? |
  landlords? | leases? | rent | rental | rents | brokers? | off[-\s]?plan | handover | freehold | title\s+deed |
  snag | snagging | service\s+charges? | escrow | dld | ejari | oqood | yields? | cap\s+rates? | ltv |
  loan[-\s]to[-\s]value | valuations? | comparables? | comps | sq\s*ft | plots? | community | communities |
  floor\s*plans? | buyers? | sellers? | viewings? | mortgages?
`);
const CORPORATE_TERMS = wholeWords(String.raw`
  suppliers? | manufactur\w* | factory | factories | oem | odm | wholesal\w* | distributors? | source | sourcing |
  procure\w* | rfq | rfp | tenders? | imports? | exports? | trade\s+(?:opportunit|deal|route|finance)\w* |
  shipments? | incoterms? | mandates? | company\s+(?:setup|formation|registration|incorporation) | free\s*zones? |
  llc | holding\s+compan(?:y|ies) | counterparty | counterparties | due\s+diligence | certifications? | iso\s*\d+ |
  ce\s+mark | haccp | healthcare\s+solutions? | medical\s+(?:device|equipment|suppl)\w* |
  ai\s+(?:solution|service|vendor|platform)s? | technology\s+partners? | commercial\s+partners? | joint\s+ventures?
`);

function divisionsIn(text: string, realEstate: RegExp, corporate: RegExp): Division[] {
  const divisions: Division[] = [];
  if (realEstate.test(text)) divisions.push("real_estate");
  if (corporate.test(text)) divisions.push("corporate");
  return divisions;
}

/** The divisions that a message concerns: those it names, else those whose words it uses. */
export function routeSpecialists(text: string | null | undefined): Division[] {
  const named = divisionsIn(text ?? "", NAMES_REAL_ESTATE, NAMES_CORPORATE);
  return named.length > 0 ? named : divisionsIn(text ?? "", REAL_ESTATE_TERMS, CORPORATE_TERMS);
}

/** What follows the core persona this turn. The corporate desk always has its own specialist. */
export function specialistPromptBlocks(text: string | null | undefined, desk?: Division | null): string {
  const divisions = routeSpecialists(text);
  const isRealEstate = divisions.includes("real_estate");
  const isCorporate = divisions.includes("corporate") || desk === "corporate";
  return [
    ZORV_QENT_TOOL_ROUTER_PROMPT,
    isRealEstate && ZORV_QENT_REAL_ESTATE_PROMPT,
    isCorporate && ZORV_QENT_CORPORATE_PROMPT,
    isRealEstate && isCorporate && CROSS_DIVISION_PROMPT,
  ]
    .filter(Boolean)
    .join("");
}
