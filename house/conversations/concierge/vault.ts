import { searchDocuments } from "../../vault/documents";
import { line, replyText } from "./markup";
import { list, type Question } from "./question";
import type { Reply } from "./replyStream";

const PAPER = "(?:title deed|deed|document|tenancy contract|contract|agreement|file|pdf|invoice)s?";
const ASKS_FOR_PAPERS = new RegExp(
  String.raw`\b(?:open|go to|show|pull up|display|find|list|where|which|any|have|see|read)\b.*\b${PAPER}\b|\b(?:my|our) ${PAPER}\b|^\W*${PAPER}\W*$`,
  "i",
);
const OPENS = /\b(open|go to|switch to|show( me)?( my)?|pull up|display)\b/i;

/** What lies in the member's Vault. */
export function aboutVault({ words, store, speaker: { seat } }: Question): Reply | undefined {
  const opening = OPENS.test(words);
  if (!ASKS_FOR_PAPERS.test(words)) {
    return opening && /\bvault\b/i.test(words)
      ? { text: replyText("Of course.", line("NAV", { route: "vault" })) }
      : undefined;
  }
  const query =
    /\b(title deed|deed|tenancy contract|contract|agreement|invoice)\b/i.exec(words)?.[1]?.toLowerCase() ?? "";
  const found = searchDocuments(store, seat, query, { limit: 3 });
  const way = opening ? "" : " “Open my vault” leads to all of it.";
  return {
    text: replyText(
      found.length > 0
        ? `Your Vault holds ${list(found.map(({ title }) => `“${title}”`))}.${way}`
        : "Your Vault holds nothing of that kind yet. Attach it here, and the House files it for you.",
      opening && found.length > 0 ? line("OPEN", { query }) : undefined,
    ),
  };
}
