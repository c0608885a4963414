import { asRecord } from "../../session/requests/replyFields";
import { markedPieces, readPayload } from "../directives/markedPieces";
import { stripDirectives } from "../directives/stripDirectives";
import { questionsToMarkdown, readQuestionCard } from "./looseQuestionCard";
import { ASK_CLOSE, ASK_OPEN } from "./markerBlocks";
import { type QuestionCardAsk, type QuestionRequest, REQUEST_ID_RE, validateRequest } from "./questionRequest";

export interface QuestionDirective {
  /** What the member reads, with the questions of a card that can't be shown as one. */
  visible: string;
  request: QuestionRequest | null;
  rid: string | null;
  /** How many cards were refused. */
  invalid: number;
}

/** A card that is left out is the developer's concern, never the member's. */
export function warnQuestionCard(...words: unknown[]): void {
  try {
    console.warn(...words);
  } catch {
    // A console that can't be written to must not cost the reply.
  }
}

export function newRequestId(): string {
  return `q${Date.now().toString(36)}${Math.random().toString(36).slice(2, 10)}`;
}

/**
 * The card of a reply: the first that can be asked, for a reply asks once. While the reply is `streaming`, an unfinished
 * card is still to come; `rid` names a card whose block brings no valid id of its own.
 */
export function parseQuestionDirective(
  text: string,
  { streaming = false, rid = "" }: { streaming?: boolean; rid?: string } = {},
): QuestionDirective {
  let card: QuestionCardAsk | null = null;
  let inWords = "";
  let invalid = 0;
  for (const piece of markedPieces(text).filter(({ name }) => name === "ASK")) {
    if (piece.isArriving && streaming) continue;
    if (card) {
      warnQuestionCard("[question-card] extra §ASK§ block ignored (one card per reply)");
      continue;
    }
    const written = asRecord(readPayload(piece));
    const request = readQuestionCard(written);
    if (request) {
      const isValidId = typeof written.rid === "string" && REQUEST_ID_RE.test(written.rid);
      card = { rid: isValidId ? String(written.rid) : rid || newRequestId(), request };
    } else {
      invalid++;
      inWords ||= questionsToMarkdown(written);
      if (piece.isArriving) warnQuestionCard("[question-card] incomplete §ASK§ block ignored");
      else warnQuestionCard("[question-card] invalid §ASK§ block ignored:", piece.json);
    }
  }
  const visible = [stripDirectives(text).trim(), !card && inWords].filter(Boolean).join("\n\n");
  return { visible, request: card?.request ?? null, rid: card?.rid ?? null, invalid };
}

/** Nothing came that the member can read or answer. */
export function isOnlyUnreadableCard(reply: string): boolean {
  const { visible, request, invalid } = parseQuestionDirective(reply);
  return invalid > 0 && !visible && !request && markedPieces(reply).every(({ name }) => name.endsWith("ASK"));
}

/** The block that a card is kept as in the text of its reply. */
export function serializeQuestionBlock(request: QuestionRequest, rid: string): string {
  return `${ASK_OPEN}${JSON.stringify({ rid, ...validateRequest(request) })}${ASK_CLOSE}`;
}

/** A reply's text as it is stored, so that history can show its card again. */
export function withQuestionBlock(text: string, ask: QuestionCardAsk | null | undefined): string {
  if (!ask?.request || !ask.rid) return text;
  try {
    const block = serializeQuestionBlock(ask.request, ask.rid);
    return text ? `${text}\n\n${block}` : block;
  } catch {
    return text;
  }
}
