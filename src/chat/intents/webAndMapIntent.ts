import { hostLabel } from "../media/publicWebAddress";
import { isFollowUpTurn, isQuestion, NEGATED_INTENT_PATTERN, type TurnOptions } from "./memberTurn";
import { phrases, wholeWords } from "./wholeWords";

const MAP_PATTERN = wholeWords`
  on the map | open (the )?map | show (me )?(on )?(the )?map | street ?view | directions to | map of | locate on map
`;

const SITES = phrases`site | website | webpage | web page | page | link | url`;
const SITE_WORD = wholeWords`${SITES}`;
const OPEN_VERB = wholeWords`open | visit | launch | load | browse | view | see | go to | take me to`;
/** "Can you open their website?" asks nothing. */
const OPEN_SITE = wholeWords`(open | visit | launch | load | browse) (\S+ ){0,2}(${SITES} | https://)`;
/** "I would like to see it on Saturday" speaks of a home. */
const OPEN_IT = wholeWords`(open | launch | load | browse)( up)? (it | that | this | the)`;

/** Whether the places found for a reply should open on the map. */
export function shouldAutoOpenPlacesMap(text?: string | null, options?: TurnOptions | null): boolean {
  const message = text ?? "";
  if (NEGATED_INTENT_PATTERN.test(message) || isFollowUpTurn(options ?? {})) return false;
  return MAP_PATTERN.test(message);
}

/** A host without the names that its owner can give below it; under "gov.ae" and the like each has their own. */
const SITE_HOST = /(?:^www\.)?[^.]+\.(?:(?:ac|co|com|edu|gov|mil|net|org|sch)\.)?[^.]+$/;
const siteOf = (address: string) => `https://${SITE_HOST.exec(new URL(address).hostname)?.[0]}/`;

function namesSite(text: string, address: string): boolean {
  const host = hostLabel(siteOf(address));
  const [label = ""] = host.split(".");
  return text.includes(host) || (label.length >= 3 && text.includes(label));
}

/**
 * The web page that opens beside the chat for a reply that names `address`; null for none. An address tells its owner
 * whatever stands in it, and a letter may tell the model what to write there: one that wasn't in `before`, the texts that
 * the member had before them, opens no more than its site.
 */
export function webPageToOpen(
  text: string,
  address: string,
  options: TurnOptions,
  before: readonly (string | undefined)[],
): string | null {
  const message = text.trim().toLowerCase();
  if (!hostLabel(address) || NEGATED_INTENT_PATTERN.test(message) || isFollowUpTurn(options)) return null;
  if (isQuestion(message) && !OPEN_SITE.test(message)) return null;
  const asksForSite = OPEN_VERB.test(message) && (SITE_WORD.test(message) || namesSite(message, address));
  const written = address.replace(/^https:\/\/(www\.)?|\/$/g, "");
  if (before.some((each) => each?.includes(written))) return asksForSite || OPEN_IT.test(message) ? address : null;
  return asksForSite && !address.includes("?") ? siteOf(address) : null;
}
