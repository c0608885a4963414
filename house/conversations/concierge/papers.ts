import { isQuestion } from "../../../src/chat/intents/memberTurn";
import { ordersIn } from "../../../src/chat/intents/ownOrders";
import { clausesIn } from "../../../src/chat/intents/refusals";
import { wholeWords } from "../../../src/chat/intents/wholeWords";
import { AUXILIARY, GOING_ON } from "../../../src/ui/formats/closedClasses";
import { filingIntent, isNegated } from "../../../src/vault/filing/filingIntent";
import { registerValue } from "../../holdings/registerValue";
import { findArea } from "../../places/areas";
import { searchDocuments } from "../../vault/documents";
import { isAboutProperty, readPropertyFacts } from "../../vault/filing/propertyFacts";
import { ABOUT_MARKET } from "./market";
import { line, nextQuestions, replyText } from "./markup";
import { papersBehind, papersMeant } from "./paperMeant";
import { askAlsoToTell, leaveToDesk } from "./people";
import { aed, type Paper, type Question } from "./question";
import type { Reply } from "./replyStream";

/** What a document says beside its title: its entries one by one, then its sentences. */
function termsOf({ title, words }: Paper): string {
  const all = words.split("\n").filter(Boolean);
  const isHeading = (each: string, at: number) => each.startsWith(title) || (at === 0 && !/[.:]/.test(each));
  const below = all.filter((each, at) => !isHeading(each, at));
  const lines = below.length > 0 ? below : all;
  const isEntry = (each: string) => /^[^:.]{2,40}: \S/.test(each);
  const entries = lines.filter(isEntry).map((entry) => `- ${entry}`);
  const prose = lines.filter((each) => !isEntry(each)).join(" ");
  return [entries.slice(0, 10).join("\n"), prose.length > 400 ? `${prose.slice(0, 400)}…` : prose]
    .filter(Boolean)
    .join("\n\n");
}

export function quoted(paper: Paper, name: string): string {
  const terms = termsOf(paper);
  return terms && `${name} says:\n\n${terms}`;
}

const WHAT_NOW = "What would you like done with it?";

/** What a deed, a contract or a brochure says about its home, and what the register makes of it. */
export function aboutPaper(paper: Paper, name: string): Reply {
  const { words } = paper;
  const facts = readPropertyFacts(words);
  const area = findArea(facts.community ?? "");
  if (!area || !isAboutProperty(words, facts)) return { text: quoted(paper, name) || WHAT_NOW };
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
  return { text: replyText(quoted(paper, name) || `${name} lies in your Vault.`, open) };
}

const ASKS_TO_READ = /\bwhat\b.*\bsays?\W*$|\b(?:read|summari[sz]e)\b/i;

const WORK = wholeWords`
  ^(?!(${GOING_ON} | ${AUXILIARY} | here | got | read | summari[sz]e | explain | see | know | open | take a look)\b)\S+ (this | these | it | them | my | our | the | an? | if)
`;
const ASKED = wholeWords`please | pls | can | could | would | need | want | ^\W*(change | check | pay | sign)`;
const MAY_I = wholeWords`(can | could | may) (i | we)`;
/** "Change the name on it", "can somebody check if it's right?"; but neither "it's the deed" nor "when does it end?" */
const ordersWork = ({ words, brought }: Question) =>
  clausesIn(words).some((clause) => {
    // "Paid it yesterday" stands beside a paper as "pay it, please" does.
    const isAsked = brought.length === 0 || ASKED.test(clause);
    return isAsked && ordersIn(clause, !MAY_I.test(clause)).some((order) => WORK.test(order));
  });

/** Papers that a message is about. Each tells once what stands in it; whatever else is asked of it, people answer. */
export function aboutPapers(question: Question): Reply | undefined {
  const { words, brought, answers } = question;
  const papers = papersMeant(question);
  const paper = papers.find((each) => isAboutProperty(each.words, readPropertyFacts(each.words))) ?? papers[0];
  if (!paper) return undefined;
  const isHeard = (said: string) => answers.some((answer) => answer.includes(said));
  const name = papers.length === 1 && brought.length === 1 ? "It" : `“${paper.title}”`;
  const told = aboutPaper(paper, name);
  const [first = ""] = told.text.replace(name, "").split("\n");
  const terms = quoted(paper, name);
  const isKept = filingIntent(words).keepsOnly && !isNegated(words);
  // Nothing that is to be done with it gets lost behind what it says.
  const read = (reading: Reply, text = reading.text) =>
    isKept || !ordersWork(question)
      ? reading
      : askAlsoToTell({ ...question, answers: [...answers, text] }, terms && `${text}\n\n`);
  if (!words.trim() || (!isHeard(first) && (terms || !isQuestion(words)))) {
    return read(told, told.text === terms ? terms : name + first);
  }
  if (told.text !== terms && ABOUT_MARKET.test(words) && !ASKS_TO_READ.test(words)) return told;
  if (isKept && !ASKS_TO_READ.test(words)) return { text: `${name} is kept.` };
  if (terms && (ASKS_TO_READ.test(words) || !isHeard(termsOf(paper)))) return read({ text: terms });
  // "It" may be something else that was spoken of since.
  return papersBehind(question).length > 0 ? leaveToDesk(question) : undefined;
}
