import { jsonObjectEnd } from "../../src/chat/questions/markerBlocks";
import { BRIEF_FIELD_CHANGE_PATTERNS } from "../../src/corporate/brief/corporateTurns";
import { asList, asRecord, asText, parsedJson, type ReplyRecord } from "../../src/session/requests/replyFields";
import { line, replyText } from "../conversations/concierge/markup";
import { wordsOf } from "../conversations/concierge/question";
import type { Reply } from "../conversations/concierge/replyStream";

/** The blueprint that the page's prompt shows. */
function blueprintIn(system: string): ReplyRecord {
  const start = system.indexOf("{", system.indexOf("blueprint is:"));
  return asRecord(parsedJson(system.slice(start, jsonObjectEnd(system, start, system.length))));
}

const TAKEN_OUT = /\b(?:remove|drop|delete|take out|leave out|without)\b/i;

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

function changed(field: string, before: unknown, words: string, about?: RegExp): unknown {
  const value = valueIn(words, about);
  if (!Array.isArray(before)) return TAKEN_OUT.test(words) ? "" : value;
  const nameOf = (entry: unknown) => (typeof entry === "string" ? entry : asText(asRecord(entry).title));
  if (TAKEN_OUT.test(words)) {
    return before.filter((entry) => !words.toLowerCase().includes(nameOf(entry).toLowerCase()));
  }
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
  const field = first?.[0] ?? "confirmed_requirements";
  const amended = { ...blueprint, [field]: changed(field, blueprint[field], words, first?.[1]) };
  const about = field.replaceAll("_", " ");
  return {
    text: replyText(`I have changed the ${about}, and left everything else as it was.`, line("BRIEF", amended)),
  };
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
  return /\bis pricing\b/.test(system) ? advise(blueprint) : amend(blueprint, wordsOf(asList(given.messages).at(-1)));
}
