import { registerValue } from "../../holdings/registerValue";
import { findArea } from "../../places/areas";
import { searchDocuments } from "../../vault/documents";
import { isAboutProperty, readPropertyFacts } from "../../vault/filing/propertyFacts";
import { line, nextQuestions, replyText } from "./markup";
import { aed, type Paper, type Question } from "./question";
import type { Reply } from "./replyStream";

/** What a deed, a contract or a brochure says about its home, and what the register makes of it. */
export function aboutPaper({ words }: Paper, name: string): Reply {
  const facts = readPropertyFacts(words);
  const area = findArea(facts.community ?? "");
  if (!area || !isAboutProperty(words, facts)) {
    const beginning = words.replace(/\s+/g, " ").trim().slice(0, 120);
    return {
      text: beginning
        ? `${name} begins: “${beginning}${beginning.length < 120 ? "" : "…"}”. What would you like done with it?`
        : "What would you like done with it?",
    };
  }
  const home = [
    facts.building ?? (facts.unit_no ? `unit ${facts.unit_no}` : "a home"),
    `in ${area.name}`,
    facts.beds ? `with ${facts.beds} bedroom${facts.beds === 1 ? "" : "s"}` : "",
    facts.size_sqft ? `on ${facts.size_sqft.toLocaleString("en-US")} sq ft` : "",
  ];
  const value = registerValue(area.name, facts.size_sqft);
  const reading = value
    ? ` At what a square foot there has cost over the last twelve months it would stand near ${aed(value)}; take that as a first reading, not as a valuation.`
    : "";
  return {
    text: replyText(
      `${name} names ${home.filter(Boolean).join(" ")}.${reading}`,
      nextQuestions(`What do homes in ${area.name} rent for?`, `How did prices in ${area.name} move this year?`),
    ),
  };
}

/** What a document says beside its title: its entries one by one, then its sentences. */
function termsOf({ title, words }: Paper): string {
  const lines = words.split("\n").filter((each) => each && !each.startsWith(title));
  const isEntry = (each: string) => /^[^:.]{2,40}: \S/.test(each);
  const entries = lines.filter(isEntry).map((entry) => `- ${entry}`);
  const prose = lines.filter((each) => !isEntry(each)).join(" ");
  return [entries.slice(0, 10).join("\n"), prose.length > 400 ? `${prose.slice(0, 400)}…` : prose]
    .filter(Boolean)
    .join("\n\n");
}

/** A document that the member asks for by its title, by its kind or as their latest. */
export function aboutAskedPaper({ words, store, speaker, documents }: Question): Reply | undefined {
  const [, title] = /^open "(.+?)" and tell me\b/i.exec(words) ?? [];
  const isContract = /^what does my (acquisition|purchase) (contract|agreement) say\b/i.test(words);
  if (!title && !isContract && !/^open my latest document\b/i.test(words)) return undefined;
  const search = (query: string) => searchDocuments(store, speaker.seat, query);
  // Those that the member has filed, then those of their deal rooms. Of two with one title the page names the one it means.
  const found = isContract
    ? [...search("purchase_agreement"), ...search("purchase-contract").filter(({ name }) => !/certificate/.test(name))]
    : [...(title ? documents : []), ...search(title ?? "")];
  // A long title reaches the question cut short.
  const paper =
    found.find((each) => each.title === title) ??
    found.find((each) => title && each.title.startsWith(title)) ??
    found[0];
  if (!paper) {
    return {
      text: isContract
        ? "Your Vault holds no purchase agreement yet. Attach it here, and I will read it."
        : "That document is no longer in your Vault.",
    };
  }
  const open = line("OPEN", { query: paper.title });
  const name = `“${paper.title}”`;
  if (paper.doc_type === "title_deed") return { text: replyText(aboutPaper(paper, name).text, open) };
  const terms = termsOf(paper);
  return { text: replyText(terms ? `${name} says:\n\n${terms}` : `${name} lies in your Vault.`, open) };
}

const SPEAKS_OF_PAPER =
  /\b(documents?|files?|pdf|deeds?|contract|agreement|brochure|papers?|attach\w*|upload\w*|summari[sz]e|read|translate)\b|\bwhat does (it|this) say\b/i;
/** Who wants to see a paper itself finds it in the Vault. */
const OPENS = /\b(open|show|display|pull up)\b/i;
/** "Is this ours?", but not "how did prices move this year?" */
const SPEAKS_OF_THIS = /\b(this(?! (year|month|week)\b)|these|it)\b/i;

/** Papers that a message names or brings; of those that an earlier one brought only who speaks of them hears. */
export function aboutPapers({ words, documents, brought, atHand, home }: Question): Reply | undefined {
  const isMeant = !OPENS.test(words) && (SPEAKS_OF_PAPER.test(words) || (!home && SPEAKS_OF_THIS.test(words)));
  const named = [...documents, ...brought];
  const papers = named.length > 0 ? named : isMeant ? atHand : [];
  const paper = papers.find((each) => isAboutProperty(each.words, readPropertyFacts(each.words))) ?? papers[0];
  return paper && aboutPaper(paper, papers.length === 1 && brought.length === 1 ? "It" : `“${paper.title}”`);
}
