import { asRecord, asText, type ReplyRecord } from "../../src/session/replyFields";
import type { Store } from "../store";
import { aboutCompany } from "./corporate";
import { aboutHomes } from "./homes";
import { aboutHouse, shownMarkup } from "./houseMatters";
import { aboutMarket } from "./market";
import { next, written } from "./markup";
import { type Question, readQuestion, type Speaker } from "./question";
import type { Reply } from "./replyStream";
import { aboutPlaces, aboutWeb } from "./surroundings";

/** What the page has told the concierge about filing, by conversation: it says so once. */
const acknowledged = new WeakMap<Store, Map<string, string>>();

/** One clause about what was filed with this turn, and what wasn't. */
function filingClause(store: Store, request: ReplyRecord): string {
  const note = /(?:FILED BY THE INTERFACE THIS TURN|THE INTERFACE TRIED TO FILE THIS TURN)[^\n]*/.exec(
    asText(request.system),
  )?.[0];
  const conversation = asText(request.conversation_id);
  const known = acknowledged.get(store) ?? new Map<string, string>();
  acknowledged.set(store, known);
  if (!note || known.get(conversation) === note) return "";
  known.set(conversation, note);
  const names = (pattern: RegExp) =>
    Array.from(note.matchAll(pattern), ([, name = ""]) => name.replace(/^folder /, "")).join(", ");
  const filed = names(/Filed to your Vault — (?:the page )?(.+?)(?=: \d+ of|\. (?:OCR|Read|No structured))/g);
  const missed = names(/Not filed — (.+?): /g);
  return [filed && `${filed} is in your Vault.`, missed && `I could not file ${missed}; please attach it again.`]
    .filter(Boolean)
    .join(" ");
}

const otherwise = ({ speaker: { member }, words }: Question): Reply => {
  if (/\b(thanks?|thank you|perfect|great|goodbye)\b/i.test(words))
    return { text: "With pleasure. The House is here when you need it." };
  const name = member.name.split(" ")[0];
  return {
    text: written(
      `Good to hear from you, ${name}. I can look for a home, read the register of any community, or find what lies around it.`,
      next(
        "Show me villas in Dubai Hills Estate",
        "How did prices in Dubai Marina move this year?",
        "Which restaurants are good in Downtown Dubai?",
      ),
    ),
  };
};

/** The first of these that a message is about answers it. */
const topics = [shownMarkup, aboutCompany, aboutWeb, aboutHouse, aboutMarket, aboutPlaces, aboutHomes];

/** What the concierge answers, from the House's records. */
export function composeReply(store: Store, speaker: Speaker, request: ReplyRecord): Reply {
  const question = readQuestion(store, speaker, asRecord(request));
  const clause = filingClause(store, request);
  if (clause && /^(\(no text — see attachments\))?$/.test(question.words)) {
    return { text: written(clause, next("What does my title deed say?", "Show me homes in Dubai Marina")) };
  }
  const topic = question.answersCard && !question.corporate ? aboutHomes(question) : undefined;
  const reply = topic ?? topics.map((answer) => answer(question)).find(Boolean) ?? otherwise(question);
  return clause ? { ...reply, text: `${clause} ${reply.text}` } : reply;
}
