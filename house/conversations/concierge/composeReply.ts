import { asText, type ReplyRecord } from "../../../src/session/requests/replyFields";
import type { Store } from "../../store";
import { aboutCompany, aboutOtherwise } from "./corporate";
import { aboutHoldings } from "./holdings";
import { aboutHomeOnScreen } from "./homeOnScreen";
import { aboutHomes } from "./homes";
import { aboutCalendar, aboutHouse, shownMarkup } from "./houseMatters";
import { aboutMandateWish, aboutNamedMandate } from "./mandates";
import { aboutMarket } from "./market";
import { nextQuestions, replyText } from "./markup";
import { aboutAskedPaper, aboutNamedRecords } from "./namedRecords";
import { aboutOfficeRecords } from "./officeRecords";
import { aboutFormalities, aboutOwnHome, aboutPeople } from "./ownAffairs";
import { aboutOwnBook } from "./ownBook";
import { list, type Question, readQuestion, type Speaker } from "./question";
import type { Reply } from "./replyStream";
import { aboutRooms } from "./rooms";
import { aboutPlaces, aboutWeb } from "./surroundings";

/** The page's last note about filing, by conversation: the concierge speaks of each note once. */
const acknowledged = new WeakMap<Store, Map<string, string>>();

/** The page's note about what was filed with this turn, and what wasn't; "" once the concierge has spoken of it. */
function freshFilingNote(store: Store, request: ReplyRecord): string {
  const note =
    /(?:FILED BY THE INTERFACE THIS TURN|THE INTERFACE TRIED TO FILE THIS TURN)[^\n]*/.exec(
      asText(request.system),
    )?.[0] ?? "";
  const conversation = asText(request.conversation_id);
  const known = acknowledged.get(store) ?? new Map<string, string>();
  acknowledged.set(store, known);
  if (known.get(conversation) === note) return "";
  if (note) known.set(conversation, note);
  return note;
}

function filingClause(note: string): string {
  const names = (pattern: RegExp) =>
    Array.from(note.matchAll(pattern), ([, name = ""]) => name.replace(/^folder /, ""));
  const filed = names(/Filed to your Vault — (?:the page )?(.+?)(?=: \d+ of|\. (?:OCR|Read|No structured))/g);
  const missed = names(/Not filed — (.+?): /g);
  return [
    filed.length > 0 && `${list(filed)} ${filed.length === 1 ? "is" : "are"} in your Vault.`,
    missed.length > 0 &&
      `I could not file ${list(missed)}; please attach ${missed.length === 1 ? "it" : "them"} again.`,
  ]
    .filter(Boolean)
    .join(" ");
}

const generalReply = ({ speaker: { member }, words, isFirst }: Question): Reply => {
  if (/\b(thanks?|thank you|perfect|great|goodbye)\b/i.test(words))
    return { text: "With pleasure. The House is here when you need it." };
  const name = member.name.split(" ")[0];
  const opening =
    isFirst ||
    /^\s*(hello|hi|hey|good (morning|afternoon|evening)|salaam?|marhaba|who are you|what can you)\b/i.test(words)
      ? `Good to hear from you, ${name}. I can`
      : "On that I would rather not guess; ask to speak with someone, and I tell the Desk. What I can do is";
  return {
    text: replyText(
      `${opening} look for a home, read the register of any community, or find what lies around it.`,
      nextQuestions(
        "Show me villas in Dubai Hills Estate",
        "How did prices in Dubai Marina move this year?",
        "Which restaurants are good in Downtown Dubai?",
      ),
    ),
  };
};

/** The first of these that a message is about answers it. */
const topics = [
  shownMarkup,
  aboutPeople,
  aboutAskedPaper,
  aboutNamedMandate,
  aboutRooms,
  aboutOwnBook,
  aboutMandateWish,
  aboutHoldings,
  aboutOwnHome,
  aboutHomeOnScreen,
  aboutNamedRecords,
  aboutWeb,
  aboutFormalities,
  aboutHouse,
  aboutMarket,
  aboutPlaces,
  aboutHomes,
];

/** The same at the Private Office, which speaks of no homes. */
const officeTopics = [
  shownMarkup,
  aboutPeople,
  aboutOfficeRecords,
  aboutCompany,
  aboutAskedPaper,
  aboutNamedRecords,
  aboutCalendar,
  aboutOtherwise,
];

/** What the concierge answers, from the House's records. */
export function composeReply(store: Store, speaker: Speaker, request: ReplyRecord): Reply {
  const note = freshFilingNote(store, request);
  const filed = note ? Array.from(asText(request.system).matchAll(/\bvault_id=([\w-]+)/g), ([, id = ""]) => id) : [];
  const question = readQuestion(store, speaker, request, filed);
  const clause = filingClause(note);
  const topic = question.answersCard && !question.corporate ? aboutHomes(question) : undefined;
  const reply = topic ?? (question.corporate ? officeTopics : topics).map((answer) => answer(question)).find(Boolean);
  if (!clause) return reply ?? generalReply(question);
  return reply ? { ...reply, text: `${clause} ${reply.text}` } : { text: clause };
}
