import { HOME } from "../../../src/chat/intents/propertyWords";
import { OWN_HOME } from "../../../src/chat/intents/searchWords";
import { wholeWords } from "../../../src/chat/intents/wholeWords";
import { formatHouseTime } from "../../../src/ui/formats/houseTime";
import { heldBy } from "../../holdings/book";
import { type ManagedProperty, nameOf } from "../../holdings/managedProperties";
import type { Listing } from "../../homes/openingListings";
import { findAreas } from "../../places/areas";
import { searchDocuments } from "../../vault/documents";
import { isAboutProperty, readPropertyFacts } from "../../vault/filing/propertyFacts";
import { standing } from "./holdings";
import { numberNamed, searchIn } from "./homeSearch";
import { nextQuestions, replyText } from "./markup";
import { aboutPaper } from "./papers";
import { aed, budgetIn, type Question, withoutHouse } from "./question";
import type { Reply } from "./replyStream";

const OWN = wholeWords`${OWN_HOME} | (my | our) place | (i | we) own`;
export const speaksOfOwn = (words: string) => OWN.test(words);

/** "The kitchen tap at Frond House", "there's a leak in Opera Court" */
const tellsOfPart = (building: string) =>
  new RegExp(String.raw`\b(?:the|an?) (?:[\w'’-]+ ){1,3}(?:in|at) ${building}\b`, "i");
const WANTS = wholeWords`(${HOME} | one)s? | interested | liked? | loved? | want | prefer | take | buy | see | book | for sale`;

/**
 * Whether a message that names a building is about a home that the member has there. The one on offer is meant by who asks
 * for a home, wants it, names its number or its price, or has it before them.
 */
export function tellsOfOwn(
  question: Question,
  { ref, building, unit_no }: Listing,
  asks: boolean,
  asksForAll: boolean,
) {
  const { words, store, speaker, conversation, open } = question;
  const held = heldBy(store, speaker.seat).filter(({ project_name }) => project_name === building);
  if (held.length === 0) return false;
  const { number } = numberNamed(words, building);
  if (number && held.some(({ unit_number }) => unit_number === number)) return !asksForAll;
  if (WANTS.test(withoutHouse(words)) || budgetIn(words) !== undefined) return false;
  const known = [open?.ref, ...(searchIn(store, speaker, conversation)?.known ?? [])];
  const isKnown = known.includes(ref) || (number && number === unit_no?.toLowerCase());
  return tellsOfPart(building).test(words) ? !(isKnown && asks) : !(isKnown || asksForAll);
}

/** "Opera Court 2406?", "tell me about Opera Court 2406": whoever asks no more wants to hear all that is known. */
export const namesAlone = (name: string, words: string) =>
  /^\W*(?:(?:tell|show) me(?: more)?(?: about)?|(?:what|how) about|and)?\W*(?:please)?\W*$/i.test(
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
