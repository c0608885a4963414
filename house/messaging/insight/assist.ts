/*
 * Answers requests about a conversation by pattern matching on what was said, without calling a
 * model. assistChat picks a function by mode and returns one text, while intelOf makes a
 * structured digest of the same words, the members and the shared cards. Both take the words
 * oldest first, and that order carries meaning: slices from the end keep the newest, and the last
 * entry is the latest message. Nothing here writes to the conversation.
 */
import { formatMessageTime } from "../../../src/messaging/conversations/conversationLabels";
import { HOUSE_ASSISTANT_SENDER_ID } from "../../../src/messaging/conversations/conversationRecords";
import { asText, type ReplyRecord } from "../../../src/session/requests/replyFields";
import { asksForAction, assistNote, reminderIn, sentencesOf, tidied } from "../../notes/assistNote";
import { findAreas } from "../../places/areas";
import { Refusal } from "../../refusal";
import type { Store } from "../../store";
import type { SharedCard } from "../cards";
import type { ChatMember } from "../chats";
import type { Spoken } from "./spoken";

/** How many of the latest words a summary is made of. */
const RECENT = 12;
const MOST = 8;

const when = (iso: string) => formatMessageTime(Date.parse(iso));
const quoted = ({ by, at, text }: Spoken) => `${by}, ${when(at)}: “${text}”`;

interface Asked {
  store: Store;
  spoken: readonly Spoken[];
  given: ReplyRecord;
  /** The account that asks. */
  own: string;
}

/** Every sentence with its speaker, the newest last. */
const sentencesBy = (spoken: readonly Spoken[]) =>
  spoken.flatMap((said) => sentencesOf(said.text).map((text) => ({ ...said, text })));

/**
 * Only runs of four or more letters or digits count, in lower case and once each: "Is the flat
 * free in May?" gives "flat" and "free".
 */
const wordsIn = (text: string) => new Set(text.toLowerCase().match(/[\p{L}\d]{4,}/gu) ?? []);

/** What answers a question best: the newest of those that hold most of its words. */
function bestAnswer(spoken: readonly Spoken[], question: string): Spoken | undefined {
  const asked = wordsIn(question);
  const shared = (said: Spoken) => [...wordsIn(said.text)].filter((word) => asked.has(word)).length;
  const ranked = spoken.map((said) => ({ said, hits: shared(said) })).filter(({ hits }) => hits > 0);
  // Reversing first puts newer messages ahead, and the stable sort keeps them there among equals.
  // With 2, 1 and 2 hits from oldest to newest, the third message wins.
  return ranked.reverse().sort((one, other) => other.hits - one.hits)[0]?.said;
}

const assistance: Record<string, (asked: Asked) => string> = {
  summary: ({ spoken }) => spoken.slice(-RECENT).map(quoted).join("\n"),
  actions: ({ spoken }) =>
    sentencesBy(spoken)
      .filter(({ text }) => asksForAction.test(text))
      .slice(-MOST)
      .map(({ by, text }) => `- ${by}: ${tidied(text)}`)
      .join("\n") || "Nobody has asked for anything to be done.",
  draft: ({ spoken, own }) => {
    // The asker's own messages are skipped, so a draft replies to somebody else even when the
    // asker wrote last.
    const last = spoken.findLast(({ sender_id }) => sender_id !== own);
    if (!last) return "Good day. I would like to hear how things stand.";
    const thanks = last.sender_id === HOUSE_ASSISTANT_SENDER_ID ? "Thank you" : `Thank you, ${last.by.split(" ")[0]}`;
    return last.text.includes("?")
      ? `${thanks}. Let me look into it; I will come back to you shortly.`
      : `${thanks}. That is noted.`;
  },
  ask: ({ spoken, given }) => {
    const answer = bestAnswer(spoken, asText(given.question));
    return answer ? quoted(answer) : "Nothing in this conversation answers that.";
  },
};

/** The assistant beside a conversation, which follows simple rules in place of a model. */
export function assistChat(asked: Asked): string {
  const { store, spoken, given } = asked;
  const mode = asText(given.mode);
  // This mode works on the text sent along and not on the conversation, so it is settled before
  // the check for an empty one.
  if (mode === "professional") return assistNote(store, "rewrite", `\n${asText(given.text)}`);
  // A bare lookup would also find inherited members for a mode such as "constructor"; hasOwn lets
  // only the modes listed above through, and the rest get the 400.
  const assist = Object.hasOwn(assistance, mode) && assistance[mode];
  if (!assist) throw new Refusal(400, "The assistant doesn’t know that.");
  // A draft has an opening line of its own for a conversation without words, so it alone may go on
  // with none.
  return spoken.length === 0 && mode !== "draft" ? "Nothing has been written here yet." : assist(asked);
}

/**
 * Neither this pattern nor DATE has the g flag. With it, test and exec would go on from where the
 * last match ended and miss matches in the next sentence.
 */
const PROMISE = /\b(I['’]ll|I will|we['’]ll|we will|I promise)\b/i;
const DATE =
  /\b(\d{4}-\d{2}-\d{2}|\d{1,2} (?:January|February|March|April|May|June|July|August|September|October|November|December)(?: \d{4})?|(?:Mon|Tues|Wednes|Thurs|Fri|Satur|Sun)day|tomorrow)\b/i;

/** What a conversation comes to, from its own words and cards. */
export function intelOf(
  spoken: readonly Spoken[],
  people: readonly ChatMember[],
  cards: readonly SharedCard[],
): object {
  const sentences = sentencesBy(spoken);
  const latest = (pattern: RegExp) => sentences.filter(({ text }) => pattern.test(text)).slice(-MOST);
  // Keyed by ref_id, so a home shared several times is listed once, with the snapshot of the last
  // of its cards.
  const homes = new Map(cards.filter(({ ctype }) => ctype === "property").map((card) => [card.ref_id, card.snapshot]));
  const areas = new Set(findAreas(spoken.map(({ text }) => text).join("\n")).map(({ name }) => name));
  const last = spoken.at(-1);
  return {
    summary: last ? `${spoken.length} messages, the last one from ${last.by}: “${last.text}”` : "",
    properties: [
      ...Array.from(homes, ([ref, { label, community }]) => ({ label, detail: [ref, community].join(", ") })),
      ...Array.from(areas, (name) => ({ label: name, detail: "Spoken of" })),
    ],
    contacts: people.map(({ name, role, last_read }) => ({
      name,
      role,
      detail: last_read ? `Last here ${when(last_read)}` : "",
    })),
    commitments: latest(PROMISE).map(({ by, text }) => ({
      what: tidied(text),
      who: by,
      due: DATE.exec(text)?.[0] ?? "",
    })),
    dates: latest(DATE).map(({ text }) => ({ what: tidied(text), when: DATE.exec(text)?.[0] ?? "" })),
    tasks: latest(asksForAction).map(({ text }) => ({
      text: tidied(text),
      pri: /\b(urgent|today|asap)\b/i.test(text) ? "high" : "normal",
      due: DATE.test(text) ? reminderIn(text).slice(0, 10) : "",
    })),
  };
}
