import { spacedWords } from "../../src/chat/intents/listingMatches";
import { ordersIn } from "../../src/chat/intents/ownOrders";
import { asksToChangeBriefField, BRIEF_FIELD_CHANGE_PATTERNS } from "../../src/corporate/brief/corporateTurns";
import { asList, asRecord, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { line, replyText } from "../conversations/concierge/markup";
import { list } from "../conversations/concierge/question";
import type { Reply } from "../conversations/concierge/replyStream";
import { termsIn } from "./projectTerms";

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

/** How members name what is their project's. */
const OWN = "(?:(?:an?|the|our|this|its|my(?! name)) )?(?:(?:new|project|target|total|overall) )?";
const FIELDS = Object.entries(BRIEF_FIELD_CHANGE_PATTERNS);

/** The field that words name and nothing else: "the overall scope", "a milestone". */
function fieldNamed(words: string): string | undefined {
  const name = words.replace(new RegExp(`^${OWN}`, "i"), "");
  return FIELDS.find(([, names]) => [name, `${name}s`].some((each) => names.exec(each)?.[0] === each))?.[0];
}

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
  amendment.done.push(done);
  return true;
}

function putEntry(amendment: Amendment, entry: string, field = "confirmed_requirements"): true {
  const title = entry.charAt(0).toUpperCase() + entry.slice(1);
  const entries = new Set([...asList(amendment.blueprint[field]), field === "milestones" ? { title } : title]);
  return put(amendment, field, [...entries]);
}

/** "Add me to your list", "add it", "add lunch tomorrow": these are for others. */
const FOR_OTHERS = /^(?:me|us|him|her|them|it|this|that|these|those|more$)\b|\b(?:\w+day|tomorrow|tonight|later)\b/i;

/** "A chat", "a milestone: train the team", "training to the deliverables" */
function add(amendment: Amendment, what: string): boolean {
  const [entry = "", place] = what.includes(": ") ? what.split(": ").reverse() : what.split(" to ");
  const field = place ? fieldNamed(place) : "confirmed_requirements";
  return LISTS.includes(field ?? "") && !FOR_OTHERS.test(what) && putEntry(amendment, bare(entry), field);
}

/** None of these is in an entry's name: "the first milestone", "the design phase". */
const BESIDE_NAME =
  /\b(?:first|second|third|last|requirement|service|deliverable|assumption|question|milestone|phase)s?\b| from .+/gi;
const nameOf = (entry: unknown) => (typeof entry === "string" ? entry : asText(asRecord(entry).title));

/** Takes out a text that is named, else the shortest entry with these words. */
function remove(amendment: Amendment, what: string): true {
  const text = fieldNamed(what) ?? "";
  if (text && !LISTS.includes(text)) return put(amendment, text, "", `taken the ${spelt(text)} out`);
  const sought = spacedWords(bare(what).replace(BESIDE_NAME, "").toLowerCase());
  const isSought = (entry: unknown) =>
    spacedWords(`${asText(asRecord(entry).phase)} ${nameOf(entry)}`.toLowerCase()).includes(sought);
  for (const field of LISTS) {
    const entries = asList(amendment.blueprint[field]);
    const [gone] = entries.filter(isSought).sort((one, other) => nameOf(one).length - nameOf(other).length);
    const left = entries.filter((entry) => entry !== gone);
    if (gone) return put(amendment, field, left, `taken “${nameOf(gone)}” out of the ${spelt(field)}`);
  }
  amendment.notes.push(`No entry has “${bare(what)}” in it.`);
  return true;
}

const NAMES = FIELDS.map(([, { source }]) => source).join("|");
const SETS = new RegExp(
  String.raw`^(?:make|set|put|\w+(?=.* to )) (it|${OWN}(?:${NAMES}))(?: from .+(?= to ))?( to|:)? (.+)$`,
  "is",
);

