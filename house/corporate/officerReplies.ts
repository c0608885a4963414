import { jsonObjectEnd } from "../../src/chat/questions/markerBlocks";
import { asksToChangeBriefField, BRIEF_FIELD_CHANGE_PATTERNS } from "../../src/corporate/brief/corporateTurns";
import { asList, asRecord, asText, parsedJson, type ReplyRecord } from "../../src/session/requests/replyFields";
import { asSent, line, replyText } from "../conversations/concierge/markup";
import { list, wordsOf } from "../conversations/concierge/question";
import type { Reply } from "../conversations/concierge/replyStream";

/** The blueprint that the page's prompt shows. */
function blueprintIn(system: string): ReplyRecord {
  const start = system.indexOf("{", system.indexOf("blueprint is:"));
  return asRecord(parsedJson(system.slice(start, jsonObjectEnd(system, start, system.length))));
}

const TAKEN_OUT = /\b(?:remove|drop|delete|take out|leave out|without)\b(.*)/i;
const SMALL = /\b(?:the|an?|our|my|this|that|it|from|of|for|in|on|to|and|please)\b/gi;

const wordsIn = (text: string) =>
  text
    .toLowerCase()
    .replace(SMALL, " ")
    .match(/[\p{L}\p{N}]+/gu) ?? [];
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

/** What a sentence puts in place: "nine months" of "Make the timeline nine months". */
function valueIn(words: string, about: RegExp | undefined): string {
  const sentence = words.trim().replace(/[.!]$/, "");
  const [named = ""] = (about && sentence.match(about)) ?? [];
  const behind = named && sentence.slice(sentence.indexOf(named) + named.length);
  const found =
    /[“"]([^”"]+)[”"]/.exec(sentence) ??
    /:\s*(.+)$/.exec(sentence) ??
    /\badd (.+?)(?: (?:to|as|under|among) (?:the |a |an )?[\w ]+)?$/i.exec(sentence) ??
    / (?:to|by|with) (.+)$/i.exec(sentence) ??
    /^\s*(?:at|is|be|becomes?|should be)?\s*(\S.*)$/.exec(behind);
  return found?.[1]?.replace(/^(?:an?|the) /i, "") ?? sentence;
}

const spelt = (field: string) => field.replaceAll("_", " ");

const withChange = (blueprint: ReplyRecord, field: string, value: unknown, done: string): Reply => ({
  text: replyText(
    `I have ${done}, and left everything else as it was.`,
    line("BRIEF", { ...blueprint, [field]: value }),
  ),
});

/** Takes an entry out of the list that is named, or of the first that has it; a text goes whole. */
function takeOut(blueprint: ReplyRecord, words: string, gone: string, [named, about]: [string?, RegExp?] = []): Reply {
  // The page keeps what a reply would empty, and what was typed by hand, unless the words ask for that very field.
  const without = (field: string, left: string | unknown[], what: string, done: string): Reply => {
    const isKept = left.length === 0 || asList(blueprint.user_edited_fields).includes(field);
    if (!isKept || asksToChangeBriefField(words, field)) return withChange(blueprint, field, left, done);
    const order = words.trim().replace(/[.!]$/, "");
    const change = `Update the ${spelt(field)}: ${order.charAt(0).toLowerCase()}${order.slice(1)}`;
    return { text: `To be sure that ${what} goes, write “${change}”.` };
  };
  const isText = named !== undefined && !Array.isArray(blueprint[named]);
  const clear = (field: string) => without(field, "", `the ${spelt(field)}`, `taken the ${spelt(field)} out`);
  const beside = wordsIn(about ? gone.replace(about, " ") : gone);
  if (isText && beside.length === 0) return clear(named);
  const lists = named && !isText ? [named] : ["confirmed_requirements", ...Object.keys(BRIEF_FIELD_CHANGE_PATTERNS)];
  for (const field of lists) {
    const entries = asList(blueprint[field]);
    const found = namedIn(entries, gone, isText ? wordsIn(gone) : beside);
    const what = list(found.map((entry) => `“${nameOf(entry)}”`));
    const left = entries.filter((entry) => !found.includes(entry));
    if (what) return without(field, left, what, `taken ${what} out of the ${spelt(field)}`);
  }
  if (isText) return clear(named);
  return { text: `No entry has “${beside.join(" ")}” in it, so I have left everything as it was.` };
}

function changed(field: string, before: unknown, words: string, about?: RegExp): unknown {
  const value = valueIn(words, about);
  if (!Array.isArray(before)) return value;
  const title = value.charAt(0).toUpperCase() + value.slice(1);
  const milestone = { phase: "Delivery", title, timeline: "To be agreed", deliverable: title, status: "pending" };
  return [...before, field === "milestones" ? milestone : title];
}

/** Gives the blueprint back whole, with the one change that was asked for. */
export function amend(blueprint: ReplyRecord, words: string): Reply {
  const spoken = words.replace(/\b(milestone|phase|service|deliverable|requirement|assumption)\b/gi, "$1s");
  const named = Object.entries(BRIEF_FIELD_CHANGE_PATTERNS).filter(([, pattern]) => pattern.test(spoken));
  // "Add a milestone: train the team" speaks of the milestone first.
  const [first] = named.sort(([, one], [, other]) => spoken.search(one) - spoken.search(other));
  const [, gone] = TAKEN_OUT.exec(spoken) ?? [];
  if (gone !== undefined) return takeOut(blueprint, words, gone, first);
  const field = first?.[0] ?? "confirmed_requirements";
  return withChange(
    blueprint,
    field,
    changed(field, blueprint[field], words, first?.[1]),
    `changed the ${spelt(field)}`,
  );
}

function advise(blueprint: ReplyRecord): Reply {
  const budget = asText(blueprint.budget);
  const phases = asList(blueprint.milestones).length;
  const rest = phases > 0 ? `and the rest in ${phases} parts, one with each milestone` : "and the rest on handover";
  return {
    text: [
      budget
        ? `The member spoke of ${budget}; a total close below it leaves room for changes.`
        : "The member has named no budget, so begin with the smallest scope that is of use to them.",
      `Price the design, the delivery and the training as lines of their own. I would take a third on acceptance, ${rest}.`,
      "You set every figure in the form.",
    ].join(" "),
  };
}

/** What an officer of the House hears while they amend a member's project or price it. */
export function answerOfficer(given: ReplyRecord): Reply {
  const system = asText(given.system);
  const blueprint = blueprintIn(system);
  const isPricing = /\bis pricing\b/.test(system);
  const { text } = isPricing ? advise(blueprint) : amend(blueprint, wordsOf(asList(given.messages).at(-1)));
  return { text: asSent(text) };
}
