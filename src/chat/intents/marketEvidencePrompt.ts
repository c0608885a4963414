import { followedLater, wholeWords } from "./wholeWords";

const EVIDENCE_PATTERN = wholeWords`
  dld | ejari | registered (sale|transaction|contract|rent)s? | transaction volumes? | median (sale )?prices? |
  price per sq ?ft | aed ?/ ?sq ?ft | historical (sale|transaction|price)s? |
  market (trends?|report|activity|evidence|data) | ${followedLater("what (did|do)", "sell for")}
`;

const COMMANDS = "show|show me|open|view|list|browse|display|filter|shortlist|find|find me";
const STOCK = "listings?|inventory|residences?|units?|properties for (sale|rent|purchase)";
const LISTINGS_COMMAND_PATTERN = wholeWords`(${COMMANDS}) ((all|my|the|available|zorv qent|house) )*(${STOCK})`;

/** Whether the member asks for registered market evidence and not for the House's listings. */
export function isMarketEvidenceOnlyPrompt(text?: string | null): boolean {
  const message = text ?? "";
  return EVIDENCE_PATTERN.test(message) && !LISTINGS_COMMAND_PATTERN.test(message);
}
