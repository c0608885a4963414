/*
 * Answers messages about identity papers, papers that the House has asked for, and questions of
 * law or tax. aboutFormalities tries these in a fixed order and returns at the first that fits, so
 * handing over a passport is dealt with before any list of needed papers, and the counsel line
 * comes last.
 */
import { isQuestion } from "../../../src/chat/intents/memberTurn";
import { readinessOf } from "../../clients/kycPapers";
import { replyText } from "./markup";
import { papersAtIssue, papersBehind } from "./paperMeant";
import { list, type Question } from "./question";
import type { Reply } from "./replyStream";
import { papersAskedFor } from "./rooms";

/** The papers that the House still needs, for any contract and for single deals. */
function neededPapers({ store, speaker: { seat } }: Question): string {
  const { missing_mandatory, expired_kinds } = readinessOf(store, seat);
  // Turns stored kinds into words: “proof_of_address” becomes “proof of address”, and “kyc” is
  // written in capitals.
  const wanted = [...missing_mandatory, ...expired_kinds].map((kind) =>
    kind.replaceAll("_", " ").replace("kyc", "KYC"),
  );
  const asked = papersAskedFor(store, seat);
  if (wanted.length === 0 && !asked) {
    return "None at present: the House has all that a contract asks for. A sale needs the title deed of what you sell.";
  }
  // This is false when nothing is wanted, and the filter below drops it, so that only the papers
  // asked for are told.
  const mandatory =
    wanted.length > 0 &&
    `Before you sign a contract the House needs your ${list(wanted)}. Your account takes ${wanted.length === 1 ? "it" : "them"}: “Open my account” leads there.`;
  return [mandatory, asked].filter(Boolean).join(" ");
}

/** What the law, a bank or a counsel settles. */
const COUNSEL =
  /\b(tax(es)?|fees?|commissions?|inherit\w*|visas?|legal(ly)?|(?<!-)laws?|regulations?|foreign(ers?)?|expats?|non-?residents?)\b|\bpay (monthly|(a|per|every) month)\b|\bhow long does (it|a purchase|a sale|buying|selling) take\b|^how (do|can) (i|we) buy an? |^what (is|are) (an? )?(title deed|escrow|freehold|leasehold)/i;

const IDENTITY = /\b(?:passports?|emirates ids?|proof of address)\b/i;
/**
 * “Send my passport” gives a paper; “send me my passport” asks for one and is kept out by the
 * lookahead.
 */
const GIVES = /\b(?:upload|send|submit)\b(?! (?:me|us)\b)/i;

/** Which papers the House still needs, who gets those of a person, and who reads the law. */
export function aboutFormalities(question: Question): Reply | undefined {
  const { words } = question;
  const hasPapers = papersAtIssue(question).length > 0;
  // With papers at issue, a message that is no question counts as giving them, even without a verb
  // such as “upload”. The identity word may then come from a paper's title alone.
  const isGiven = GIVES.test(words) || (hasPapers && !isQuestion(words));
  if (isGiven && [words, ...papersBehind(question).map(({ title }) => title)].some((each) => IDENTITY.test(each))) {
    const stays = hasPapers ? "Files stay with you until you share them. " : "";
    return { text: `${stays}The House takes identity papers in your account: “Open my account” leads there.` };
  }
  const wanted = isQuestion(words) ? "" : papersAskedFor(question.store, question.speaker.seat, words);
  if (wanted) return { text: wanted };
  if (/\b(what|which)\b.*\b(documents?|papers)\b.*\b(need|require|missing)/i.test(words)) {
    return { text: replyText(neededPapers(question)) };
  }
  // The lookbehind in COUNSEL keeps “mother-in-law” from counting as a question of law.
  if (!COUNSEL.test(words)) return undefined;
  return { text: "That is for the House’s counsel line, which names its sources: “Open legal” leads there." };
}
