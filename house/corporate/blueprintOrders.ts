import { ordersIn } from "../../src/chat/intents/ownOrders";
import { asksToChangeBriefField, BRIEF_FIELD_CHANGE_PATTERNS } from "../../src/corporate/brief/corporateTurns";
import { asList, asRecord, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { line, replyText } from "../conversations/concierge/markup";
import { list } from "../conversations/concierge/question";
import type { Reply } from "../conversations/concierge/replyStream";
import { costIn, dateIn, estimateFor, isDate, isPrice, OF_PROJECT, termOrdered } from "./projectTerms";

/** A blueprint as a message changes it, with what the member reads of that. */
export interface Amendment {
  blueprint: ReplyRecord;
  /** The member's message. */
  said: string;
  /** What is being followed of it. */
  order: string;
  done: string[];
  notes: string[];
}

const LISTS = "confirmed_requirements services deliverables assumptions unanswered_questions milestones".split(" ");
const spelt = (field: string) => field.replaceAll("_", " ");
const bare = (words: string) => words.replace(/^(?:an?|the|our) /i, "");

/** The field that words name and nothing else: "the overall scope", "a milestone". "My name" is no project's. */
const fieldNamed = (words: string): string | undefined =>
  Object.entries(BRIEF_FIELD_CHANGE_PATTERNS).find(([field, { source }]) => {
    const names = `(?:${spelt(field)}|${source})`.replace(/s(?=[|)])/g, "s?");
    return new RegExp(`^${OF_PROJECT}${names}$`, "i").test(words);
  })?.[0];

/**
 * Puts a value into a field. The page keeps what was typed by hand, and what a reply would empty, unless the message asks
 * to change that very field.
 */
function put(amendment: Amendment, field: string, value: unknown, done = `changed the ${spelt(field)}`): true {
  const { blueprint, said, order, notes } = amendment;
  const isEmpty = !asText(value) && asList(value).length === 0;
  if ((isEmpty || asList(blueprint.user_edited_fields).includes(field)) && !asksToChangeBriefField(said, field)) {
    notes.push(`“Update the ${spelt(field)}: ${order}” changes what you have there.`);
    return true;
  }
  amendment.blueprint = { ...blueprint, [field]: value };
  if (field === "budget" && blueprint.indicative_estimate) {
    amendment.blueprint.indicative_estimate = estimateFor(asText(value));
  }
  amendment.done.push(done);
  return true;
}

/** Puts a date, a sum or both in their places. */
function putTerm(amendment: Amendment, term: string): true {
  if (isDate(term)) put(amendment, "timeline", dateIn(term));
  if (costIn(term)) put(amendment, "budget", costIn(term));
  return true;
}

function putEntry(amendment: Amendment, entry: string, field = "confirmed_requirements"): true {
  const title = entry.charAt(0).toUpperCase() + entry.slice(1);
  const milestone = { phase: "Delivery", title, timeline: "To be agreed", deliverable: title, status: "pending" };
  const entries = new Set([...asList(amendment.blueprint[field]), field === "milestones" ? milestone : title]);
  return put(amendment, field, [...entries]);
}

/** "Add me to your list", "add it", "add lunch tomorrow": these are for others. */
const FOR_OTHERS = /^(?:me|us|him|her|them|it|this|that|these|those|more$)\b|\b(?:\w+day|tomorrow|tonight|later)\b/i;

/** "A chat", "a milestone: train the team", "training to the deliverables", "a chat to the website" */
function add(amendment: Amendment, what: string): boolean {
  const [, begun = "", told = ""] = /^([^:]+):\s*(.+)$/s.exec(what) ?? [];
  const [, added = "", place = ""] = /^(.+) to (.+)$/s.exec(what) ?? [];
  const field = fieldNamed(begun) ?? fieldNamed(place);
  const isOfProject = asText(amendment.blueprint.objective).includes(place.split(" ").at(-1) ?? "");
  const isOther = field ? !LISTS.includes(field) : FOR_OTHERS.test(what) || !isOfProject;
  return !isOther && putEntry(amendment, bare(field ? (fieldNamed(begun) ? told : added) : what), field);
}

const SMALL = /\b(?:the|an?|our|my|this|that|it|from|of|for|in|on|to|and|out)\b/gi;
const ENDS = /s?[^\p{L}\p{N}]+|s$/u;
const stemsOf = (text: string) => text.toLowerCase().replace(SMALL, " ").split(ENDS).filter(Boolean);
const hasAll = (words: readonly string[], sought: readonly string[]) =>
  sought.length > 0 && sought.every((word) => words.includes(word));
const nameOf = (entry: unknown) => (typeof entry === "string" ? entry : asText(asRecord(entry).title));

