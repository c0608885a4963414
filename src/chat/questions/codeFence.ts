const FENCE = "```";

/** How far a sticky expression reaches from `position`; `position` itself when it doesn't match there. */
export function skipMatch(expression: RegExp, text: string, position: number): number {
  expression.lastIndex = position;
  return expression.test(text) ? expression.lastIndex : position;
}

/** Skips white space and the opening of a fence that the model put around its JSON. */
export function afterOpeningFence(text: string, position: number): number {
  return skipMatch(/\s*(?:```(?:json)?\s*)?/iy, text, position);
}

/** Skips a closing fence and the white space before it; one that is still arriving counts. */
export function afterClosingFence(text: string, position: number): number {
  return skipMatch(/\s*(?:```|`{1,2}$)/y, text, position);
}

/**
 * Where the fence begins that opens just before `position` and holds nothing yet; `position` itself when there is
 * none. A model that wraps its mark-up in a fence must not leave an empty code block behind.
 */
export function emptyFenceStart(text: string, position = text.length): number {
  const end = text.slice(0, position).trimEnd().length;
  const start = text.lastIndexOf("\n", end - 1) + 1;
  const line = text.slice(Math.max(start, end - 20), end).trim();
  const isOwnLine = line !== "" && `${FENCE}json`.startsWith(line.toLowerCase());
  // Models also open one right behind their words.
  const from = isOwnLine ? start : end - (/```(?:json)?$/i.exec(line)?.[0].length ?? 0);
  if (from === end) return position;
  const fencesBefore = text.slice(0, from).split(FENCE).length - 1;
  // After an odd number of fences a block is open, and this one closes it.
  return fencesBefore % 2 === 0 ? from : position;
}
