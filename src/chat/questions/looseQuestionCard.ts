import { asList, asRecord, firstGiven, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { clippedText, plainText } from "../directives/payloadFields";
import { type Question, type QuestionRequest, validateRequest } from "./questionRequest";

const DEFAULT_INTRODUCTION = "To tailor this properly, please confirm a few key parameters:";
const BLANK_INTRODUCTION = "Please confirm the following parameters:";
const DEFAULT_PLACEHOLDER = "Add specifics or type your own preference (optional)";

function promptOf(question: unknown): string {
  return plainText(firstGiven(asRecord(question), "prompt", "question", "label", "title")).trim();
}

function optionsOf(question: unknown): string[] {
  const { options, choices } = asRecord(question);
  return asList(options ?? choices)
    .map((option) => plainText(isRecord(option) ? firstGiven(option, "label", "value", "title") : option).trim())
    .filter(Boolean);
}

/** Models also write the only question without the card around it. */
function questionsOf(card: unknown): unknown[] {
  return asList(asRecord(card).questions ?? (promptOf(card) && [card]));
}

/** An id that a card accepts and no question before this one has. */
function questionId(question: ReplyRecord, position: number, taken: readonly string[]): string {
  const written = plainText(firstGiven(question, "id", "question_id"))
    .toLowerCase()
    .replace(/[^a-z0-9_]+/g, "_")
    .replace(/^_+|_+$/g, "");
  const id = (/^[a-z]/.test(written) ? written : `q_${written || position}`).slice(0, 36);
  let free = id;
  for (let number = position; taken.includes(free); number++) free = `${id.slice(0, 33)}_${number}`;
  return free;
}

function validCard(value: unknown): QuestionRequest | null {
  try {
    return validateRequest(value);
  } catch {
    return null;
  }
}

/** The card that a reply brings, also in a shape of the model's own; null when no question of it can be asked. */
export function readQuestionCard(value: unknown): QuestionRequest | null {
  return validCard(value) ?? validCard(coercedCard(value));
}

function coercedCard(value: unknown): QuestionRequest {
  const card = asRecord(value);
  const questions: Question[] = [];
  for (const [index, question] of questionsOf(value).entries()) {
    if (!isRecord(question) || questions.length === 3) continue;
    const prompt = promptOf(question).slice(0, 240);
    const options = [...new Set(optionsOf(question).map((option) => option.slice(0, 120)))].slice(0, 4);
    if (!prompt || options.length < 2) continue;
    const taken = questions.map(({ id }) => id);
    questions.push({
      id: questionId(question, index + 1, taken),
      prompt,
      options,
      mode:
        question.mode === "multi" || question.mode === "multiple" || question.multi === true ? "multiple" : "single",
      free_text_placeholder:
        clippedText(firstGiven(question, "free_text_placeholder", "placeholder"), 140) || DEFAULT_PLACEHOLDER,
    });
  }
  const introduction = clippedText(firstGiven(card, "introduction", "intro") ?? DEFAULT_INTRODUCTION, 280);
  return { introduction: introduction || BLANK_INTRODUCTION, questions };
}

/** The questions of a card that can't be shown as one, as a list in the reply's text. */
export function questionsToMarkdown(value: unknown): string {
  const questions = questionsOf(value);
  if (questions.length === 0) return "";
  const lines = questions.slice(0, 4).flatMap((question, index) => {
    const prompt = promptOf(question);
    const options = optionsOf(question).slice(0, 5);
    return prompt ? [`${index + 1}. **${prompt}**`, ...options.map((option) => `   - ${option}`)] : [];
  });
  return [plainText(asRecord(value).introduction).trim(), "", ...lines].join("\n").trim();
}
