import { asRecord, parsedJson } from "../../session/requests/replyFields";
import type { AiStreamEvent } from "./aiStreamTypes";

/** A data line with the event name that holds for it, or the line that ends the stream. */
export type EventLine = { name: string; event: AiStreamEvent } | "done";

/**
 * Reads a reply stream piece by piece: give it each decoded chunk and it yields the data lines completed by it. Every
 * data line is an event of its own; one that isn't JSON is passed over.
 */
export function eventLineReader(): (chunk: string) => Generator<EventLine> {
  let unfinished = "";
  let name = "";

  return function* read(chunk) {
    const lines = (unfinished + chunk).split("\n");
    unfinished = lines.pop() ?? "";
    for (const line of lines) {
      const trimmed = line.trim();
      if (!trimmed) name = "";
      else if (trimmed.startsWith("event:")) name = trimmed.slice("event:".length).trim();
      if (!line.startsWith("data:")) continue;

      const payload = line.slice("data:".length).trim();
      if (payload === "[DONE]") yield "done";
      else if (payload) {
        const event = parsedJson(payload);
        if (event !== undefined) yield { name, event: asRecord(event) };
      }
    }
  };
}
