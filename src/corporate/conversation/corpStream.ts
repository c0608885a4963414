import type { AiMessage, AiStreamRequest, AiSurface, ChatTurnContext } from "../../chat/stream/aiStreamTypes";
import { eventLineReader } from "../../chat/stream/eventLines";
import { typewriterPacer } from "../../chat/stream/typewriterPacer";
import { fetchFromHouse } from "../../session/requests/askHouse";
import { asRecord, asText } from "../../session/requests/replyFields";
import { textChunks } from "../../session/requests/textChunks";

export interface CorpStreamOptions {
  /** The stored session's, when there is none. */
  token?: string | null;
  surface?: AiSurface;
  signal?: AbortSignal;
  context?: ChatTurnContext;
  /** Hears in a few words what the Desk is doing. */
  onMeta?: (activity: string) => void;
}

type Given = [
  messages: readonly AiMessage[],
  system: string,
  onText: (revealed: string) => void,
  surface?: AiSurface | CorpStreamOptions,
  options?: CorpStreamOptions,
];
type GivenWithToken = [token: string | null | undefined, ...given: Given];

const startsWithMessages = (given: Given | GivenWithToken): given is Given => Array.isArray(given[0]);

/**
 * Asks the Corporate Desk for a reply and gives its full text once the member has seen all of it; "" when anything went
 * wrong, and then nothing more is revealed. A token may stand before the messages.
 */
export async function corpStream(apiBase: string, ...given: Given | GivenWithToken): Promise<string> {
  const [ownToken, ...rest]: GivenWithToken = startsWithMessages(given) ? ["", ...given] : given;
  const [messages, system, onText, surfaceOrOptions, lastOptions] = rest;
  const [surface, options = {}] =
    typeof surfaceOrOptions === "string"
      ? [surfaceOrOptions, lastOptions]
      : [undefined, surfaceOrOptions ?? lastOptions];
  const { signal, context, onMeta } = options;
  const body: AiStreamRequest = {
    messages: [...messages],
    system,
    surface: surface ?? options.surface ?? "corporate",
    ...(context && { context }),
  };

  const pacer = typewriterPacer(onText, { signal });
  let text = "";
  try {
    const token = ownToken || options.token || undefined;
    const reply = await fetchFromHouse("/ai/stream", { apiBase, token, body, signal, repeatable: true });
    const readLines = eventLineReader();
    for await (const chunk of textChunks(reply)) {
      for (const line of readLines(chunk)) {
        if (line === "done") continue;
        const activity = asText(asRecord(line.event.meta).activity);
        if (activity) onMeta?.(activity);
        const piece = asText(asRecord(line.event.delta).text);
        if (!piece) continue;
        text += piece;
        pacer.push(text);
      }
    }
    await pacer.finish();
    return signal?.aborted ? "" : text;
  } catch {
    pacer.abandon();
    return "";
  }
}
