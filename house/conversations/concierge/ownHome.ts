import { HOME, HOMES } from "../../../src/chat/intents/propertyWords";
import { OWN_HOME } from "../../../src/chat/intents/searchWords";
import { wholeWords } from "../../../src/chat/intents/wholeWords";
import { BE } from "../../../src/ui/formats/closedClasses";
import { formatHouseTime } from "../../../src/ui/formats/houseTime";
import { heldBy } from "../../holdings/book";
import { type ManagedProperty, nameOf } from "../../holdings/managedProperties";
import type { Listing } from "../../homes/openingListings";
import { findAreas } from "../../places/areas";
import { searchDocuments } from "../../vault/documents";
import { isAboutProperty, readPropertyFacts } from "../../vault/filing/propertyFacts";
import { standing } from "./holdings";
import { searchIn } from "./homeSearch";
import { nextQuestions, replyText } from "./markup";
import { aboutPaper } from "./papers";
import { aed, type Question } from "./question";
import type { Reply } from "./replyStream";

const OWN = wholeWords`${OWN_HOME} | (my | our) place | (i | we) own`;
export const speaksOfOwn = (words: string) => OWN.test(words);

/** "The kitchen tap at Frond House", "we live in Opera Court", "Opera Court needs painting" */
const livesIn = (building: string) =>
  new RegExp(
    String.raw`(?:\b(?:the|an?|my|our|some) (?:(?!(?:${HOME}|${HOMES}|ones?)\b)[\w'’-]+ ){1,3}|(?<!\bto )\b(?:${BE}|be|live) )(?:in|at|of|for|from|to|about) (?:the )?${building}\b|\b${building}(?: \w*\d)? needs\b`,
    "i",
  );

/**
 * Whether a message that names a building is about a home that the member has there, and not about the one that is on offer:
 * it tells of life there, or it asks the owner of one what no record says.
 */
export function tellsOfOwn(question: Question, { ref, building }: Listing, isUnknown: boolean): boolean {
  const { words, store, speaker, conversation, open } = question;
  const isTheirs = heldBy(store, speaker.seat).some(({ project_name }) => project_name === building);
  const isKnown = ref === open?.ref || searchIn(store, speaker, conversation)?.known.includes(ref);
  return livesIn(building).test(words) ? isTheirs || !isKnown : isUnknown && isTheirs && !isKnown;
}

/** "Opera Court 2406?", "tell me about Opera Court 2406": whoever asks no more wants to hear all that is known. */
export const namesAlone = (name: string, words: string) =>
  /^\W*(?:(?:tell|show) me(?: more)?(?: about)?|(?:what|how) about)?\W*(?:please)?\W*$/i.test(
    words.toLowerCase().replace(name.toLowerCase(), ""),
  );

const BOUGHT = /\bdid (i|we) (pay|buy)\b/i;
const VALUE =
  /\b(value|valued|valuation|worth|get for (my|our)|(?<!\brent .*)get for|(my|our) [\w ]+ fetch|how much\b.*\bsell|since (i|we) bought)\b/i;

const purchase = (home: ManagedProperty) =>
  `You bought ${nameOf(home)} on ${formatHouseTime(home.acquisition_date)} for ${aed(home.acquisition_price_aed)}.`;

/** What a home of the member's is worth: what stands in their book, else what its title deed lets the House read. */
export function aboutOwnHome({ words, store, speaker: { seat } }: Question): Reply | undefined {
  const places = findAreas(words).map(({ name }) => name);
  const isNamed = (building = "") => building !== "" && words.toLowerCase().includes(building.toLowerCase());
  const held = heldBy(store, seat).filter(({ current_valuation_aed }) => current_valuation_aed !== null);
  const inBuilding = held.filter(({ project_name }) => isNamed(project_name));
  const inFull = held.find((home) => isNamed(nameOf(home)) && namesAlone(nameOf(home), words));
  if (inFull) return { text: standing(inFull) };
  if (!(VALUE.test(words) || BOUGHT.test(words)) || !(inBuilding.length > 0 || speaksOfOwn(words))) return undefined;
  const named = inBuilding.length > 0 ? inBuilding : held.filter(({ area }) => places.includes(area));
  const told = BOUGHT.test(words) ? purchase : standing;
  if (named.length > 0) return { text: named.map(told).join("\n\n") };

  // What others share with the member isn't theirs.
  const deed = searchDocuments(store, seat, "title_deed").find(({ account_id, words: written }) => {
    const facts = readPropertyFacts(written);
    const isMeant = isNamed(facts.building) || places.includes(facts.community ?? "");
    return isMeant && account_id === seat.account_id && isAboutProperty(written, facts);
  });
  if (deed) return aboutPaper(deed, `“${deed.title}”`);
  // Of a home elsewhere the register can at least tell what others cost there.
  if (places.length > 0) return undefined;
  if (held.length > 0) return { text: held.map(told).join("\n\n") };
  return {
    text: replyText(
      "Gladly. Attach its title deed, and I will read from the register what it may be worth.",
      nextQuestions("What do homes in Dubai Marina cost?"),
    ),
  };
}
