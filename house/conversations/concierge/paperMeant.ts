import { QUESTION_OPENING_PATTERN } from "../../../src/chat/intents/memberTurn";
import { AUXILIARY, GOING_ON } from "../../../src/ui/formats/closedClasses";
import { searchDocuments } from "../../vault/documents";
import { isCourtesy } from "./courtesies";
import { asksForHomes } from "./homeWords";
import type { Paper, Question } from "./question";

const SPEAKS_OF_PAPER =
  /\b(documents?|files?|pdf|deeds?|contract|agreement|brochure|papers?|attach\w*|upload\w*|summari[sz]e|read|translate)\b|\bwhat does (it|this) say\b/i;
/** Who wants to see a paper itself finds it in the Vault. */
const OPENS = /\b(open|show|display|pull up|where (is|are))\b/i;
/** "Is this ours?", but not "how did prices move this year?" */
const SPEAKS_OF_THIS = /\b(this(?! (year|month|week)\b)|these|them|it)\b/i;

const COMMON = new RegExp(`^(?:${GOING_ON}|${AUXILIARY})$`);
/** "Is flood covered?" asks in the words of a policy. */
function asksInWordsOf({ words: written }: Paper, { words, isPlaced }: Question): boolean {
  if (!QUESTION_OPENING_PATTERN.test(words) || isPlaced || asksForHomes(words)) return false;
  const telling = words.toLowerCase().match(/\p{L}{5,}/gu) ?? [];
  const used = written.toLowerCase().split(/[^\p{L}]+/u);
  return telling.some((word) => !COMMON.test(word) && used.includes(word));
}

/** Those that a message names or brings, and those of earlier ones that the House has just spoken of, or not yet. */
export function papersAtIssue({ documents, brought, atHand, answers }: Question): Paper[] {
  // "Thanks" changes no subject.
  const answered = answers.findLast((answer) => !isCourtesy(answer)) ?? "";
  const isAtIssue = ({ title }: Paper) => answered.includes(title) || !answers.some((answer) => answer.includes(title));
  return [...documents, ...brought, ...atHand.filter(isAtIssue)];
}

/** "What does scan0031.pdf say?", "read the tenancy contract" */
function isCalledIn(words: string, { title, name = title }: Paper): boolean {
  const [kind = ""] = title.split(",");
  return [name, name.replace(/\.\w+$/, ""), kind].some((each) => words.toLowerCase().includes(each.toLowerCase()));
}

/** Papers that a message names or brings; of those that an earlier one brought only who speaks of them hears. */
export function papersMeant(question: Question): Paper[] {
  const { words, documents, brought, atHand, home, answers, store, speaker } = question;
  const named = [...documents, ...brought];
  const isTold = ({ title }: Paper) => answers.some((answer) => answer.includes(`“${title}”`));
  const earlier = atHand.length > 0 ? searchDocuments(store, speaker.seat, "").filter(isTold) : [];
  const called = (named.length > 0 ? named : [...atHand, ...earlier]).filter((paper) => isCalledIn(words, paper));
  if (called.length > 0 && (named.length > 0 || !OPENS.test(words))) return called;
  if (named.length > 0 || OPENS.test(words)) return named;
  // One may come from the Vault without a word.
  if (!words.trim() || SPEAKS_OF_PAPER.test(words)) return atHand;
  if (!home && SPEAKS_OF_THIS.test(words)) return papersAtIssue(question);
  return papersAtIssue(question).filter((paper) => asksInWordsOf(paper, question));
}

/** The papers that somebody has to know of who reads a message alone. */
export function papersBehind(question: Question): Paper[] {
  const atIssue = papersAtIssue(question);
  return papersMeant(question).filter((paper) => atIssue.includes(paper));
}
