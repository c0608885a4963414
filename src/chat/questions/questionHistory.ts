import type { AiMessage } from "../stream/aiStreamTypes";
import { ASK_OPEN, stripAnswerMarker } from "./markerBlocks";
import { ANSWERS_HEADING, answersInWords, isAnswerTurn, parseAnswerMarker } from "./questionAnswers";
import { parseQuestionDirective } from "./questionDirective";
import {
  type QuestionAnswer,
  type QuestionCardAnswer,
  type QuestionCardAsk,
  type QuestionRequest,
  validateAnswers,
} from "./questionRequest";

/** What the cards need to know of a message, on every surface. */
export interface QuestionTurn {
  text?: string;
  /** The text, on surfaces that keep their messages in the model's form. */
  content?: string;
  ask?: QuestionCardAsk | null;
  answer?: QuestionCardAnswer | null;
}

export interface QuestionCardState {
  /** "conversation": the member replied in words of their own instead. */
  status: "open" | "answered" | "conversation";
  answers: QuestionAnswer[] | null;
}

function textOf(message: QuestionTurn): string {
  return message.text ?? message.content ?? "";
}

/** A stored message with its card or its answer taken out of the text again. */
export function hydrateQuestionMessage<Message extends QuestionTurn>(message: Message): Message {
  const { text } = message;
  if (text?.includes(ASK_OPEN)) {
    const { visible, request, rid } = parseQuestionDirective(text);
    return { ...message, text: visible, ask: request && rid ? { rid, request } : null };
  }
  return text && isAnswerTurn(text) ? { ...message, ...parseAnswerMarker(text) } : message;
}

/** How a card stands in its thread; the first member message after it decides. */
export function questionCardState<Message extends QuestionTurn>(
  messages: readonly Message[],
  index: number,
  isMember: (message: Message) => boolean,
): QuestionCardState {
  const reply = messages.slice(index + 1).find(isMember);
  if (!reply) return { status: "open", answers: null };

  const ask = messages[index]?.ask;
  const text = textOf(reply);
  const answer = reply.answer ?? parseAnswerMarker(text).answer;
  if (ask && (answer ? answer.rid === ask.rid : text.startsWith(ANSWERS_HEADING))) {
    try {
      const answers = answer?.answers ?? answersInWords(ask.request, text);
      return { status: "answered", answers: validateAnswers(ask.request, answers) };
    } catch {
      // An answer that doesn't fit the card is a message like any other.
    }
  }
  return { status: "conversation", answers: null };
}

/** A card as plain text. */
export function questionTranscript(request: QuestionRequest | null | undefined): string {
  if (!request) return "";
  const questions = request.questions.map(({ prompt, mode, options }, index) => {
    const number = request.questions.length > 1 ? `${index + 1}. ` : "";
    return `${number}${prompt} (${mode === "multiple" ? "choose any: " : "choose one: "}${options.join(" / ")})`;
  });
  return `Question card: ${[request.introduction, ...questions].join("\n")}`;
}

/** A message as the model and the exports read it: without blocks, its card in words. */
export function transcriptQuestionText(text: string, ask?: QuestionCardAsk | null): string {
  const directive = text.includes(ASK_OPEN) ? parseQuestionDirective(text) : null;
  const words = directive?.visible ?? text;
  const plain = isAnswerTurn(words) ? stripAnswerMarker(words) : words;
  return [plain, questionTranscript(ask?.request ?? directive?.request)].filter(Boolean).join("\n\n");
}

/** The turns that tell the model what the last card asked, and after which words of the member. */
export function questionContextTurns<Message extends QuestionTurn>(
  messages: readonly Message[],
  isMember: (message: Message) => boolean,
): AiMessage[] {
  const index = messages.findLastIndex((message) => message.ask?.request && !isMember(message));
  const card = messages[index];
  if (!card) return [];
  const question = messages.slice(0, index).findLast((message) => isMember(message) && textOf(message).trim());
  return [
    ...(question ? [{ role: "user" as const, content: textOf(question) }] : []),
    { role: "assistant", content: transcriptQuestionText(textOf(card), card.ask) },
  ];
}
