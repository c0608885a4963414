import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { BRIEF_MARK } from "../../chat/directives/directiveMarkers";
import { afterClosingFence, emptyFenceStart } from "../../chat/questions/codeFence";
import {
  ANSWER_OPEN,
  ASK_CLOSE,
  ASK_OPEN,
  jsonObjectEnd,
  stripAnswerMarker,
  stripQuestionBlocks,
} from "../../chat/questions/markerBlocks";
import { newRequestId, parseQuestionDirective } from "../../chat/questions/questionDirective";
import { type QuestionCardAsk, REQUEST_ID_RE } from "../../chat/questions/questionRequest";
import { isRecord, parsedJson, type ReplyRecord } from "../../session/requests/replyFields";
import { withoutInternalNames } from "../brief/briefValues";
import { isGreetingOrGeneralCorporateTurn } from "../brief/corporateTurns";
import { mergeReplyBrief, type ReplyBriefOptions } from "../brief/mergeReplyBrief";
import { coerceQuestionCard, questionsToMarkdown } from "./looseQuestionCard";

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

/** A reply as it is being read: each step takes out of the text what it understands. */
interface Reading {
  text: string;
  brief: ReplyRecord | null;
  ask: QuestionCardAsk | null;
  /** The questions of a card that can't be shown as one. */
  questionList: string;
  stage: ParsedCorporateResponse["streamingStage"];
}

/** Bounds for what runs on every piece of a reply that arrives. */
const MAX_BRIEFS = 5;
const JSON_SCAN_LIMIT = 32_000;

const FENCE = "```";
const MARKER = /§[A-Z_]+§/;
const BRIEF_KEYS = ["completeness", "milestones", "architecture", "workflow_stage"];
/** Tells a card or brief that is no valid JSON from other code. */
const MARKUP_KEY = /"(?:questions|free_text_placeholder|indicative_estimate|feasibility_risks|workflow_stage)"/;
const CARD_KEY = /"(?:introduction|questions|question_id|free_text_placeholder)"/;

/** The first whole JSON object at or after a position. */
export function matchJsonObject(text: string, from: number): { text: string; start: number; end: number } | null {
  const start = text.indexOf("{", from);
  const end = jsonObjectEnd(text, start, JSON_SCAN_LIMIT);
  return end < 0 ? null : { text: text.slice(start, end), start, end };
}

/** The text without a piece of mark-up and the fence that the model put around it. */
function withoutPiece(text: string, start: number, end: number): string {
  const from = emptyFenceStart(text, start);
  const isFenced = text.slice(from, end).split(FENCE).length % 2 === 0;
  const to = isFenced ? afterClosingFence(text, end) : end;
  return `${text.slice(0, from).trimEnd()}\n\n${text.slice(to).trimStart()}`.trim();
}

/** The brief as the model may write it: which fields the member typed by hand is not for a reply to say. */
const writtenBrief = (record: ReplyRecord): ReplyRecord => ({ ...record, user_edited_fields: [] });

function takeBriefBlocks(reading: Reading): void {
  for (let count = 1; reading.text.includes(BRIEF_MARK); count++) {
    const { text } = reading;
    const mark = text.indexOf(BRIEF_MARK);
    const inside = mark + BRIEF_MARK.length;
    // A brief that was never finished ends where the next block begins, so that it can't swallow a question card.
    const next = text.slice(inside).search(MARKER);
    const blockEnd = next < 0 ? text.length : inside + next;
    const object = matchJsonObject(text.slice(0, blockEnd), inside);
    if (!object && next < 0) reading.stage = "blueprint";
    const written = count <= MAX_BRIEFS && parsedJson(object?.text);
    if (isRecord(written)) reading.brief = writtenBrief(written);
    reading.text = withoutPiece(text, mark, object?.end ?? blockEnd);
  }
}

function takeQuestions(reading: Reading, card: ReplyRecord): void {
  if (reading.ask) return;
  const request = coerceQuestionCard(card);
  // A card is found again in the stored reply only under an id that the cards' reader accepts.
  const rid = typeof card.rid === "string" && REQUEST_ID_RE.test(card.rid) ? card.rid : newRequestId();
  if (request) reading.ask = { rid, request };
  else reading.questionList ||= questionsToMarkdown(card);
}

function takeCardBlock(reading: Reading, streaming: boolean): void {
  const { text } = reading;
  const open = text.indexOf(ASK_OPEN);
  if (open < 0) return;
  const { visible, request, rid } = parseQuestionDirective(text, { streaming });
  if (request && rid) {
    reading.ask = { rid, request };
    reading.text = visible;
    return;
  }
  const close = text.indexOf(ASK_CLOSE, open);
  if (close < 0 && streaming) reading.stage ??= "questions";
  else {
    const block = text.slice(open + ASK_OPEN.length, close < 0 ? text.length : close);
    const card = parsedJson(matchJsonObject(block, 0)?.text);
    if (isRecord(card)) takeQuestions(reading, card);
  }
  reading.text = stripQuestionBlocks(withoutPiece(text, open, close < 0 ? text.length : close + ASK_CLOSE.length));
}

