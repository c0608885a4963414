import { asRecord, asText } from "../../session/requests/replyFields";
import { corpAuthHeaders } from "../../session/requests/requestHeaders";
import { textChunks } from "../../session/requests/textChunks";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { pageStays } from "../../shell/leaveReasons";
import type {
  AiMessage,
  AiStreamEvent,
  AiStreamRequest,
  AiSurface,
  ChatTurnContext,
  UiDirective,
} from "./aiStreamTypes";
import { type EventLine, eventLineReader } from "./eventLines";
import { typewriterPacer } from "./typewriterPacer";

export interface AiReplyOptions {
  signal?: AbortSignal;
  system?: string;
  surface?: AiSurface;
  conversationId?: string | null;
  context?: ChatTurnContext;
  onUiDirective?: (directive: UiDirective) => void;
  onTool?: (tool: unknown) => void;
}

/** Named like the platform's own, so that callers tell a stop from a failure by one name. */
export function memberStopError(): Error {
  const stop = new Error("Stopped by the member");
  stop.name = "AbortError";
  return stop;
}

function requestBody(messages: AiMessage[], options: AiReplyOptions): AiStreamRequest {
  const { system, surface, conversationId, context } = options;
  const hasContext = Object.values(context ?? {}).some((member) => member !== undefined);
  return {
    messages,
    ...(system && { system }),
    ...(surface && { surface }),
    ...(conversationId && { conversation_id: conversationId }),
    ...(hasContext && { context }),
  };
}

/** Letters that travel as one. */
const PIECE = 256 * 1024;

/** A request's JSON. Photos are written piece by piece: in one text with the rest they would hold up the page for seconds. */
async function sentJson(record: AiStreamRequest): Promise<string | Blob> {
  const long: string[] = [];
  const place = `photo ${Math.random()}`;
  const frame = JSON.stringify(record, (_name, value) => {
    if (typeof value !== "string" || value.length <= PIECE) return value;
    long.push(value);
    return place;
  });
  if (long.length === 0) return frame;
  const [head = "", ...rest] = frame.split(place);
  const parts: BlobPart[] = [head];
  for (const [at, text] of long.entries()) {
    for (let from = 0; from < text.length; from += PIECE) {
      // An emoji that is cut in two is written as two signs, which are read as one again.
      const piece = new Blob([JSON.stringify(text.slice(from, from + PIECE)).slice(1, -1)]);
      // The page answers meanwhile. A timer would take a second for each piece once the member looks at another tab.
      await piece.slice(0, 1).arrayBuffer();
      parts.push(piece);
    }
    parts.push(rest[at] ?? "");
  }
  return new Blob(parts);
}

async function openStream(record: AiStreamRequest, signal?: AbortSignal): Promise<Response> {
  const body = await sentJson(record);
  const reply = await fetch(`${API_BASE_URL}/ai/stream`, { method: "POST", headers: corpAuthHeaders(), body, signal });
  if (reply.status === 401) throw new Error("Session expired — please sign in again.");
  if (!reply.ok || !reply.body) throw new Error(`stream failed (${reply.status})`);
  return reply;
}

async function readStream(reply: Response, onEvent: (line: Exclude<EventLine, "done">) => void): Promise<void> {
  const readLines = eventLineReader();
  for await (const chunk of textChunks(reply)) {
    for (const line of readLines(chunk)) {
      if (line === "done") return;
      onEvent(line);
    }
  }
}

function isUiDirective(name: string, event: AiStreamEvent): boolean {
  return name === "ui_directive" || event.type === "ui_directive" || Boolean(event.ui_directive);
}

/** The next piece of the reply; an empty `delta` text counts, whatever else the event says. */
function textOf(event: AiStreamEvent): string {
  return asText(asRecord(event.delta).text ?? event.text);
}

/**
 * Asks the House for a reply and gives its full text once the member has seen all of it. `onText` gets what is
 * revealed so far, each time more of it shows. `system` counts only when the options bring none.
 */
export async function streamAiReply(
  messages: AiMessage[],
  onText: (revealed: string) => void,
  options: AbortSignal | AiReplyOptions = {},
  system?: string,
): Promise<string> {
  const given: AiReplyOptions = options instanceof AbortSignal ? { signal: options } : options;
  const { signal, onUiDirective, onTool } = given;
  const pacer = typewriterPacer(onText, { signal });
  let reply = "";

  try {
    const body = requestBody(messages, { ...given, system: given.system ?? system });
    await readStream(await openStream(body, signal), ({ name, event }) => {
      if (isUiDirective(name, event)) {
        onUiDirective?.(event.ui_directive ? asRecord(event.ui_directive) : event);
        return;
      }
      if (event.tool) onTool?.(event.tool);
      const text = textOf(event);
      if (!text) return;
      reply += text;
      pacer.push(reply);
    });
    await pacer.finish();
    if (signal?.aborted) throw memberStopError();
    if (!reply) throw new Error("empty stream");
    return reply;
  } catch (failure) {
    // Whatever went wrong, the reveal must not write over what the caller shows next.
    pacer.abandon();
    // A reply that ends because the page goes hasn't failed.
    const stopped = new Promise((stop) => signal?.addEventListener("abort", stop));
    if (!signal?.aborted) await Promise.race([pageStays(), stopped]);
    throw signal?.aborted ? memberStopError() : failure;
  }
}
