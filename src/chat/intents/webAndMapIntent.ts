import { asRecord, asText } from "../../session/requests/replyFields";
import { hostLabel } from "../media/publicWebAddress";
import { isFollowUpTurn, isQuestion, NEGATED_INTENT_PATTERN, type TurnOptions } from "./memberTurn";
import { phrases, wholeWords } from "./wholeWords";

const MAP_PATTERN = wholeWords`
  on the map | open (the )?map | show (me )?(on )?(the )?map | street ?view | directions to | map of | locate on map
`;

const SITES = phrases`site | website | webpage | web page | page | link | url`;

export const OPEN_VERB_PATTERN = wholeWords`
  open | visit | launch | load | browse | view | see | go to | take me to
`;
export const SITE_WORD_PATTERN = wholeWords`${SITES}`;
export const DEICTIC_PATTERN = wholeWords`it | that | this | there`;
const OPEN_SITE_PATTERN = wholeWords`(open|visit|launch|load|browse) ((the|this|that) )?(${SITES}|https://)`;

/** Whether the places found for a reply should open on the map. */
export function shouldAutoOpenPlacesMap(text?: string | null, options?: TurnOptions | null): boolean {
  const message = text ?? "";
  if (NEGATED_INTENT_PATTERN.test(message) || isFollowUpTurn(options ?? {})) return false;
  return MAP_PATTERN.test(message);
}

function namesSite(text: string, address: string): boolean {
  const host = hostLabel(address).toLowerCase();
  const [label = ""] = host.split(".");
  return host !== "" && (text.includes(host) || (label.length >= 3 && text.includes(label)));
}

/** Whether the web page that a reply names should open beside the chat. */
export function shouldOpenWebPanel(
  text?: string | null,
  web?: { url?: string } | string | null,
  options?: TurnOptions | null,
): boolean {
  const message = (text ?? "").trim().toLowerCase();
  const address = (asText(web) || asText(asRecord(web).url)).trim();
  if (!message || !address || NEGATED_INTENT_PATTERN.test(message) || isFollowUpTurn(options ?? {})) return false;
  if (isQuestion(message) && !OPEN_SITE_PATTERN.test(message)) return false;
  if (!OPEN_VERB_PATTERN.test(message)) return false;
  return (
    SITE_WORD_PATTERN.test(message) ||
    message.includes("https://") ||
    DEICTIC_PATTERN.test(message) ||
    namesSite(message, address)
  );
}