/** Takes out a text that is named, else the shortest entry with all these words, or all entries that they name. */
function remove(amendment: Amendment, what: string): true {
  const text = fieldNamed(what) ?? "";
  if (text && !LISTS.includes(text)) return put(amendment, text, "", `taken the ${spelt(text)} out`);
  for (const field of LISTS) {
    const entries = asList(amendment.blueprint[field]);
    const sought = stemsOf(what).filter((word) => !stemsOf(`${spelt(field)} phase`).includes(word));
    const having = entries.filter((entry) =>
      hasAll(stemsOf(`${asText(asRecord(entry).phase)} ${nameOf(entry)}`), sought),
    );
    const [nearest] = having.sort((one, other) => nameOf(one).length - nameOf(other).length);
    const gone = entries.filter((entry) => (nearest ? entry === nearest : hasAll(sought, stemsOf(nameOf(entry)))));
    const names = list(gone.map((entry) => `“${nameOf(entry)}”`));
    const left = entries.filter((entry) => !gone.includes(entry));
    if (names) return put(amendment, field, left, `taken ${names} out of the ${spelt(field)}`);
  }
  amendment.notes.push(`No entry has “${bare(what)}” in it.`);
  return true;
}

/** "Change the title to …", "call it MediCore"; but "make the title shorter" names no value. */
function set(amendment: Amendment): boolean {
  const change = amendment.order.replace(/^(?:(?:call|name) it(?= ["“A-Z])|rename it to)/, "make the title to");
  const [, name = "", value = ""] =
    /^(?:make|change|update|set|replace|rename) (.+?)(?: from .+)?(?: to| with|:|(?= ["“A-Z])) (?!include |something )(.+)$/s.exec(
      change,
    ) ?? [];
  const field = fieldNamed(name);
  if (!field || [...LISTS, "budget", "timeline"].includes(field)) return false;
  return put(amendment, field, value.replace(/^["“'‘](.+)["”'’]$/, "$1"));
}

/** Follows one order; false where that may be meant for something else. */
function follow(amendment: Amendment, order: string): boolean {
  amendment.order = order;
  const [, added] = /^(?:add|include) (.+)$/s.exec(order) ?? [];
  if (added) return add(amendment, added);
  const [, gone] = /^(?:remove|drop|delete|take out|leave out) (.+)$/s.exec(order) ?? [];
  if (gone) return remove(amendment, gone);
  const term = termOrdered(order);
  return term ? putTerm(amendment, term) : set(amendment);
}

const VERBS = "(?:add|include|remove|drop|delete|change|make|set) ";
const NEXT = new RegExp(`,? and (?=${VERBS})`, "i");
/** "… and the timeline to six months" */
const ALSO_CHANGES = / and (?=(?:the|our) [\w ]{1,20}? to )/gi;
/** So the House tells members to change what they have typed. */
const SURE = new RegExp(`^update the [\\w ]+: (?=${VERBS})`, "i");

/**
 * A blueprint after what `words` order of it; undefined where any of that may be for something else. `said` is the
 * member's message where that only agrees to them.
 */
export function amended(blueprint: ReplyRecord, words: string, said = words): Amendment | undefined {
  // "Include the VAT?" asks, and "can you include it?" orders.
  if (/\?\s*$/.test(words) && !/\b(?:can|could|will|would)\b/i.test(words)) return undefined;
  const amendment = { blueprint, said, order: "", done: [], notes: [] };
  const orders = ordersIn(words.replace(SURE, ""), said !== words).flatMap((order) =>
    order
      .replace(ALSO_CHANGES, " and change ")
      .split(NEXT)
      .map((each) => each.charAt(0).toLowerCase() + each.slice(1)),
  );
  return orders.length > 0 && orders.every((order) => follow(amendment, order)) ? amendment : undefined;
}

/** The same for whatever the member wants in it: when and how much in their places, all else as it was written. */
export function accepted(blueprint: ReplyRecord, words: string, said = words): Amendment {
  const ordered = amended(blueprint, words, said);
  if (ordered) return ordered;
  const [term = words] = ordersIn(words, false);
  const isTerm = isDate(term) || isPrice(term, asText(blueprint.objective));
  const amendment = { blueprint, said, order: isTerm ? `make it ${term}` : `add ${words}`, done: [], notes: [] };
  if (isTerm) putTerm(amendment, term);
  else putEntry(amendment, words);
  return amendment;
}

export function amendedReply({ blueprint, done, notes }: Amendment): Reply {
  if (done.length === 0) return { text: ["I have left everything as it was.", ...notes].join(" ") };
  const told = `I have ${list(done).replace(/(?<=changed .*)changed /g, "")}, and left everything else as it was.`;
  return { text: replyText([told, ...notes].join(" "), line("BRIEF", blueprint)) };
}
