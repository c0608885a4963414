import { asList, asNumber, asRecord, asText, type ReplyRecord } from "../../../src/session/requests/replyFields";
import { ordersOf } from "../../orders";
import { Refusal } from "../../refusal";

/** What the concierge says next, and how it reaches the page: tests order it on the Desk's page. */
export interface OrderedReply {
  /** The exact text, mark-up and all; undefined leaves it to the concierge. */
  text?: string;
  /** Events that come before the text, as the page reads them: {tool}, {ui_directive}, {inline_card}, {error}, … */
  events: ReplyRecord[];
  /** Characters of each piece of text; the last size goes on. Without sizes it comes in words. */
  pieces: number[];
  /** Cuts the stream into network chunks of so many bytes, in the middle of lines and letters. */
  chunk_bytes?: number;
  /** Time between pieces; without it the natural pace. */
  pace_ms?: number;
  /** After so many characters nothing more comes, and the connection stays open. */
  stall_after?: number;
  /** After so many characters the connection breaks in the middle of a chunk. */
  break_after?: number;
}

export const nextReplies = ordersOf<OrderedReply>("replies");

export function readOrderedReply(given: ReplyRecord): OrderedReply {
  const count = (value: unknown, name: string, least: number) => {
    if (value === undefined) return undefined;
    const number = asNumber(value);
    if (number === undefined || number < least) throw new Refusal(400, `"${name}" is a number from ${least}.`);
    return Math.trunc(number);
  };
  const sizes = given.pieces === undefined ? [] : [given.pieces].flat();
  return {
    text: given.text === undefined ? undefined : asText(given.text),
    events: asList(given.events).map(asRecord),
    pieces: sizes.map((size) => count(size, "pieces", 1) ?? 1),
    chunk_bytes: count(given.chunk_bytes, "chunk_bytes", 1),
    pace_ms: count(given.pace_ms, "pace_ms", 0),
    stall_after: count(given.stall_after, "stall_after", 0),
    break_after: count(given.break_after, "break_after", 0),
  };
}
