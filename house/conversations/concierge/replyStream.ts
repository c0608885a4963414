import type { FastifyReply } from "fastify";
import type { ReplyRecord } from "../../../src/session/requests/replyFields";
import { beginEventStream } from "../../eventStream";
import type { OrderedReply } from "./orderedReplies";

/** About as fast as a person reads ahead. */
const NATURAL_PACE_MS = 40;
const THINKING_MS = 300;

export interface Reply {
  text: string;
  /** The conversation itself doesn't see to it: where people read along, it is theirs. */
  isForPeople?: boolean;
  /** What comes before the text: tools that ran, directives to the workspace. */
  events?: ReplyRecord[];
  /** What comes after it. */
  closing?: ReplyRecord[];
}

const frame = (event: ReplyRecord | string) =>
  Buffer.from(`data: ${typeof event === "string" ? event : JSON.stringify(event)}\n\n`);

/** A text in the given sizes, else in words, a few at a time. */
function piecesOf(text: string, sizes: readonly number[] = []): string[] {
  if (sizes.length === 0) return text.match(/(?:\s*\S+){1,3}|\s+$/g) ?? [];
  const pieces: string[] = [];
  for (let from = 0; from < text.length; ) {
    const size = sizes[Math.min(pieces.length, sizes.length - 1)] ?? 1;
    pieces.push(text.slice(from, from + size));
    from += size;
  }
  return pieces;
}

/** An event stream to a page, which may leave at any time; nothing more is sent then. */
function openStream(reply: FastifyReply, pace: number, chunkBytes?: number) {
  const response = beginEventStream(reply);
  const leaving = new Promise<void>((resolve) => response.once("close", resolve));
  let waiting = Buffer.alloc(0);

  const wait = async (ms: number) => {
    if (ms < 1 || response.closed) return;
    let timer: NodeJS.Timeout | undefined;
    await Promise.race([leaving, new Promise((resolve) => (timer = setTimeout(resolve, ms)))]);
    clearTimeout(timer);
  };
  const write = async (bytes: Buffer) => {
    if (response.closed) return;
    response.write(bytes);
    await wait(pace);
  };
  /** Sends what chunks of the ordered size have held back. */
  const flush = async () => {
    if (waiting.length > 0) await write(waiting);
    waiting = Buffer.alloc(0);
  };
  return {
    leaving,
    wait,
    flush,
    hasLeft: () => response.closed,
    send: async (event: ReplyRecord | string) => {
      if (!chunkBytes) return write(frame(event));
      waiting = Buffer.concat([waiting, frame(event)]);
      while (waiting.length >= chunkBytes) {
        await write(waiting.subarray(0, chunkBytes));
        waiting = waiting.subarray(chunkBytes);
      }
    },
    /** Announces a chunk and ends the connection before all of it is there. */
    breakOff: (event: ReplyRecord) => {
      const bytes = frame(event);
      const begun = Buffer.concat([Buffer.from(`${bytes.length.toString(16)}\r\n`), bytes.subarray(0, -8)]);
      // What the response was given in this turn reaches the socket only at its end.
      setImmediate(() => response.socket?.end(begun));
    },
    end: async () => {
      await flush();
      response.end();
    },
  };
}

/** Writes a reply as the House's model does: at a natural pace, or as it was ordered. */
export async function streamReply(
  reply: FastifyReply,
  { text, events = [], closing = [] }: Reply,
  order: Partial<OrderedReply> = {},
): Promise<void> {
  const pace = order.pace_ms ?? NATURAL_PACE_MS;
  const stream = openStream(reply, pace, order.chunk_bytes);
  const { stall_after: stallAfter = Number.POSITIVE_INFINITY, break_after: breakAfter = Number.POSITIVE_INFINITY } =
    order;
  const until = Math.min(stallAfter, breakAfter);

  if (pace > 0) await stream.wait(THINKING_MS);
  const said = piecesOf(text.slice(0, until), order.pieces).map((piece) => ({ delta: { text: piece } }));
  for (const event of [...events, ...said]) {
    if (stream.hasLeft()) return;
    await stream.send(event);
  }
  if (until <= text.length) {
    await stream.flush();
    if (breakAfter === until) stream.breakOff({ delta: { text: text.slice(until) } });
    else await stream.leaving;
    return;
  }
  for (const event of [...closing, "[DONE]"]) await stream.send(event);
  await stream.end();
}
