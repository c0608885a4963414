import { ordersIn } from "./ownOrders";
import { HOME, NEGATION_PATTERN, WEB_MEDIA_REQUEST_PATTERN } from "./propertyWords";
import { phrases, wholeWords } from "./wholeWords";

const THE_HOME = phrases`(this | the) (${HOME} | listing)`;
const THIS_HOME = phrases`(it | this | this one | ${THE_HOME})`;
const COMPARE_HOME = phrases`^compare ${THE_HOME}$`;
const ANALYSE_HOME = phrases`^(analyse | analyze) ${THE_HOME}$`;
const REVIEW = wholeWords`${COMPARE_HOME} | ${ANALYSE_HOME}`;
export const SHORTLIST = phrases`((my | the | our) )?(favourites | favorites | shortlist | saved( homes)?)`;

/** The sections and actions of an open property dossier. The first whose words stand in the text wins. */
const COMMANDS = [
  ["floor_plans", wholeWords`floor ?plans? | layout | architectural plans?`],
  [
    "intel",
    wholeWords`
      ${ANALYSE_HOME} | qent intelligence | property intelligence | investment insights? |
      market comparisons? | rental roi | 5y forecast | valuation and sales
    `,
  ],
  [
    "gallery",
    wholeWords`
      (all | show | show me | see) ((the | its) )?(photo|image|picture)s?(?! (of|from)) | photo gallery | image gallery | property photos? | listing photos?
    `,
  ],
  ["back", wholeWords`(back|return) to (the )?(inventory|listings) | all listings`],
  ["book_viewing", wholeWords`(book|schedule|request|arrange) (a )?(private )?viewing`],
  ["make_offer", wholeWords`(make|submit|place) (an )?offer`],
  [
    "enquire",
    wholeWords`
      enquire about (this|the) | ask about (this|the) (property|listing|unit) | send (an )?enquiry
    `,
  ],
  ["message_qent", wholeWords`message the qent | attach (this )?property to chat`],
  [
    "save_property",
    wholeWords`
      ^((save | shortlist) ${THIS_HOME} | (save | add | put) (${THIS_HOME} )?(to | on | in) ${SHORTLIST})( for later)?$
    `,
  ],
  ["compare", wholeWords`${COMPARE_HOME} | compare ((the|selected|these) )?(properties|listings)`],
  [
    "add_notes",
    wholeWords`
      add (a )?(personal )?notes? (to|for|on) (this|the) (property|listing) | save (a )?(personal )?notes?
    `,
  ],
  [
    "request_documents",
    wholeWords`
      request (the )?(documents?|brochures?|dossier|spa) | download (the )?(brochures?|floor plans?)
    `,
  ],
] as const;

export type ListingDetailCommand = (typeof COMMANDS)[number][0];

/** What the member wants of the property that is open, or null. */
export function extractListingDetailCommand(text?: string | null): ListingDetailCommand | null {
  const message = text ?? "";
  if (NEGATION_PATTERN.test(message) || WEB_MEDIA_REQUEST_PATTERN.test(message)) return null;
  const said = [message, ...ordersIn(message)];
  return COMMANDS.find(([, pattern]) => said.some((each) => pattern.test(each)))?.[0] ?? null;
}

/** "Compare this property" and "analyse the villa" read like questions, and are orders for the home on screen. */
export function ordersReview(text: string): boolean {
  const [order = "", another] = ordersIn(text);
  return another === undefined && REVIEW.test(order);
}
