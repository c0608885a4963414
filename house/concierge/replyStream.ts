import type { FastifyReply } from "fastify";
import type { ReplyRecord } from "../../src/session/replyFields";
import type { OrderedReply } from "./orderedReplies";

/** About as fast as a person reads ahead. */
const NATURAL_PACE_MS = 40;
const THINKING_MS = 300;

const frame = (event: ReplyRecord | string) =>
  Buffer.from(`data: ${typeof event === "string" ? event : JSON.stringify(event)}\n\n`);

/** A text in the given sizes, else in words, a few at a time. */
export function piecesOf(text: string, sizes: number[] = []): string[] {
  if (sizes.length === 0) return text.match(/(?:\s*\S+){1,3}|\s+$/g) ?? [];
  const pieces: string[] = [];
  for (let from = 0; from < text.length; ) {
    const size = sizes[Math.min(pieces.length, sizes.length - 1)] ?? 1;
    pieces.push(text.slice(from, from + size));
    from += size;
  }
  return pieces;
}

export interface Reply {
  text: string;
  /** What comes before the text: tools that ran, directives to the workspace. */
  events?: ReplyRecord[];
  /** What comes after it. */
  closing?: ReplyRecord[];
}

/** Streams a reply as the House's model does, until it ends or nobody listens any more. */
export async function streamReply(
  reply: FastifyReply,
  { text, events = [], closing = [] }: Reply,
  order: Partial<OrderedReply> = {},
): Promise<void> {
  reply.hijack();
  const response = reply.raw;
  for (const [name, value] of Object.entries(reply.getHeaders())) if (value) response.setHeader(name, value);
  response.writeHead(200, { "Content-Type": "text/event-stream; charset=utf-8", "Cache-Control": "no-store" });
  const pace = order.pace_ms ?? NATURAL_PACE_MS;
  const until = Math.min(order.stall_after ?? text.length, order.break_after ?? text.length);
  let left = false;
  const leaving = new Promise<void>((resolve) => {
    response.once("close", () => {
      left = true;
      resolve();
    });
  });
  const wait = async (ms: number) => {
    if (ms < 1 || left) return;
    let timer: NodeJS.Timeout | undefined;
    await Promise.race([leaving, new Promise((resolve) => (timer = setTimeout(resolve, ms)))]);
    clearTimeout(timer);
  };

  let waiting = Buffer.alloc(0);
  const send = async (bytes: Buffer, last = false) => {
    if (!order.chunk_bytes) {
      response.write(bytes);
      return wait(pace);
    }
    waiting = Buffer.concat([waiting, bytes]);
    while (!left && waiting.length >= (last ? 1 : order.chunk_bytes)) {
      response.write(waiting.subarray(0, order.chunk_bytes));
      waiting = waiting.subarray(order.chunk_bytes);
      await wait(pace);
    }
  };

  if (pace > 0) await wait(THINKING_MS);
  for (const event of events) if (!left) await send(frame(event));
  for (const piece of piecesOf(text.slice(0, until), order.pieces)) {
    if (left) return;
    await send(frame({ delta: { text: piece } }));
  }
  if (left) return;
  if (order.break_after !== undefined && order.break_after === until) {
    await send(Buffer.alloc(0), true);
    const rest = frame({ delta: { text: text.slice(until) } });
    // The announced length never arrives in full.
    response.socket?.end(Buffer.concat([Buffer.from(`${rest.length.toString(16)}\r\n`), rest.subarray(0, -8)]));
  } else if (order.stall_after !== undefined) {
    await send(Buffer.alloc(0), true);
    await leaving;
  } else {
    for (const event of closing) await send(frame(event));
    await send(frame("[DONE]"), true);
    response.end();
  }
}
