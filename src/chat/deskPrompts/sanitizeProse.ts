/** Code and addresses, which stay as they are. */
const HELD_SPANS = /```[\s\S]*?```|~~~[\s\S]*?~~~|`[^`\n]*`|https?:\/\/\S+/g;
/** Stands for a held span while its line is judged as a whole; a character that no text may hold. */
const HELD = "\uFFFF";

const DECORATIVE_RULE = /^[ \t]*[-*_=\u2500-\u257F]{3,}[ \t]*$/;

const STRUCTURED_LINES = [
  /^ {4}|^\t/,
  /^\s*\|.*\|\s*$/,
  /^\s*[{[]/,
  /[}\]],?\s*$/,
  /^\s*"(?:[^"\\]|\\.)*"\s*:/,
  /^\s*"(?:[^"\\]|\\.)*",?\s*$/,
];

function cleanLine(line: string): string {
  if (STRUCTURED_LINES.some((structured) => structured.test(line))) return line;
  return line
    .replace(/^(\s*)[–—](?=\s)/, "$1-") // the mark of a list entry, not a pause
    .replace(/(\d)[–—](?=\d)/g, "$1-")
    .replace(/\s+[–—]\s+/g, ", ")
    .replace(/[–—]/g, ", ");
}

/** Takes decorative rules and long dashes out of a reply's prose, and leaves code, data and addresses alone. */
export function sanitizeProse(text: string | null | undefined): string {
  const reply = (text ?? "").replaceAll(HELD, "");
  const heldSpans = reply.match(HELD_SPANS) ?? [];
  let next = 0;
  return reply
    .replace(HELD_SPANS, HELD)
    .split("\n")
    .filter((line) => !DECORATIVE_RULE.test(line))
    .map(cleanLine)
    .join("\n")
    .replaceAll(HELD, () => heldSpans[next++] ?? "");
}
