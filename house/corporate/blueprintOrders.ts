import { ordersIn } from "../../src/chat/intents/ownOrders";
import { wholeWords } from "../../src/chat/intents/wholeWords";
import {
  asksToChangeBriefField,
  BRIEF_FIELD_CHANGE_PATTERNS,
  CHANGE_VERBS,
} from "../../src/corporate/brief/corporateTurns";
import { readCalendarOrder } from "../../src/market/calendar/instruction/calendarOrder";
import { asList, asRecord, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { line, nextQuestions } from "../conversations/concierge/markup";
import { list } from "../conversations/concierge/question";
import type { Reply } from "../conversations/concierge/replyStream";
import { today } from "../holdings/managedProperties";
import { costIn, estimateFor, isDate, isPrice, saysWhen } from "./projectTerms";

/** A blueprint as a message changes it, with what the member reads of that. */
export interface Amendment {
  blueprint: ReplyRecord;
  /** The member's message. */
  said: string;
  changed: string[];
  takenOut: string[];
  notes: string[];
  /** What the member can press to change it all the same. */
  offers: string[];
}

const amending = (blueprint: ReplyRecord, said: string): Amendment => ({
  ...{ blueprint, said },
  ...{ changed: [], takenOut: [], notes: [], offers: [] },
});

const FIELDS = Object.entries(BRIEF_FIELD_CHANGE_PATTERNS);
/** Members say "a milestone" of the milestones. */
const inPlural = (words: string) =>
  words.replace(/\b(milestone|phase|service|deliverable|requirement|assumption)\b/gi, "$1s");
const spelt = (field: string) => field.replaceAll("_", " ");

/** The field that words name and nothing else: "the overall timeline". "My name" is no project's, and a team does things. */
const fieldNamed = (words: string): string | undefined =>
  FIELDS.find(([field, { source }]) =>
    new RegExp(
      `^(?!.*\\bteam$)(?:(?:an?|another|the|our|this|its|my(?! name)) )?(?:(?:new|project|target|total|overall) )?(?:${spelt(field)}|${source})$`,
      "i",
    ).test(inPlural(words.trim())),
  )?.[0];

/**
 * Puts a value into a field. The page keeps what was typed by hand, and what a reply would empty, unless the message asks
 * to change that very field, as `order` does behind its name.
 */
function put(amendment: Amendment, field: string, value: unknown, order: string, takenOut = ""): void {
  const { blueprint, said, changed, notes, offers } = amendment;
  const isEmpty = value === "" || (Array.isArray(value) && value.length === 0);
  const isKept = isEmpty || asList(blueprint.user_edited_fields).includes(field);
  if (isKept && !asksToChangeBriefField(said, field)) {
    const offer = `Update the ${spelt(field)}: ${order.charAt(0).toLowerCase()}${order.slice(1)}`;
    notes.push(`The ${spelt(field)} stayed as you have it. “${offer}” changes that.`);
    offers.push(offer);
    return;
  }
  amendment.blueprint = { ...blueprint, [field]: value };
  if (field === "budget" && blueprint.indicative_estimate) {
    amendment.blueprint.indicative_estimate = estimateFor(asText(value));
  }
  if (takenOut) amendment.takenOut.push(takenOut);
  else changed.push(spelt(field));
}

/** Puts an entry into a list, as it was written. */
function putEntry(amendment: Amendment, entry: string, field = "confirmed_requirements"): void {
  const milestone = {
    phase: "Delivery",
    title: entry,
    timeline: "To be agreed",
    deliverable: entry,
    status: "pending",
  };
  const entries = asList(amendment.blueprint[field]);
  put(amendment, field, [...entries, field === "milestones" ? milestone : entry], `add ${entry}`);
}

/** Each order below answers whether it was one: what may be meant for something else changes nothing. */
type Order = (amendment: Amendment, words: string, field?: string) => boolean;

/** A budget is a sum, and a timeline says when. */
const setText: Order = (amendment, words, field = "") => {
  const told = words.trim().replace(/^["“'‘](.+)["”'’]$/, "$1");
  if ((field === "budget" && !costIn(told)) || (field === "timeline" && !saysWhen(told))) return false;
  put(amendment, field, field === "budget" && isPrice(told) ? costIn(told) : told, told);
  return true;
};

const SMALL = /\b(?:the|an?|our|my|this|that|it|from|of|for|in|on|to|and|please)\b/gi;
const wordsIn = (text: string) =>
  text
    .toLowerCase()
    .replace(SMALL, " ")
    .match(/[\p{L}\p{N}]+/gu) ?? [];

/** "Add me to your list" and "add a meeting on Monday" are for somebody else. */
const FOR_OTHERS = /^(?:me|us|him|her|them)\b|\blater\b/i;

/** "A chat", "a milestone: train the team", "training to the deliverables", "a chat to the website" */
const add: Order = (amendment, words, named) => {
  const { blueprint } = amendment;
  const { explicitDate, hasExplicitTime } = readCalendarOrder(words, { today: today() });
  const [, before = "", told] = /^([^:]+):\s*(.+)$/.exec(words) ?? [];
  const [, added, place = ""] = /^(.+) (?:to|among|under) ([\w ]+)$/i.exec(words) ?? [];
  const field = named ?? fieldNamed(before) ?? fieldNamed(place);
  const known = JSON.stringify(blueprint).toLowerCase();
  const isElsewhere = place !== "" && !wordsIn(place).some((word) => known.includes(word));
  const isOther = field ? !Array.isArray(blueprint[field]) : isElsewhere || explicitDate || hasExplicitTime;
  if (isOther || FOR_OTHERS.test(words)) return false;
  const entry = ((field && !named && (told ?? added)) || words).replace(/^(?:an?|the) /i, "");
  putEntry(amendment, entry.charAt(0).toUpperCase() + entry.slice(1), field);
  return true;
};

const nameOf = (entry: unknown) => (typeof entry === "string" ? entry : asText(asRecord(entry).title));
const singular = (word: string) => word.replace(/s$/, "");

/** The entries that a sentence names whole, else the shortest one that has all of these words. */
function namedIn(entries: readonly unknown[], sentence: string, sought: readonly string[]): unknown[] {
  const whole = entries.filter(
    (entry) => nameOf(entry) && sentence.toLowerCase().includes(nameOf(entry).toLowerCase()),
  );
  if (whole.length > 0 || sought.length === 0) return whole;
  const having = entries.filter((entry) => {
    const own = wordsIn(`${asText(asRecord(entry).phase)} ${nameOf(entry)}`).map(singular);
    return sought.every((word) => own.includes(singular(word)));
  });
  return having.sort((one, other) => nameOf(one).length - nameOf(other).length).slice(0, 1);
}

/** Takes an entry out of the list that is named, or of the first that has it; a text goes whole. */
const takeOut: Order = (amendment, words, field = fieldNamed(words)) => {
  const { blueprint, notes } = amendment;
  if (field && !Array.isArray(blueprint[field])) {
    put(amendment, field, "", `remove ${words}`, `the ${spelt(field)} out`);
    return true;
  }
  const lists = FIELDS.filter(([each]) => Array.isArray(blueprint[each]));
  const about = lists.find(([, pattern]) => pattern.test(inPlural(words)));
  const sought = wordsIn(about ? inPlural(words).replace(about[1], " ") : words);
  for (const each of about ? [about[0]] : ["confirmed_requirements", ...lists.map(([name]) => name)]) {
    const entries = asList(blueprint[each]);
    const found = namedIn(entries, words, sought);
    if (found.length === 0) continue;
    const what = `${list(found.map((entry) => `“${nameOf(entry)}”`))} out of the ${spelt(each)}`;
    const left = entries.filter((entry) => !found.includes(entry));
    put(amendment, each, left, `remove ${words}`, what);
    return true;
  }
  notes.push(`No entry has “${sought.join(" ")}” in it, so I have left everything as it was.`);
  return true;
};

const ADDS = /^(?:add|include)\s+(.+)$/is;
const TAKES_OUT = /^(?:remove|drop|delete|take out|leave out)\s+(.+)$/is;
/** "The budget from 200k to 250k", "the title: Smile Clinic", "the timeline nine months" */
const SETS =
  /^(?:(?<name>.+?)(?:\s+from\s.+?)?(?:\s+(?:to|at|as|by|with)\s+|\s*[:=]\s*)|(?<figure>(?:(?:the|our|my) )?\S+)\s+)(?<value>.+)$/is;

const follow: Order = (amendment, order) => {
  const [, added] = ADDS.exec(order) ?? [];
  if (added) return add(amendment, added);
  const [, gone] = TAKES_OUT.exec(order) ?? [];
  if (gone) return takeOut(amendment, gone);
  const [, it = ""] = /^make it (.+)$/i.exec(order) ?? [];
  if (isPrice(it) || isDate(it)) return setText(amendment, it, isPrice(it) ? "budget" : "timeline");

  const verb = CHANGE_VERBS.exec(order);
  if (verb?.index !== 0) return false;
  const { name, figure = "", value = "" } = SETS.exec(order.slice(verb[0].length).trim())?.groups ?? {};
  const field = fieldNamed(name ?? figure);
  if (!field || (!name && field !== "budget" && field !== "timeline")) return false;
  const isList = Array.isArray(amendment.blueprint[field]);
  const [, out] = TAKES_OUT.exec(value) ?? [];
  if (out) return takeOut(amendment, out, isList ? undefined : field);
  const [, entry] = ADDS.exec(value) ?? [];
  if (isList) return entry !== undefined && add(amendment, entry, field);
  return setText(amendment, value, field);
};

/** "… and the timeline to six months", "… and add a blog" */
const NEXT = new RegExp(
  String.raw`(?:,|\s+and|\s+then)+\s+(?:(?=(?:add|include|remove|drop|delete|take out|leave out|${CHANGE_VERBS.source})\b)|(?=(?:the|our) [\w ]{1,20}? to ))`,
  "i",
);

/**
 * A blueprint after what `words` order of it; undefined where any of that may be for something else. `said` is the
 * member's message where that only agrees to them.
 */
export function amended(blueprint: ReplyRecord, words: string, said = words): Amendment | undefined {
  const amendment = amending(blueprint, said);
  const orders = ordersIn(words, said !== words).flatMap((order) =>
    order.split(NEXT).map((each, at) => (at > 0 ? each.replace(/^(?=(?:the|our) )/i, "change ") : each)),
  );
  return orders.length > 0 && orders.every((order) => follow(amendment, order)) ? amendment : undefined;
}

/** The same for whatever the member wants in it: when and how much in their places, all else as it was written. */
export function accepted(blueprint: ReplyRecord, words: string, said = words): Amendment {
  const ordered = amended(blueprint, words, said);
  if (ordered) return ordered;
  const amendment = amending(blueprint, said);
  const [isWhen, isCost] = [isDate(words), isPrice(words, wordsIn(asText(blueprint.objective)))];
  const cost = isWhen || isCost ? costIn(words) : "";
  if (isWhen) put(amendment, "timeline", words, words);
  if (cost) put(amendment, "budget", cost, cost);
  if (!isWhen && !cost) putEntry(amendment, words);
  return amendment;
}

/** Whether words speak of what a blueprint tells: a field of it, a time, a sum, or what is wanted. */
export const speaksOfBrief = (words: string): boolean =>
  saysWhen(words) ||
  costIn(words) !== "" ||
  wholeWords`it | need | want | prefer | rather`.test(words) ||
  FIELDS.some(([, pattern]) => pattern.test(words));

export const isChanged = ({ changed, takenOut }: Amendment): boolean => changed.length + takenOut.length > 0;

export function amendedReply(amendment: Amendment): Reply {
  const { blueprint, changed, takenOut, notes, offers } = amendment;
  const done = [changed.length > 0 && `changed the ${list(changed)}`, ...takenOut.map((what) => `taken ${what}`)];
  const told =
    isChanged(amendment) &&
    `I have ${list(done.filter((each) => each !== false))}, and left everything else as it was.`;
  const lines = [isChanged(amendment) && line("BRIEF", blueprint), offers.length > 0 && nextQuestions(...offers)];
  return { text: [[told, ...notes].filter(Boolean).join(" "), ...lines].filter(Boolean).join("\n") };
}
