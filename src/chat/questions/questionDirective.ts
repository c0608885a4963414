import { asRecord } from "../../session/requests/replyFields";
import { ASK_CLOSE, ASK_OPEN, findMarkerBlocks, stripQuestionBlocks } from "./markerBlocks";
import { type QuestionCardAsk, type QuestionRequest, REQUEST_ID_RE, validateRequest } from "./questionRequest";

export interface QuestionDirective {
  /** The reply without its cards. */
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
 * The card of a reply: the first valid one, for a reply asks once. While the reply is `streaming`, an unfinished card
 * is still to come; `rid` names a card whose block brings no valid id of its own.
 */
export function parseQuestionDirective(
  text: string,
  { streaming = false, rid = "" }: { streaming?: boolean; rid?: string } = {},
): QuestionDirective {
  let card: QuestionCardAsk | null = null;
  let invalid = 0;
  for (const block of findMarkerBlocks(text, ASK_OPEN, ASK_CLOSE)) {
    if (!block.complete) {
      if (streaming) continue;
      invalid++;
      warnQuestionCard("[question-card] incomplete §ASK§ block ignored");
    } else if (card) {
      warnQuestionCard("[question-card] extra §ASK§ block ignored (one card per reply)");
    } else {
      try {
        const written: unknown = JSON.parse(block.json ?? "null");
        const request = validateRequest(written);
        const ownId = asRecord(written).rid;
        const isValidId = typeof ownId === "string" && REQUEST_ID_RE.test(ownId);
        card = { rid: isValidId ? ownId : rid || newRequestId(), request };
      } catch (failure) {
        invalid++;
        warnQuestionCard(
          "[question-card] invalid §ASK§ block ignored:",
          failure instanceof Error ? failure.message : failure,
        );
      }
    }
  }
  return { visible: stripQuestionBlocks(text).trim(), request: card?.request ?? null, rid: card?.rid ?? null, invalid };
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
