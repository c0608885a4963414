/*
 * Answers questions about the member's papers by searching their Vault for a kind of paper and a
 * home. Words that ask for no paper get at most a link to the Vault itself. Otherwise the kind and
 * the name make up the query, and wider searches follow where that finds nothing.
 */
import { homesInNamedBuilding } from "../../homes/listings";
import { searchDocuments } from "../../vault/documents";
import { line, replyText } from "./markup";
import { list, type Question } from "./question";
import type { Reply } from "./replyStream";

const PAPER = "(?:title deed|deed|document|paper|lease|tenancy contract|contract|agreement|file|pdf|invoice)s?";
const ASKS_FOR_PAPERS = new RegExp(
  String.raw`\b(?:open|go to|show|pull up|display|find|list|where|which|any|have|see|read)\b.*\b${PAPER}\b|\b(?:my|our) ${PAPER}\b|^\W*${PAPER}\W*$`,
  "i",
);
export const asksForPapers = (words: string): boolean => ASKS_FOR_PAPERS.test(words);
const OPENS = /\b(open|go to|switch to|show( me)?( my)?|pull up|display)\b/i;

/** "The title deed of Heron Tower 1204"; "that of my flat" names none. */
const OF_HOME = new RegExp(String.raw`\b${PAPER} (?:for|of|on) (?:the )?(?!(?:my|our|this|that|it)\b)(.+?)\W*$`, "i");

const ATTACH = "Attach it here, and the House files it for you.";

/** What lies in the member's Vault. */
export function aboutVault({ words, own, store, speaker: { seat }, hasCards }: Question): Reply | undefined {
  if (/\bupload\b/i.test(words)) return { text: ATTACH };
  const opening = OPENS.test(words);
  if (!asksForPapers(words)) {
    return opening && /\bvault\b/i.test(words)
      ? { text: replyText(hasCards ? "Of course." : "“Open my vault” leads there.", line("NAV", { route: "vault" })) }
      : undefined;
  }
  const [, named = ""] = /\b(title deed|deed|lease|tenancy contract|contract|agreement|invoice)s?\b/i.exec(words) ?? [];
  // "My leases" gives "lease" here and is searched as "tenancy contract"; "papers" or "files"
  // leave the kind empty.
  const kind = named.toLowerCase().replace("lease", "tenancy contract");
  // "The title deed of Heron Tower 1204" gives that name. The default counts only where the
  // pattern finds none: the member's first own home, else the first home in a building that the
  // words name.
  const [, name = own[0]?.name ?? homesInNamedBuilding(store, words)[0]?.building ?? ""] = OF_HOME.exec(words) ?? [];
  const search = (query: string) => searchDocuments(store, seat, query, { limit: 3 });
  const asked = search(`${kind} ${name}`);
  // Other papers of that home, else others of that kind.
  const found = [asked, search(name || kind), search(kind)].find(({ length }) => length > 0) ?? [];
  const way = opening ? "" : " “Open my vault” leads to all of it.";
  const [only, ...others] = asked;
  // A single hit is opened by its title; with several, the same words as the search are passed on.
  const opened = only && others.length === 0 ? only.title : `${kind} ${name}`.trim();
  // Set only where the exact search failed, so that papers from a wider search aren't passed off
  // as the ones asked for. No card opens then either.
  const but = only ? "" : `no ${kind || "document"} for ${name}, but `;
  return {
    text: replyText(
      found.length > 0
        ? `Your Vault holds ${but}${list(found.map(({ title }) => `“${title}”`))}.${way}`
        : `Your Vault holds nothing of that kind yet. ${ATTACH}`,
      only ? line("OPEN", { query: opened }) : undefined,
    ),
  };
}
