import { isInventoryAvailabilityQuestion } from "../../../chat/intents/inventoryQuestions";
import { isListingImportRequest } from "../../../chat/intents/listingImportRequest";
import { isMarketEvidenceOnlyPrompt } from "../../../chat/intents/marketEvidencePrompt";
import { ordersIn } from "../../../chat/intents/ownOrders";
import { NAMED_IN_FULL, WEB_MEDIA_REQUEST_PATTERN } from "../../../chat/intents/propertyWords";
import { followedLater, phrases, wholeWords } from "../../../chat/intents/wholeWords";
import { isHouseRole } from "../../../session/houseRoles";
import { GROWN, PLAIN_AUXILIARY } from "../../../ui/formats/closedClasses";

/** Matches a text that begins with one of the phrases, which may go on: "create requirements". */
export function opensWith(texts: TemplateStringsArray, ...pieces: string[]): RegExp {
  return new RegExp(`^(?:${phrases(texts, ...pieces)})`, "i");
}

/** Matches a text that is one of the phrases, from its first word to its last. */
export function readsAs(texts: TemplateStringsArray, ...pieces: string[]): RegExp {
  return new RegExp(`^(?:${phrases(texts, ...pieces)})$`, "i");
}

/** Topics that the House's people research, so that the model answers them. */
export const RESEARCH_TOPIC_PATTERN = wholeWords`
  videos? | video ?tours? | photos? | photographs? | pictures? | images? | brochures? |
  marketing (opportunit\w* | campaigns? | plans? | materials? | strateg\w* | collateral) | property marketing |
  campaigns? | advertis\w* | research\w* | compare | compares | compared | comparing | comparisons? | news |
  regulat\w* | developer('s)? background | corporate background
`;

export const SHOW_IN_CHAT_PATTERN = wholeWords`
  ${followedLater("show|display", "here|(?:in|inside) (?:this|the) (?:conversation|chat|thread)")}
`;

const ANALYTIC_QUESTION_PATTERN =
  /\?$|\b(?:which|who|what|why|how|compare|draft|write|email|summari[sz]e|analy[sz]e|calculate|recommend)\s/i;

/** Whether a message wants an answer rather than something done. */
export function isAnalyticQuestion(text?: string | null): boolean {
  const message = (text ?? "").trim();
  if (!message || isInventoryAvailabilityQuestion(message)) return false;
  return (
    isListingImportRequest(message) || isMarketEvidenceOnlyPrompt(message) || ANALYTIC_QUESTION_PATTERN.test(message)
  );
}

const BUY_REQUEST_PATTERN = opensWith`
  ((please|can you|could you|would you) )?((i want to|i would like to|help me) )?(buy|acquire|purchase|find|source)\b
`;

/** Whether a message asks for pictures or films of the web. A member who wants to buy asks for a home with them. */
export function isWebMediaSearchRequest(text: string, role: string): boolean {
  return WEB_MEDIA_REQUEST_PATTERN.test(text) && (isHouseRole(role) || !BUY_REQUEST_PATTERN.test(text.trim()));
}

const DESK = phrases`((the | an? | my | your | zorv) )*(qent | house | desk | broker | adviser | advisor | concierge)( desk)?`;
const LIVE = phrases`(an? )?((private | live) )?`;
const VIDEO_CALL_PATTERN = opensWith`
  ((start | launch | initiate | make | open | begin | place) ${LIVE}(video (call | meeting) | call with ${DESK}) |
    call (the )?(qent | house) desk)${NAMED_IN_FULL} |
  (((do | have) )?${LIVE}video call( with (${DESK} | you | someone | somebody))? | call ${DESK} by video)$
`;

/** "A video call with Khalid", "call the House Desk at 5", "… when I'm home" */
const FOR_OTHERS_OR_LATER = wholeWords`
  with (?!(${DESK} | you | someone | somebody)\b) |
  later | tomorrow | tonight | next | on \w+day | at \d+ | in (an? | \d+) | every | each | after | before | when | if | once | until
`;

/** Whether the member wants to be put through to the House, now. "My wife will call the House Desk" rings nobody. */
export const isVideoCallRequest = (text?: string | null): boolean =>
  ordersIn(text ?? "").some((order) => VIDEO_CALL_PATTERN.test(order) && !FOR_OTHERS_OR_LATER.test(order));

/** Cuts the given signs off the end. A pattern would read a long run of them again and again. */
export function withoutLast(text: string, signs: string): string {
  let end = text.length;
  while (end > 0 && signs.includes(text.charAt(end - 1))) end -= 1;
  return text.slice(0, end);
}

const QUOTES = "\"'`";

/** The name or reference of a record, without the label and the quotes that a member may put to it. */
export function stripEntityQueryPrefix(text: string): string {
  const name = text.trim().replace(/^(?:named|called|ref|id)\b\s*[:#-]?\s*/i, "");
  return withoutLast(name.replace(/^["'`]+/, ""), QUOTES).trim();
}

/** What may stand before a name that is asked for: "Hi, could you please", "I'd like to", "where do I". */
const BEFORE = phrases`
  (i | we | you | u | where)${GROWN} | ${PLAIN_AUXILIARY} | do( (i | we) have)? | will | (want | need | like)( to)? |
  (let | help) me | hi | hello | ok | and | now | just | please | pls | kindly | there
`;
const SEE = phrases`
  (show | open | view | list | see | find | search | check | look | go | take | bring | pull)( (me | us | at | for | to | up | of))*
`;
export const AFTER = /,? (?:please|pls|thanks|thank you|now|again|for me)$/i;
/** A name may begin with the last of "all my the". */
const ASKED_TO_SEE = new RegExp(
  String.raw`^\W*(?:(?:${BEFORE})\W+)*(?:(?:${SEE})\s+|(?=\S+(?:\s\S+){0,2}$))(?:(?:all|any|my|our|the)\s+(?=(?:all|my|our|the|new)\s))*(?<what>.+)$`,
  "i",
);

/** What a message asks to see, without the courtesies around it: "my emails" of "Can I see my emails, please?" */
export const askedToSee = (text: string): string =>
  ASKED_TO_SEE.exec(withoutLast(text, ".!? ").replace(AFTER, ""))?.groups?.what ?? "";
