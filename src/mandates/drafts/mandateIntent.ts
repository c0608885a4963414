import { LISTS_HOME } from "../../chat/intents/propertyWords";
import { wholeWords } from "../../chat/intents/wholeWords";
import type { MandateType } from "../records/mandateRecords";

const HOUSE = "zorv ?qent | the ?house";

const VIEWS = "disposal form | requirement | requirements | mandate | mandates | portfolio";
/** Asks for a view of mandates, not for a mandate. */
const OPENING_PATTERN = wholeWords`^(open | show | view | list) ((my | the) )?(${VIEWS})`;
const MANDATES_LIST_PATTERN = wholeWords`(show | list | view) my mandates`;

const DISPOSAL_PATTERN = wholeWords`
  (sell | selling) (my | our | this | a | an | the) |
  (want | would like | wish | need | instruct | instructing | ask | asking) ((${HOUSE} | you) )?to
    (sell | dispose | market | list) |
  dispose of (my | our | this | a | an | the) |
  disposal mandate | sale mandate |
  ${LISTS_HOME}
`;

const PURCHASE_PATTERN = wholeWords`
  (submit | create | open | file | prepare | draft | issue | lodge | start | set up | proceed with)
    ((a | an | the | my | another | a second) )?((purchase | acquisition | sourcing | buying) )?mandate |
  (purchase | acquisition | sourcing) mandate |
  instruct (${HOUSE}) to (source | acquire | purchase | buy)
`;

/** The mandate that a member asks the House to take on; null when they ask for none. */
export function mandateTypeIn(message?: string | null): MandateType | null {
  const text = (message ?? "").trim();
  if (OPENING_PATTERN.test(text)) return null;
  if (DISPOSAL_PATTERN.test(text)) return "disposal";
  return PURCHASE_PATTERN.test(text) && !MANDATES_LIST_PATTERN.test(text) ? "purchase" : null;
}

/** Whether a member asks the House to sell an asset of theirs, or to take on a purchase mandate. */
export const detectMandateIntent = (message?: string | null): boolean => mandateTypeIn(message) !== null;

/** "My disposal mandate DP-1010" speaks of one that the House has, and asks for no other. */
export const namesStandingMandate = (text: string): boolean => /\bmandate [a-z]{2,}-\d+/i.test(text);