/** "Change the title to …", "call it MediCore", "make it six months"; but "make the title shorter" names no value. */
function set(amendment: Amendment): boolean {
  const order = amendment.order.replace(/^(?:call|rename) (?:it|(?:the|this|our|my) project)\b/, "set the title");
  const [, name = "", to, value = ""] = SETS.exec(order) ?? [];
  const field = fieldNamed(name) ?? "timeline";
  if (/^(?:timeline|budget|indicative_estimate)$/.test(field)) {
    const terms = termsIn(value, asText(amendment.blueprint.objective));
    return terms.length > 0 && terms.every(([term, told]) => put(amendment, term, told));
  }
  const isNamed = to ? !/^(?:include|something) /.test(value) : /^["“A-Z]/.test(value);
  // "Explain the scope to my team" doesn't change it.
  if (!isNamed || LISTS.includes(field) || !asksToChangeBriefField(order, field)) return false;
  return put(amendment, field, value.replace(/^["“'‘](.+)["”'’]$/, "$1"));
}

/** Follows one order; false where that may be meant for something else. */
function follow(amendment: Amendment, order: string): boolean {
  amendment.order = order;
  const [, added] = /^(?:add|include) (.+)$/s.exec(order) ?? [];
  const [, gone] = /^(?:remove|drop|delete|take out|leave out) (.+)$/s.exec(order) ?? [];
  if (gone) return gone.split(" and ").every((each) => remove(amendment, each));
  return added ? add(amendment, added) : set(amendment);
}

const NEXT = /(?:,? and|,) (?=(?:add|include|remove|drop|delete|change|make|set) )/i;
/** So the House tells members to change what they have typed. */
const SURE = /^update the [\w ]+: /i;
/** "Make it 180,000 instead" orders no more than without it; "a shop instead of the blog" does. */
const INSTEAD = /\s*\binstead\b(?! of\b)/gi;

/**
 * A blueprint after what `words` order of it; undefined where any of that may be for something else. `said` is the
 * member's message where that only agrees to them.
 */
export function amended(blueprint: ReplyRecord, words: string, said = words): Amendment | undefined {
  // "Include the VAT?" asks, and "can you include it?" orders.
  if (/\?\s*$/.test(words) && !/\b(?:can|could|will|would)\b/i.test(words)) return undefined;
  const amendment = { blueprint, said, order: "", done: [], notes: [] };
  const orders = ordersIn(words.replace(SURE, "").replace(INSTEAD, ""), said !== words).flatMap((order) =>
    order
      .replace(/ and (?=(?:the|our) [\w ]{1,20}? to )/gi, " and change ")
      .split(NEXT)
      .map((each) => each.charAt(0).toLowerCase() + each.slice(1)),
  );
  return orders.length > 0 && orders.every((order) => follow(amendment, order)) ? amendment : undefined;
}

/** The same for all that the member wants in it: when and how much in their places, all else as it was written. */
export function accepted(blueprint: ReplyRecord, said: string, wanted = [said]): Amendment {
  const all: Amendment = { blueprint, said, order: "", done: [], notes: [] };
  for (const words of wanted) {
    const terms = ordersIn(words, false).join(", ");
    const ordered = amended(all.blueprint, words, said) ?? amended(all.blueprint, `make it ${terms}`, said);
    all.blueprint = ordered?.blueprint ?? all.blueprint;
    all.done.push(...(ordered?.done ?? []));
    all.notes.push(...(ordered?.notes ?? []));
    all.order = `add ${words}`;
    if (!ordered) putEntry(all, words);
  }
  return all;
}

export function amendedReply({ blueprint, done, notes }: Amendment): Reply {
  if (done.length === 0) return { text: ["I have left everything as it was.", ...notes].join(" ") };
  const told = `I have ${list([...new Set(done)])}, and left everything else as it was.`;
  return { text: replyText([told, ...notes].join(" "), line("BRIEF", blueprint)) };
}
