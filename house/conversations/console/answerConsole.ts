import { asRecord, asText, parsedRecord, type ReplyRecord } from "../../../src/session/requests/replyFields";
import { marketTools } from "../../market/marketRoutes";
import type { House } from "../../sessions";
import { composeReply } from "../concierge/composeReply";
import { asSent, withoutCards } from "../concierge/markup";
import { readQuestion, type Speaker } from "../concierge/question";
import type { Reply } from "../concierge/replyStream";
import { aboutView } from "./aboutView";
import { approvalOf, proposeRun } from "./toolRuns";

/** Which tools find the figures that the concierge's page asks for itself. */
const research: Readonly<Record<string, readonly string[]>> = {
  comps: ["market_comps"],
  rents: ["market_rents"],
  comps_and_rents: ["market_comps", "market_rents"],
  trend: ["market_trend"],
};

const found = (name: string, given: ReplyRecord): ReplyRecord => ({
  tool: { name, status: "succeeded", result: marketTools[name]?.(given) },
});

/** The figures that a line of mark-up stands for; most lines stand for none. */
function figuresOf(markup: string): ReplyRecord[] {
  const [, marker, json = ""] = /^§([A-Z_]+)§(.*)/.exec(markup) ?? [];
  const given = parsedRecord(json);
  if (marker === "MARKET_PUBLIC") return [found("market_public", given)];
  return marker === "MARKET" ? (research[asText(given.kind)] ?? []).map((name) => found(name, given)) : [];
}

const cardOf = (event: ReplyRecord) => asRecord(asRecord(event.ui_directive).inline_card);
/** Only the concierge draws these. */
const isFigureCard = (event: ReplyRecord) => asText(cardOf(event).card_type).startsWith("re_");

/** What the concierge would answer, as a console reads it: words and a question card, with figures from tools. */
function plainly({ text, events = [], closing = [] }: Reply): Reply {
  const lines = text.split("\n");
  const isMarkup = (line: string) => /^§(?!ASK§)/.test(line);
  const isBrief = lines.some((line) => line.startsWith("§BRIEF§"));
  const words = isBrief
    ? "Such a project begins in the concierge, which writes its brief with you. Tell it there what you have told me."
    : lines.filter((line) => !isMarkup(line)).join("\n");
  const shown = closing.filter((event) => !isFigureCard(event));
  // The card of a sale is the concierge's own.
  const isCardless = closing.length > 0 && !shown.some((event) => cardOf(event).card_type);
  return {
    text: isCardless ? withoutCards(words) : words,
    events: [...events, ...lines.filter(isMarkup).flatMap(figuresOf)],
    closing: shown,
  };
}

/** Answers the console, which stands under one of the page's views and says which. */
export function answerConsole(house: House, speaker: Speaker, request: ReplyRecord): Reply {
  const { store } = house;
  const question = readQuestion(store, speaker, request);
  const proposed =
    request.tools === true && proposeRun(house, speaker.seat, asText(request.conversation_id), question.words);
  if (proposed) {
    const { text, run } = proposed;
    return { text, events: run && [{ approval: approvalOf(run) }] };
  }
  const view = asText(asRecord(request.context).module).toLowerCase();
  const here = aboutView(view, question);
  return plainly(here ? { ...here, text: asSent(here.text) } : composeReply(store, speaker, request));
}
