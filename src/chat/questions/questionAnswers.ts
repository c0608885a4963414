import { parsedRecord } from "../../session/replyFields";
import { ANSWER_CLOSE, ANSWER_OPEN, findMarkerBlocks, stripAnswerMarker } from "./markerBlocks";
import { type QuestionAnswer, type QuestionCardAnswer, type QuestionRequest, validateAnswers } from "./questionRequest";

/** The member's next message when they answer a card: lines to read, then the block that ties them to the card. */
export function answerToText(request: QuestionRequest, answers: readonly QuestionAnswer[], rid: string | null): string {
  const valid = validateAnswers(request, answers);
  const lines = request.questions.map((question, index) => {
    const answer = valid[index];
    const words = [...(answer?.selected_options ?? []), answer?.free_text].filter(Boolean);
    return `- ${question.prompt} → ${words.join("; ")}`;
  });
  const block = `${ANSWER_OPEN}${JSON.stringify({ rid: rid ?? "", answers: valid })}${ANSWER_CLOSE}`;
  return ["My answers:", ...lines, block].join("\n");
}

export function isAnswerTurn(text: string): boolean {
  return text.includes(ANSWER_OPEN);
}

function readAnswer(json: string | null): QuestionCardAnswer | null {
  const { rid, answers } = parsedRecord(json);
  return typeof rid === "string" && Array.isArray(answers) ? { rid, answers } : null;
}

/** A member message as it reads, and the answer it carries for a card. */
export function parseAnswerMarker(text: string): { text: string; answer: QuestionCardAnswer | null } {
  const answers = findMarkerBlocks(text, ANSWER_OPEN, ANSWER_CLOSE)
    .filter((block) => block.complete)
    .map((block) => readAnswer(block.json));
  return { text: stripAnswerMarker(text), answer: answers.find((answer) => answer !== null) ?? null };
}