/** Reads JSON that stands in the text without a marker; false when it is neither card nor brief. */
function takeJson(reading: Reading, json: string): boolean {
  const record = parsedJson(json);
  if (!isRecord(record)) return MARKUP_KEY.test(json);
  if (Array.isArray(record.questions)) takeQuestions(reading, record);
  else if (BRIEF_KEYS.some((key) => key in record)) reading.brief ??= writtenBrief(record);
  else return false;
  return true;
}

function takeFencedJson(reading: Reading): void {
  reading.text = reading.text.replace(/```(?:json)?([\s\S]*?)```/gi, (block: string, inside: string) => {
    const json = inside.trim();
    return json.startsWith("{") && takeJson(reading, json) ? "" : block;
  });
}

/** Follow-up questions and other lines for the interface come last, and are read by others. */
function cutOtherDirectives(reading: Reading): void {
  const start = reading.text.search(MARKER);
  if (start >= 0) reading.text = reading.text.slice(0, start);
}

function takeBareJson(reading: Reading): void {
  const opening = /\{\s*"(title|introduction|questions|workflow_stage)"\s*:/g;
  for (let found = opening.exec(reading.text); found; found = opening.exec(reading.text)) {
    const object = matchJsonObject(reading.text, found.index);
    // Many things have a title. One that breaks off is no use to the member in any case.
    const isMarkup = !object || takeJson(reading, object.text) || found[1] !== "title";
    if (!isMarkup) continue;
    reading.text = withoutPiece(reading.text, found.index, object?.end ?? reading.text.length);
    opening.lastIndex = 0;
  }
}

/** Holds back an ending that is mark-up on its way in, or may become it. */
function cutArrivingMarkup(reading: Reading): void {
  const pieces = reading.text.split(FENCE);
  const openFence = pieces.length % 2 === 0 ? (pieces.at(-1) ?? "") : "";
  if (/^json|\{\s*"(?:title|introduction|questions|workflow_stage)"/i.test(openFence)) {
    reading.stage ??= CARD_KEY.test(openFence) ? "questions" : "blueprint";
    reading.text = pieces.slice(0, -1).join(FENCE);
  }
  const start = reading.text.search(
    /§[A-Z/]*$|\{\s*(?:"\w*)?$|\{\s*"(?:title|introduction|questions|workflow_stage|question_id|free_text_placeholder)"/,
  );
  if (start < 0) return;
  const ending = reading.text.slice(start);
  if (ending.includes("§A") || CARD_KEY.test(ending)) reading.stage ??= "questions";
  else if (/§B|"(?:title|workflow_stage|milestones|architecture)"/.test(ending)) reading.stage ??= "blueprint";
  reading.text = reading.text.slice(0, start);
}

function shownText({ text, ask, questionList }: Reading): string {
  const whole = ask || !questionList ? text : `${text}\n\n${questionList}`;
  const words = withoutInternalNames(whole.replace(/§\/(?:ASK|ANSWER)§/g, ""));
  return words
    .slice(0, emptyFenceStart(words))
    .replace(/\n{3,}/g, "\n\n")
    .trim();
}

/**
 * Parts a reply of the Corporate Desk, whole or still arriving, into its words, the project's brief and a question
 * card. Models wrap both in fences, forget their markers or invent a shape; none of that is shown to the member.
 */
export function parseCorporateResponse(
  reply: string,
  { streaming = false, ...briefOptions }: CorporateReplyOptions = {},
): ParsedCorporateResponse {
  // Briefs have no close marker, but models write one.
  const written = reply.replaceAll("§/BRIEF§", "");
  const text = written.includes(ANSWER_OPEN) ? stripAnswerMarker(written) : written;
  const reading: Reading = { text, brief: null, ask: null, questionList: "", stage: null };
  takeBriefBlocks(reading);
  takeCardBlock(reading, streaming);
  takeFencedJson(reading);
  cutOtherDirectives(reading);
  if (streaming) cutArrivingMarkup(reading);
  else takeBareJson(reading);

  const { userText = "" } = briefOptions;
  const isGeneralTurn = userText.trim() !== "" && isGreetingOrGeneralCorporateTurn(userText);
  return {
    visible: shownText(reading),
    brief: isGeneralTurn ? null : mergeReplyBrief(reading.brief, briefOptions),
    ask: reading.ask,
    streamingStage: streaming ? reading.stage : null,
  };
}
