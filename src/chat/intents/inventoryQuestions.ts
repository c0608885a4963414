import { HOME, HOMES, NAMED_IN_FULL, OFF_PLAN, WEB_MEDIA_REQUEST_PATTERN } from "./propertyWords";
import { followedLater, phrases, wholeWords } from "./wholeWords";

/** Asks for figures, fees or reasons rather than for homes. */
export const FIGURES_PATTERN = wholeWords`
  average | mean | median | psf | per ?sq(ft)? | yields? | roi | cap rate | trends? | forecasts? | compare | vs | versus |
  commissions? | fees? | tax(es)? | dld fee | service charges? | why | how much is the fee
`;

export const INFORMATION_PATTERN = wholeWords`
  price | prices | value | values | valuation | comparable | comparables | meaning | policy | information |
  document | documents | photo | photos | picture | pictures | image | images
`;

/** "Is there an apartment available": a home, whatever follows. "Home insurance" and "a residence visa" are none. */
const STOCK_PATTERN = wholeWords`
  (${HOME} | residence | listing)${NAMED_IN_FULL} | (there | have | got | any)( (an? | any))?( \S+){0,3}? (${HOME}) | ${HOMES} | residences | listings |
  duplexes | ${OFF_PLAN} | inventory | stock | options? | anything | something | [1-5] ?br |
  \d+[\s-]*(bed | beds | bedroom | bedrooms)
`;

/** Who needs to sign something needs no home. */
const NEED = "i need( to (see|find|look at))?(?! to)";
const OPENINGS = phrases`
  do you have | do we have | have you got | have we got | is there | are there | got any | any\s+ |
  what (property|properties|units?|listings?|options?|apartments?|villas?|inventory|stock)
    (do you have|do we have|are available|are in) |
  ${NEED} | (i'm|im|i m) looking for | looking for | searching for | find me |
  can (you|we) (show|find|check)
`;
const WISHES = `do you have|do we have|is there|are there|looking for|${NEED}`;
const AVAILABILITY_PATTERN = wholeWords`
  ^(${OPENINGS}) | ${followedLater(WISHES, String.raw`(in|at|near) [a-z]\w*`)}
`;

/** Whether the text asks for homes that the House may have, whatever else it asks. */
export function asksForStock(text: string): boolean {
  return STOCK_PATTERN.test(text) && AVAILABILITY_PATTERN.test(text.trim());
}

/** Whether the member asks if the House has properties of a kind. */
export function isInventoryAvailabilityQuestion(text?: string | null): boolean {
  if (!text || WEB_MEDIA_REQUEST_PATTERN.test(text)) return false;
  return !FIGURES_PATTERN.test(text) && !INFORMATION_PATTERN.test(text) && asksForStock(text);
}
