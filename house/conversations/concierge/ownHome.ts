import { findAreas } from "../../places/areas";
import { searchDocuments, type VaultDocument } from "../../vault/documents";
import { isAboutProperty, readPropertyFacts } from "../../vault/filing/propertyFacts";
import { nextQuestions, replyText } from "./markup";
import { aboutPaper } from "./papers";
import type { Question } from "./question";
import type { Reply } from "./replyStream";

const OWN_HOME =
  /\b(my|our) (own )?(apartment|flat|villa|home|house|townhouse|penthouse|property|place|unit)\b|\b(i|we) own\b/i;

const VALUE = /\b(value|valued|valuation|worth|(get|fetch) for (my|our)|(my|our) [\w ]+ fetch)\b/i;

/** What a home of the member's may be worth, by its title deed. */
export function aboutOwnHome({ words, store, speaker: { seat } }: Question): Reply | undefined {
  if (!OWN_HOME.test(words) || !VALUE.test(words)) return undefined;
  // What others share with the member isn't theirs.
  const deeds = searchDocuments(store, seat, "title_deed").filter(
    ({ account_id, words: deed }) => account_id === seat.account_id && isAboutProperty(deed, readPropertyFacts(deed)),
  );
  // A flat's deed tells nothing of a villa.
  const [kind = ""] = /\b(?:villa|townhouse|plot)\b/.exec(words.toLowerCase()) ?? [];
  const fits = (deed: VaultDocument) => deed.words.toLowerCase().includes(kind);
  const places = findAreas(words).map(({ name }) => name);
  const named = deeds.find((deed) => {
    const { building, community } = readPropertyFacts(deed.words);
    return (building && words.includes(building)) || (community && places.includes(community));
  });
  const deed = named ?? (places.length === 0 ? deeds.find(fits) : undefined);
  if (deed) return aboutPaper(deed, `“${deed.title}”`);
  // Of a home elsewhere the register can at least tell what others cost there.
  if (places.length > 0) return undefined;
  return {
    text: replyText(
      "Gladly. Attach its title deed, and I will read from the register what it may be worth.",
      nextQuestions("What do homes in Dubai Marina cost?"),
    ),
  };
}
