import { type CorporateBrief, wordsToChange } from "../../chat/corporatePrompts/corporateBrief";
import { jsonObjectEnd, markedPieces, readPayload } from "../../chat/directives/markedPieces";
import { parseQuestionDirective } from "../../chat/questions/questionDirective";
import type { QuestionCardAsk } from "../../chat/questions/questionRequest";
import { isRecord, parsedJson } from "../../session/requests/replyFields";
import { withoutInternalNames } from "../brief/briefValues";
import { isGreetingOrGeneralCorporateTurn } from "../brief/corporateTurns";
import { fieldsHeldBack, joinedBriefs, mergeReplyBrief, type ReplyBriefOptions } from "../brief/mergeReplyBrief";

interface CorporateReplyOptions extends ReplyBriefOptions {
  /** While the reply still arrives: what may become mark-up is held back. */
  streaming?: boolean;
}

export interface ParsedCorporateResponse {
  /** What the member reads, and what is kept as the message's text. */
  visible: string;
  brief: CorporateBrief | null;
  ask: QuestionCardAsk | null;
  /** What the model is writing out of sight; null once the reply is complete. */
  streamingStage: "questions" | "blueprint" | null;
}

const BRIEF_KEYS = ["completeness", "milestones", "architecture", "workflow_stage"];
const CARD_KEY = /"(?:introduction|questions|question_id|free_text_placeholder)"/;
/** Tells a card or brief that is no valid JSON from other code. */
const MARKUP_KEY = /"(?:questions|free_text_placeholder|indicative_estimate|feasibility_risks|workflow_stage)"/;
/** What is hidden, and not read. */
const UNREAD = "JSON";

/** The mark that an object lacks; null for one that is no mark-up. Read to the letter: a quoted letter gives no orders. */
function missingMark(json: string, isArriving: boolean): "ASK" | "BRIEF" | typeof UNREAD | null {
  const value = parsedJson(json);
  if (isRecord(value)) {
    if (Array.isArray(value.questions)) return "ASK";
    return BRIEF_KEYS.some((key) => key in value) ? "BRIEF" : null;
  }
  if (!isArriving) return MARKUP_KEY.test(json) ? UNREAD : null;
  if (CARD_KEY.test(json)) return "ASK";
  return /"\w+"/.test(json) ? "BRIEF" : UNREAD;
}

/** Models forget the marks: they are put back. */
function withMarks(reply: string, streaming: boolean): string {
  const pieces = markedPieces(reply);
  const opening = streaming ? /\{\s*(?:"|$)/g : /\{\s*"/g;
  let marked = "";
  let from = 0;
  for (let found = opening.exec(reply); found; found = opening.exec(reply)) {
    const start = found.index;
    const around = pieces.find((piece) => piece.start < start && start < piece.end);
    const closes = around?.end ?? jsonObjectEnd(reply, start);
    const end = closes < 0 ? reply.length : closes;
    const mark = around ? null : missingMark(reply.slice(start, end), streaming && closes < 0);
    if (mark) {
      marked += `${reply.slice(from, start)}§${pieces.some(({ name, json }) => json && name === mark) ? UNREAD : mark}§`;
      from = start;
    }
    opening.lastIndex = end;
  }
  return marked + reply.slice(from);
}

/** The words above it may say that the fields have changed. */
function heldBackNote(fields: readonly string[]): string {
  const words = fields.map((field) => `“${wordsToChange(field)}”`).join(", ");
  return words && `· What you typed by hand has not changed. To change it, write: ${words}.`;
}

/**
 * Parts a reply of the Corporate Desk, whole or still arriving, into its words, the project's brief and a question
 * card.
 */
export function parseCorporateResponse(
  reply: string,
  { streaming = false, ...briefOptions }: CorporateReplyOptions = {},
): ParsedCorporateResponse {
  const marked = withMarks(reply, streaming);
  const { visible, request, rid } = parseQuestionDirective(marked, { streaming });
  const pieces = markedPieces(marked);
  const last = pieces.at(-1);
  const stage = last?.name === "BRIEF" ? "blueprint" : last?.name === "ASK" ? "questions" : null;
  const { userText = "" } = briefOptions;
  const isGeneralTurn = userText.trim() !== "" && isGreetingOrGeneralCorporateTurn(userText);
  const written = streaming || isGeneralTurn ? [] : pieces.filter(({ name }) => name === "BRIEF").map(readPayload);
  // Which fields the member typed by hand is not for a reply to say.
  const joined = { ...joinedBriefs(written.filter(isRecord)), user_edited_fields: [] };
  const brief = written.some(isRecord) ? mergeReplyBrief(joined, briefOptions) : null;
  const heldBack = brief ? fieldsHeldBack(joined, brief, briefOptions) : [];
  return {
    visible: [withoutInternalNames(visible).replace(/\n{3,}/g, "\n\n"), heldBackNote(heldBack)]
      .filter(Boolean)
      .join("\n\n"),
    brief,
    ask: request && rid ? { rid, request } : null,
    streamingStage: streaming && last?.isArriving ? stage : null,
  };
}
