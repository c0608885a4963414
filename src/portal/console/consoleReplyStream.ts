import type { AiStreamEvent, AiStreamRequest, UiDirective } from "../../chat/stream/aiStreamTypes";
import { typewriterPacer } from "../../chat/stream/typewriterPacer";
import { asRecord, asText, isRecord } from "../../session/requests/replyFields";
import { corpAuthHeaders, jsonPost } from "../../session/requests/requestHeaders";
import { textChunks } from "../../session/requests/textChunks";

/** The longest silence of a reply before the console is told. */
export const CONSOLE_IDLE_TIMEOUT_MS = 180_000;

const UNAVAILABLE = "The House line is unavailable.";

type DataLine = { name: string; data: string };

/**
 * Cuts a stream into its data lines, each with the event name in force. Unlike the concierge's reader it takes a line as
 * it stands: one of blanks neither ends an event nor begins one.
 */
function dataLineReader(): (chunk: string) => Generator<DataLine> {
  let unfinished = "";
  let name = "";
  return function* read(chunk) {
    const lines = (unfinished + chunk).split("\n");
    unfinished = lines.pop() ?? "";
    for (const each of lines) {
      const line = each.endsWith("\r") ? each.slice(0, -1) : each;
      if (line === "") name = "";
      else if (line.startsWith("event:")) name = line.slice("event:".length).trim();
      else if (line.startsWith("data:")) {
        const data = line.slice("data:".length).trim();
        if (data) yield { name, data };
      }
    }
  };
}

const namesPanel = ({ panel_id, open_panel, payload }: AiStreamEvent) =>
  [panel_id, asRecord(open_panel).panel_id, asRecord(payload).panel_id].some(Boolean);

/** What a data line tells the workspace to do; most tell it nothing. */
function directiveIn(name: string, event: AiStreamEvent): UiDirective | null {
  const isDirective =
    name === "ui_directive" || Boolean(event.ui_directive) || (event.type === "open_panel" && namesPanel(event));
  if (!isDirective) return null;
  return isRecord(event.ui_directive) ? event.ui_directive : event;
}

interface ConsoleReplyOptions {
  signal?: AbortSignal;
  /** The House has been silent for too long. */
  onTimeout?: () => void;
}

/**
 * Asks the House for a reply to the console and gives its full text, which may be empty, once all of it was shown.
 * `onTool` hears of tools and of what waits for approval.
 */
export async function streamConsoleReply(
  apiBase: string,
  request: AiStreamRequest,
  onText: (revealed: string) => void,
  onTool: (tool: unknown) => void,
  onUiDirective: (directive: UiDirective) => void,
  { signal, onTimeout }: ConsoleReplyOptions = {},
): Promise<string> {
  const reply = await fetch(`${apiBase}/ai/stream`, { ...jsonPost(request, corpAuthHeaders()), signal });
  if (!reply.ok || !reply.body) throw new Error("stream failed");

  const pacer = typewriterPacer(onText, { signal });
  let text = "";
  let failure = "";
  const follow = ({ name, data }: DataLine) => {
    const event: AiStreamEvent = asRecord(JSON.parse(data));
    const directive = directiveIn(name, event);
    if (directive) onUiDirective(directive);
    if (event.tool) onTool(event.tool);
    if (event.approval) onTool(event.approval);
    if (event.error) failure = asText(asRecord(event.error).message) || UNAVAILABLE;
    const piece = asText(asRecord(event.delta).text);
    if (!piece) return;
    text += piece;
    pacer.push(text);
  };

  let silence: ReturnType<typeof setTimeout> | undefined;
  const listen = () => {
    clearTimeout(silence);
    silence = setTimeout(() => onTimeout?.(), CONSOLE_IDLE_TIMEOUT_MS);
  };
  const read = async () => {
    const readLines = dataLineReader();
    for await (const chunk of textChunks(reply)) {
      listen();
      for (const line of readLines(chunk)) {
        if (line.data === "[DONE]") return;
        try {
          follow(line);
        } catch {
          // One line that can't be read, or followed to its end, must not cost the others.
        }
      }
    }
  };
  listen();
  try {
    await read();
  } catch (lost) {
    // It must not write over what is shown next.
    pacer.abandon();
    throw lost;
  } finally {
    clearTimeout(silence);
  }
  await pacer.finish();
  if (failure) throw new Error(failure);
  return text;
}
