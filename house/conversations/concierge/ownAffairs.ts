/*
 * Answers three kinds of personal matter by matching the member's words: reaching a person or
 * taking something back, the worth of a home they own, and papers or legal questions. Each
 * function works alone and returns undefined when the words are not its matter. Only the first
 * writes, leaving an enquiry in the store; the others read deeds or readiness and point onward.
 */
import { readinessOf } from "../../clients/kycPapers";
import { findAreas } from "../../places/areas";
import { enquiries } from "../../requests/enquiries";
import { searchDocuments } from "../../vault/documents";
import { isAboutProperty, readPropertyFacts } from "../../vault/filing/propertyFacts";
import { nextQuestions, replyText } from "./markup";
import { aboutPaper } from "./namedRecords";
import { list, type Question } from "./question";
import type { Reply } from "./replyStream";

const WANTS_A_PERSON =
  /\b(speak|talk|chat|call|contact|meet|reach)\b.*\b(human|person|someone|somebody|(member|people) of the house|advis[eo]r|the desk)\b|^a human\b|\bmy contact\b/i;
/**
 * The verb must stand before its object: "cancel the sale" matches, "the sale we cancel" doesn't.
 */
const TAKES_BACK = /\b(cancel|withdraw|stop|take back)\b.*\b(sale|disposal|mandate|purchase|offer)\b/i;

/** What only people can settle is announced to the Desk, which writes back. */
export function aboutPeople({ words, store, speaker: { seat } }: Question): Reply | undefined {
  const takesBack = TAKES_BACK.test(words);
  if (!takesBack && !WANTS_A_PERSON.test(words)) return undefined;
  const wish = takesBack ? words : "Would like to speak with someone";
  // An enquiry that still waits is not written twice. The wish for a person has one fixed wording,
  // so asking again in other words finds it; a withdrawal is compared word for word. A closed
  // enquiry doesn't count, so a later wish opens a new one.
  const waits = enquiries.of(store, seat).some(({ ref, note, status }) => !ref && note === wish && status !== "closed");
  if (!waits) enquiries.create(store, { account_id: seat.account_id, ref: "", note: wish, status: "open" });
  const what = takesBack ? "what you wish to take back" : "that you would like to speak with someone";
  return {
    text: `${waits ? "The Desk knows" : "I have told the Desk"} ${what}. Its answer reaches you among your notices: “Show my notices” opens them.`,
  };
}

const OWN_HOME =
  /\b(my|our) (own )?(apartment|flat|villa|home|house|townhouse|penthouse|property|place|unit)\b|\b(i|we) own\b/i;

/** What a home of the member's may be worth, by its title deed. */
export function aboutOwnHome({ words, store, speaker: { seat } }: Question): Reply | undefined {
  if (!OWN_HOME.test(words) || !/\b(value|valued|valuation|worth)\b/i.test(words)) return undefined;
  // What others share with the member isn't theirs.
  const deeds = searchDocuments(store, seat, "title_deed").filter(
    ({ account_id, words: deed }) => account_id === seat.account_id && isAboutProperty(deed, readPropertyFacts(deed)),
  );
  const places = findAreas(words).map(({ name }) => name);
  // A building must appear in the message exactly as the deed spells it, capitals included. The
  // check for a value comes first because every text includes an empty one.
  const named = deeds.find((deed) => {
    const { building, community } = readPropertyFacts(deed.words);
    return (building && words.includes(building)) || (community && places.includes(community));
  });
  // The first deed stands in only when no area was named. Otherwise a question about a home in one
  // area would be answered from the deed of another.
  const deed = named ?? (places.length === 0 ? deeds[0] : undefined);
  if (deed) return aboutPaper(deed, `“${deed.title}”`);
  // Of a home elsewhere the register can at least tell what others cost there.
  if (places.length > 0) return undefined;
  // Reached only when the member has no property deed of their own and named no area.
  return {
    text: replyText(
      "Gladly. Attach its title deed, and I will read from the register what it may be worth.",
      nextQuestions("What do homes in Dubai Marina cost?"),
    ),
  };
}

/** Which papers the House still needs, and who reads the law. */
export function aboutFormalities({ words, store, speaker: { seat } }: Question): Reply | undefined {
  if (/\b(what|which)\b.*\b(documents?|papers)\b.*\b(need|require|missing)/i.test(words)) {
    const { missing_mandatory, expired_kinds } = readinessOf(store, seat);
    // Kinds become readable words: "kyc_form" would read "KYC form".
    const wanted = [...missing_mandatory, ...expired_kinds].map((kind) =>
      kind.replaceAll("_", " ").replace("kyc", "KYC"),
    );
    return {
      text:
        wanted.length > 0
          ? `Before you sign a contract the House needs your ${list(wanted)}. Your account takes ${wanted.length === 1 ? "it" : "them"}: “Open my account” leads there.`
          : "None at present: the House has all that a contract asks for. A sale needs the title deed of what you sell.",
    };
  }
  if (
    /\b(tax(es)?|fees?|inherit\w*|visas?|legal(ly)?|laws?|regulations?)\b/i.test(words) ||
    /^what (is|are) (an? )?(title deed|escrow|freehold|leasehold)/i.test(words)
  ) {
    return { text: "That is for the House’s counsel line, which names its sources: “Open legal” leads there." };
  }
  return undefined;
}
