import { parsedJson } from "../../session/requests/replyFields";
import { skipMatch } from "../questions/codeFence";
import { jsonObjectEnd } from "../questions/markerBlocks";

export interface DirectiveJson {
  json: string;
  /** Just past the object and the fence that closes around it. */
  end: number;
}

/** The JSON object that follows a marker, on one line or several, with or without a fence. */
export function findDirectiveJson(text: string, position: number): DirectiveJson | null {
  const start = skipMatch(/\s*(?:```[^\n]*\n\s*)?/y, text, position);
  const objectEnd = jsonObjectEnd(text, start);
  if (objectEnd < 0) return null;
  // Half a fence at the end of the text is one that is still arriving.
  const end = skipMatch(/[ \t\r]*(?:\n?(?:```|`{1,2}$))?/y, text, objectEnd);
  return { json: text.slice(start, objectEnd), end };
}

const usableJson = (json: string | undefined) => parsedJson(json) || null;

/** What a directive carries, or null when it has nothing usable. */
export function readDirectiveJson(text: string, position: number): unknown {
  const [line] = text.slice(position).trim().split("\n", 1);
  return usableJson(line) ?? usableJson(findDirectiveJson(text, position)?.json);
}

/** The same for a brief, which may span lines. */
export function readBriefJson(text: string, position: number): unknown {
  const [line] = text.slice(position).trim().split("\n", 1);
  return usableJson(findDirectiveJson(text, position)?.json) ?? usableJson(line);
}
