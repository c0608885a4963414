import { parsedRecord } from "../../session/requests/replyFields";
import { markedPieces } from "../directives/markedPieces";
import { ANSWER_CLOSE, ANSWER_OPEN, stripAnswerMarker } from "./markerBlocks";
import { type QuestionAnswer, type QuestionCardAnswer, type QuestionRequest, validateAnswers } from "./questionRequest";

export const ANSWERS_HEADING = "My answers:";

/** The member's next message when they answer a card: lines to read, then the block that ties them to the card. */
export function answerToText(request: QuestionRequest, answers: readonly QuestionAnswer[], rid: string | null): string {
  const valid = validateAnswers(request, answers);
  const lines = request.questions.map((question, index) => {
    const answer = valid[index];
    const words = [...(answer?.selected_options ?? []), answer?.free_text].filter(Boolean);
    return `- ${question.prompt} → ${words.join("; ")}`;
  });
  const block = `${ANSWER_OPEN}${JSON.stringify({ rid: rid ?? "", answers: valid })}${ANSWER_CLOSE}`;
  return [ANSWERS_HEADING, ...lines, block].join("\n");
}

/** The chosen options at the beginning, which what the member wrote themselves follows. */
function readWords(options: readonly string[], words: string): Omit<QuestionAnswer, "question_id"> {
  const chosen = options
    .filter((option) => words === option || words.startsWith(`${option}; `))
    .reduce((longest, option) => (option.length > longest.length ? option : longest), "");
  if (!chosen) return { selected_options: [], free_text: words };
  const { selected_options, free_text } = readWords(options, words.slice(chosen.length + 2));
  return { selected_options: [chosen, ...selected_options], free_text };
}

/** The answers in the lines to read: a stored message has lost its block. */
export function answersInWords({ questions }: QuestionRequest, text: string): QuestionAnswer[] {
  const starts = questions.map(({ prompt }) => `\n- ${prompt} → `);
  const places = starts.map((start) => text.indexOf(start));
  return questions.map(({ id, options }, index) => {
    const words = text.slice((places[index] ?? 0) + (starts[index] ?? "").length, places[index + 1]);
    return { question_id: id, ...readWords(options, places[index] === -1 ? "" : words) };
  });
}

export function isAnswerTurn(text: string): boolean {
  return text.includes(ANSWER_OPEN);
}

function readAnswer(json: string): QuestionCardAnswer | null {
  const { rid, answers } = parsedRecord(json);
  return typeof rid === "string" && Array.isArray(answers) ? { rid, answers } : null;
}

/** A member message as it reads, and the answer it carries for a card. */
export function parseAnswerMarker(text: string): { text: string; answer: QuestionCardAnswer | null } {
  const answers = markedPieces(text)
    .filter(({ name }) => name === "ANSWER")
    .map(({ json }) => readAnswer(json));
  return { text: stripAnswerMarker(text), answer: answers.find((answer) => answer !== null) ?? null };
}
