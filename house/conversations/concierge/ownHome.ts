import { OWN_HOME } from "../../../src/chat/intents/searchWords";
import { wholeWords } from "../../../src/chat/intents/wholeWords";
import { formatHouseTime } from "../../../src/ui/formats/houseTime";
import { heldBy } from "../../holdings/book";
import { type ManagedProperty, nameOf } from "../../holdings/managedProperties";
import { findAreas } from "../../places/areas";
import { searchDocuments } from "../../vault/documents";
import { isAboutProperty, readPropertyFacts } from "../../vault/filing/propertyFacts";
import { standing } from "./holdings";
import { nextQuestions, replyText } from "./markup";
import { aboutPaper } from "./papers";
import { aed, type Question } from "./question";
import type { Reply } from "./replyStream";

const OWN = wholeWords`${OWN_HOME} | (my | our) place | (i | we) own`;
export const speaksOfOwn = (words: string) => OWN.test(words);

const BOUGHT = /\bdid (i|we) (pay|buy)\b/i;
const VALUE =
  /\b(value|valued|valuation|worth|get for (my|our)|(my|our) [\w ]+ fetch|how much\b.*\bsell|since (i|we) bought)\b/i;

const purchase = (home: ManagedProperty) =>
  `You bought ${nameOf(home)} on ${formatHouseTime(home.acquisition_date)} for ${aed(home.acquisition_price_aed)}.`;

/** What a home of the member's is worth: what stands in their book, else what its title deed lets the House read. */
export function aboutOwnHome({ words, store, speaker: { seat } }: Question): Reply | undefined {
  const places = findAreas(words).map(({ name }) => name);
  const isNamed = (building = "") => building !== "" && words.toLowerCase().includes(building.toLowerCase());
  const held = heldBy(store, seat).filter(({ current_valuation_aed }) => current_valuation_aed !== null);
  const inBuilding = held.filter(({ project_name }) => isNamed(project_name));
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
