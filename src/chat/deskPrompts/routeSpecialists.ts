import { wholeWords } from "../intents/wholeWords";
import {
  CROSS_DIVISION_PROMPT,
  ZORV_QENT_CORPORATE_PROMPT,
  ZORV_QENT_REAL_ESTATE_PROMPT,
  ZORV_QENT_TOOL_ROUTER_PROMPT,
} from "./deskPromptTexts";

export type Division = "real_estate" | "corporate";

const NAMES_REAL_ESTATE = wholeWords`zorv ?qent(?: ?/)? ?real ?estate | real ?estate desk`;
const NAMES_CORPORATE = wholeWords`zorv ?qent(?: ?/)? ?corporate | corporate desk`;

const REAL_ESTATE_TERMS = wholeWords`
  property | properties | real ?estate | listings? | villas? | apartments? | penthouses? | townhouses? | tenants? |
  landlords? | leases? | rent | rental | rents | brokers? | off[-\s]?plan | handover | freehold | title deed |
  snag | snagging | service charges? | escrow | dld | ejari | oqood | yields? | cap rates? | ltv |
  loan[-\s]to[-\s]value | valuations? | comparables? | comps | sq ?ft | plots? | community | communities |
  floor ?plans? | buyers? | sellers? | viewings? | mortgages?
`;
const CORPORATE_TERMS = wholeWords`
  suppliers? | manufactur\w* | factory | factories | oem | odm | wholesal\w* | distributors? | source | sourcing |
  procure\w* | rfq | rfp | tenders? | imports? | exports? | trade (?:opportunit|deal|route|finance)\w* |
  shipments? | incoterms? | mandates? | company (?:setup|formation|registration|incorporation) | free ?zones? |
  llc | holding compan(?:y|ies) | counterparty | counterparties | due diligence | certifications? | iso ?\d+ |
  ce mark | haccp | healthcare solutions? | medical (?:device|equipment|suppl)\w* |
  ai (?:solution|service|vendor|platform)s? | technology partners? | commercial partners? | joint ventures?
`;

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
