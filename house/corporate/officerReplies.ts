import { jsonObjectEnd } from "../../src/chat/directives/markedPieces";
import { asList, asRecord, asText, parsedJson, type ReplyRecord } from "../../src/session/requests/replyFields";
import { asSent } from "../conversations/concierge/markup";
import { wordsOf } from "../conversations/concierge/question";
import type { Reply } from "../conversations/concierge/replyStream";
import { accepted, amendedReply } from "./blueprintOrders";

/** The blueprint that the page's prompt shows. */
function blueprintIn(system: string): ReplyRecord {
  const start = system.indexOf("{", system.indexOf("blueprint is:"));
  return asRecord(parsedJson(system.slice(start, jsonObjectEnd(system, start, system.length))));
}

/** Gives the blueprint back whole, with what an officer orders, or else with their words among its requirements. */
export const amend = (blueprint: ReplyRecord, words: string): Reply => amendedReply(accepted(blueprint, words));

function advise(blueprint: ReplyRecord): Reply {
  const budget = asText(blueprint.budget);
  return {
    text: [
      budget
        ? `The member spoke of ${budget}; a total close below it leaves room for changes.`
        : "The member has named no budget, so begin with the smallest scope that is of use to them.",
      "Price the design, the delivery and the training as lines of their own.",
      "I would take a third on acceptance, and the rest with the milestones.",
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
