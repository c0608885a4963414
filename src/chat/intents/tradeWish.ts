import { GOING_ON } from "../../ui/formats/closedClasses";
import { ASKED_OR_OPEN, leadsToOrder, OPEN_CHOICE } from "./ownOrders";
import { HOME, HOMES } from "./propertyWords";
import { clausesIn, withoutRefusals } from "./refusals";
import { phrases, wholeWords } from "./wholeWords";

export const LISTS = phrases`list | put | market | advertise`;
const SELLING = wholeWords`
  sell | selling | (dispose | disposing) of | (${LISTS})(t?ing)?(?= (my | our | the | this | it))
`;
/** "Sell", "sell it", "sell before June" */
const GOES_ON = new RegExp(String.raw`^\W*(?:$|(?:${GOING_ON})\b)`, "i");
const NAMES_HOME = new RegExp(
  String.raw`^(?!\W*(?:me|us)\b).*\b(?:\d|(?:${phrases`
    ${HOME} | ${HOMES} | them | this | that | both | one | land | place | building | shop | warehouse | asset
  `})\b)`,
  "i",
);
const sellsHome = (what: string) => GOES_ON.test(what) || NAMES_HOME.test(what.replace(/\b(?:for|in|at)\b.*/i, ""));
/** "List my villa for rent", "put our flat on the market to let". */
export const TO_LET = phrases`(?<!\bnot )(for | to | on) (\S+ )?(rent | let | lease)`;
const LETS = wholeWords`^(${LISTS}).* ${TO_LET}`;

/** "My broker wants me to sell", "sell my car for 50,000" and "sell me a villa" are read up to the verb. */
function withoutOtherSales(clause: string): string {
  const { 0: verb = "", index = clause.length } = SELLING.exec(clause) ?? {};
  const before = clause.slice(0, index);
  const isSale = sellsHome(clause.slice(index + verb.length)) && !LETS.test(clause.slice(index));
  return leadsToOrder(before) && isSale ? clause : before;
}

/** "For sale in JVC" looks for homes; "I have villas for sale" and "For sale: my villa" offer them. */
const LOOKS_FOR_OFFERS = /^(?!for sale:|.*\b(?:my|our|have|own|unit(?= \d))\b).*\bfor sale\b.*/i;

/** "Any news on my purchase mandate?", "my friend opened one", "sell or keep?"; but "can you sell it?" asks for the sale. */
const ONLY_ASKS = /^(?!.*\b(?:can|could|will|would|how)\b).*\?\s*$|\bopened\b.*/i;

/** What a text says of buying and selling: it without what it refuses, asks or leaves open, and without others' sales. */
export const tradeWishIn = (text: string): string =>
  clausesIn(withoutRefusals(text).replace(OPEN_CHOICE, ""))
    .map((clause) => clause.replace(ASKED_OR_OPEN, "").replace(ONLY_ASKS, "").replace(LOOKS_FOR_OFFERS, ""))
    .map(withoutOtherSales)
    .join("");

const SELLS = wholeWords`sell | selling | dispose of`;
const BUYS = wholeWords`buy | buying | acquire`;

/** Only the member can tell which of the two comes first. */
export function wantsToSellAndBuy(text: string): boolean {
  const wish = tradeWishIn(text);
  return SELLS.test(wish) && BUYS.test(wish);
}
