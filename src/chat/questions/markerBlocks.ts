import { afterClosingFence, afterOpeningFence, emptyFenceStart, skipMatch } from "./codeFence";

export const ASK_OPEN = "§ASK§";
export const ASK_CLOSE = "§/ASK§";
export const ANSWER_OPEN = "§ANSWER§";
export const ANSWER_CLOSE = "§/ANSWER§";

/** Bounds that keep it cheap to look through every prefix of a long reply as it arrives. */
export const MARKER_JSON_SCAN_LIMIT = 8000;
export const MAX_MARKER_BLOCKS = 10;

export interface MarkerBlock {
  start: number;
  /** Just past everything that belongs to the block. */
  end: number;
  json: string | null;
  /** False while the block is still arriving, or when it was never finished. */
  complete: boolean;
}

/** Just past the JSON object that begins at `start`, or -1 when there is none or it doesn't close within `limit`. */
export function jsonObjectEnd(text: string, start: number, limit = text.length): number {
  if (text[start] !== "{") return -1;
  const stop = Math.min(text.length, start + limit);
  let depth = 0;
  let inString = false;
  for (let at = start; at < stop; at++) {
    const sign = text[at];
    if (inString) {
      if (sign === "\\") at++;
      else if (sign === '"') inString = false;
    } else if (sign === '"') inString = true;
    else if (sign === "{") depth++;
    else if (sign === "}" && --depth === 0) return at + 1;
  }
  return -1;
}

/** Where a block ends whose JSON object ends at `position`; the model may forget the close marker. */
function endAfterObject(text: string, position: number, close: string): number {
  // A bracket too many is a common slip of the model; it goes with the block.
  const next = skipMatch(/[\s,\]}]*(?:```)?\s*/y, text, position);
  if (text.startsWith(close, next)) return next + close.length;
  if (close.startsWith(text.slice(next))) return text.length;
  // In the middle it ends the object early, and the rest of the JSON follows.
  if (skipMatch(/[\s\]}]*,\s*["{]/y, text, position) > position) {
    const closing = text.indexOf(close, position);
    return closing < 0 ? text.length : closing + close.length;
  }
  return afterClosingFence(text, position);
}

function readBlock(text: string, marker: number, open: string, close: string): MarkerBlock {
  const inside = marker + open.length;
  const objectStart = afterOpeningFence(text, inside);
  const objectEnd = jsonObjectEnd(text, objectStart, MARKER_JSON_SCAN_LIMIT);
  if (objectEnd >= 0) {
    const end = endAfterObject(text, objectEnd, close);
    return { start: marker, end, json: text.slice(objectStart, objectEnd), complete: true };
  }
  const closing = text.indexOf(close, inside);
  const nextOpen = text.indexOf(open, inside);
  const complete = closing >= 0 && closing - marker <= MARKER_JSON_SCAN_LIMIT && (nextOpen < 0 || closing < nextOpen);
  return { start: marker, end: complete ? closing + close.length : text.length, json: null, complete };
}

/** The blocks of one kind in a text, also in one that is still arriving. */
export function findMarkerBlocks(text: string, open: string, close: string): MarkerBlock[] {
  const blocks: MarkerBlock[] = [];
  let marker = text.indexOf(open);
  while (marker >= 0 && blocks.length < MAX_MARKER_BLOCKS) {
    const block = readBlock(text, marker, open, close);
    blocks.push(block);
    marker = text.indexOf(open, block.end);
  }
  return blocks;
}

/** Joins two pieces so that at most one blank line separates them. */
function joinTidily(before: string, after: string): string {
  let end = before.length;
  while (before[end - 1] === " " || before[end - 1] === "\t") end--;
  let textEnd = end;
  while (before[textEnd - 1] === "\n") textEnd--;
  let start = 0;
  while (after[start] === "\n") start++;
  if (end - textEnd + start <= 2) return before.slice(0, end) + after;
  return `${before.slice(0, textEnd)}\n\n${after.slice(start)}`;
}

/** Cuts off an ending that can still become one of the markers: a marker on its way in is never shown. */
export function withoutArrivingMarker(text: string, markers: readonly string[]): string {
  const start = text.lastIndexOf("§");
  if (start < 0) return text;
  const ending = text.slice(start);
  return markers.some((marker) => marker !== ending && marker.startsWith(ending)) ? text.slice(0, start) : text;
}

function withoutBlocks(text: string, open: string, close: string): string {
  if (!text.includes("§")) return text;
  let kept = "";
  let from = 0;
  for (const { start, end } of findMarkerBlocks(text, open, close)) {
    const fence = emptyFenceStart(text, start);
    kept = joinTidily(joinTidily(kept, text.slice(from, Math.max(from, fence))), "");
    from = fence < start ? afterClosingFence(text, end) : end;
  }
  const visible = withoutArrivingMarker(joinTidily(kept, text.slice(from)), [open]);
  return visible.slice(0, emptyFenceStart(visible));
}

/** The text without question cards, whole or still arriving. */
export function stripQuestionBlocks(text: string): string {
  return withoutBlocks(text, ASK_OPEN, ASK_CLOSE);
}

/** The text of a member message without the answer it carries for a card. */
export function stripAnswerMarker(text: string): string {
  return withoutBlocks(text, ANSWER_OPEN, ANSWER_CLOSE).trimEnd();
}
