import { asList, asRecord } from "../../session/requests/replyFields";
import { readCitations } from "./citations";

export interface TextSegment {
  text: string;
}

export interface CitationSegment {
  cite: number;
  /** The source's address; null when it has none that may be opened. */
  href: string | null;
}

export type CitedSegment = TextSegment | CitationSegment;

export interface AnswerText extends TextSegment {
  bold: boolean;
}

export interface AnswerLine {
  kind: "blank" | "rule" | "heading" | "bullet" | "text";
  parts: (AnswerText | CitationSegment)[];
}

const MARKER = /\[(\d{1,3})\]/;
const RULE = /^\s*([-*_])\1{2,}\s*$/;
const HEADING = /^\s*#{1,6}\s+/;
const BULLET = /^\s*[*-]\s+/;

/** The citations that stand behind each offset of a text without markers, in rising order. */
function supportedOffsets(length: number, supports: unknown): [end: number, numbers: Set<number>][] {
  const offsets = new Map<number, Set<number>>();
  for (const support of asList(supports)) {
    const { end, citations } = asRecord(support);
    const numbers = asList(citations).filter((number): number is number => Number.isInteger(number));
    if (typeof end !== "number" || !Number.isInteger(end) || end < 0 || end > length || numbers.length === 0) continue;
    offsets.set(end, new Set([...(offsets.get(end) ?? []), ...numbers]));
  }
  return [...offsets].sort(([a], [b]) => a - b);
}

/** An answer cut into its text and its citations: by the markers it holds, else by the offsets of its supports. */
export function citedSegments(text: string, supports: unknown, citations: unknown): CitedSegment[] {
  const addresses = new Map(readCitations(citations).map(({ n, href }) => [n, href]));
  const citation = (cite: number) => ({ cite, href: addresses.get(cite) ?? null });
  const pieces = text.split(MARKER);
  const segments: CitedSegment[] = [];
  if (pieces.length > 1) {
    // Splitting at a marker leaves its number at every other place.
    segments.push(...pieces.map((piece, index) => (index % 2 ? citation(Number(piece)) : { text: piece })));
  } else {
    let position = 0;
    for (const [end, numbers] of supportedOffsets(text.length, supports)) {
      segments.push({ text: text.slice(position, end) }, ...[...numbers].map(citation));
      position = end;
    }
    segments.push({ text: text.slice(position) });
  }
  return segments.filter((segment) => !("text" in segment) || segment.text !== "");
}

function lineKind(parts: readonly CitedSegment[]): AnswerLine["kind"] {
  const texts = parts.flatMap((part) => ("text" in part ? [part.text] : []));
  if (texts.length === parts.length) {
    const text = texts.join("");
    if (text.trim() === "") return "blank";
    if (RULE.test(text)) return "rule";
  }
  const [first = ""] = texts;
  if (HEADING.test(first)) return "heading";
  return BULLET.test(first) ? "bullet" : "text";
}

/** Cuts a line's text at its "**" marks; each of them switches bold on or off until the line ends. */
function markBold(parts: readonly CitedSegment[]): AnswerLine["parts"] {
  let bold = false;
  return parts.flatMap((part): AnswerLine["parts"] => {
    if (!("text" in part)) return [part];
    return part.text.split("**").flatMap((text, index) => {
      if (index > 0) bold = !bold;
      return text === "" ? [] : [{ text, bold }];
    });
  });
}

function readLine(parts: readonly CitedSegment[]): AnswerLine {
  const kind = lineKind(parts);
  if (kind === "blank" || kind === "rule") return { kind, parts: [] };
  if (kind === "text") return { kind, parts: markBold(parts) };
  const marker = kind === "heading" ? HEADING : BULLET;
  const marked = parts.findIndex((part) => "text" in part);
  const unmarked = parts.map((part, index) =>
    index === marked && "text" in part ? { text: part.text.replace(marker, "") } : part,
  );
  return { kind, parts: markBold(unmarked) };
}

/** The lines of an answer, each with its kind and without the marks that make it one. */
export function answerLines(segments: readonly CitedSegment[]): AnswerLine[] {
  const lines: CitedSegment[][] = [[]];
  for (const segment of segments) {
    if (!("text" in segment)) {
      lines.at(-1)?.push(segment);
      continue;
    }
    for (const [index, text] of segment.text.split("\n").entries()) {
      if (index > 0) lines.push([]);
      if (text !== "") lines.at(-1)?.push({ text });
    }
  }
  return lines.map(readLine);
}
