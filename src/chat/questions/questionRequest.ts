import { asRecord } from "../../session/requests/replyFields";

/** Lengths count the text as it came, untrimmed. */
export const QUESTION_LIMITS = Object.freeze({
  maxQuestions: 3,
  minOptions: 2,
  maxOptions: 4,
  introduction: 500,
  prompt: 500,
  option: 150,
  placeholder: 150,
  freeText: 2000,
});

export const QUESTION_ID_RE = /^[a-z][a-z0-9_]{0,39}$/;
export const REQUEST_ID_RE = /^[A-Za-z0-9_-]{4,40}$/;

export interface Question {
  id: string;
  prompt: string;
  options: string[];
  mode: "single" | "multiple";
  free_text_placeholder: string;
}

/** What a question card asks. */
export interface QuestionRequest {
  introduction: string;
  questions: Question[];
}

export interface QuestionAnswer {
  question_id: string;
  selected_options: string[];
  free_text: string;
}

/** The card of a House message. */
export interface QuestionCardAsk {
  rid: string;
  request: QuestionRequest;
}

/** The answer that a member message carries; checked only against the card it belongs to. */
export interface QuestionCardAnswer {
  rid: string;
  answers: unknown[];
}

function isBoundedText(value: unknown, limit: number): value is string {
  return typeof value === "string" && value.trim() !== "" && value.length <= limit;
}

function isDistinct(values: readonly unknown[]): boolean {
  return new Set(values).size === values.length;
}

function isOptionList(value: unknown): value is string[] {
  return (
    Array.isArray(value) &&
    value.length >= QUESTION_LIMITS.minOptions &&
    value.length <= QUESTION_LIMITS.maxOptions &&
    value.every((option) => isBoundedText(option, QUESTION_LIMITS.option)) &&
    isDistinct(value)
  );
}

function readQuestion(value: unknown): Question | null {
  const { id, prompt, options, mode, free_text_placeholder } = asRecord(value);
  if (typeof id !== "string" || !QUESTION_ID_RE.test(id)) return null;
  if (!isBoundedText(prompt, QUESTION_LIMITS.prompt)) return null;
  if (!isBoundedText(free_text_placeholder, QUESTION_LIMITS.placeholder)) return null;
  if (mode !== "single" && mode !== "multiple") return null;
  if (!isOptionList(options)) return null;
  return { id, prompt, options: [...options], mode, free_text_placeholder };
}

/** A clean copy of a card's request; fails when the card can't be shown as it stands. */
export function validateRequest(value: unknown): QuestionRequest {
  const { introduction, questions } = asRecord(value);
  if (
    !isBoundedText(introduction, QUESTION_LIMITS.introduction) ||
    !Array.isArray(questions) ||
    questions.length < 1 ||
    questions.length > QUESTION_LIMITS.maxQuestions
  ) {
    throw new Error("Invalid question request");
  }
  const clean = questions.map(readQuestion).filter((question) => question !== null);
  if (clean.length < questions.length || !isDistinct(clean.map((question) => question.id))) {
    throw new Error("Invalid question definition");
  }
  return { introduction, questions: clean };
}

function readAnswer(value: unknown, question: Question | undefined): QuestionAnswer | null {
  const { selected_options: selected, free_text } = asRecord(value);
  if (!question || !Array.isArray(selected) || typeof free_text !== "string") return null;
  if (!selected.every((option) => question.options.includes(option)) || !isDistinct(selected)) return null;
  if (question.mode === "single" && selected.length > 1) return null;
  if (free_text.length > QUESTION_LIMITS.freeText) return null;
  if (selected.length === 0 && !free_text.trim()) return null;
  return { question_id: question.id, selected_options: [...selected], free_text: free_text.trim() };
}

/** The answers in the card's order; fails unless every question has one that fits it. */
export function validateAnswers(request: QuestionRequest, answers: unknown): QuestionAnswer[] {
  if (!Array.isArray(answers) || answers.length !== request.questions.length) throw new Error("Answer every question");

  const byQuestion = new Map<string, QuestionAnswer>();
  for (const given of answers) {
    const id = asRecord(given).question_id;
    if (typeof id !== "string" || byQuestion.has(id)) throw new Error("Invalid or duplicate answer");
    const answer = readAnswer(
      given,
      request.questions.find((question) => question.id === id),
    );
    if (!answer) throw new Error("Invalid or missing answer");
    byQuestion.set(id, answer);
  }
  return request.questions.flatMap((question) => byQuestion.get(question.id) ?? []);
}
