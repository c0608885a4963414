const SCRIPT = "\\u0600-\\u06ff\\u0750-\\u077f\\ufb50-\\ufdff\\ufe70-\\ufeff";
/** Letters that are read from the right. Figures aren't, whichever digits they have, nor is the comma. */
const ARABIC = `(?:(?![\\p{Nd}٫٬،])[${SCRIPT}])`;
const WESTERN = `(?:(?!${ARABIC})\\p{L})`;
/**
 * Words of one script with what stands between them, up to the last letter, figure or bracket that was opened there. It
 * goes from each of these to the next: to look back from the end takes seconds for a line of dots.
 */
const wordsOf = (own: string, other: string) => {
  const within = (letter: string) => `(?:(?!${other})${letter})*`;
  return `${own}(?:${within(".")}?(?:${own}|\\p{N}|\\(${within("[^()]")}\\)))*`;
};
const WESTERN_WORDS = wordsOf(WESTERN, ARABIC);
const FIGURE = "\\p{Nd}+(?:[.,:/٫٬]\\p{Nd}+)*";

const startsFromRight = new RegExp(`^(?:(?!${WESTERN}).)*?${ARABIC}`, "su");
const arabicStretches = new RegExp(`(${wordsOf(ARABIC, WESTERN)})`, "su");
const withinArabic = new RegExp(`${WESTERN_WORDS}|${FIGURE}|${ARABIC}(?: *${ARABIC})*|.`, "gsu");
const westernWords = new RegExp(`(${WESTERN_WORDS})`, "su");
const isArabicText = new RegExp(`^[${SCRIPT}]`);
const isArabicWord = new RegExp(`^${ARABIC}`, "u");
const inOneFont = new RegExp(`[${SCRIPT}][${SCRIPT} ]*|[^${SCRIPT}]+`, "gu");

const mirrored = new Map(
  ["()", "[]", "{}", "<>", "«»"].flatMap(([left = "", right = ""]) => [
    [left, right],
    [right, left],
  ]),
);

/** A piece of a line in one font. */
export interface Run {
  /** With its letters in the order in which the font wants them. */
  text: string;
  isArabic: boolean;
  /** Where it begins in the line. */
  at: number;
}

/** Whether a text is read from the right, as its first letter tells. */
export const isFromRight = (text: string) => startsFromRight.test(text);

/** A text that is read from the right, in pieces. Every second one is Western words, which keep their own order. */
export const aroundWestern = (text: string) => text.split(westernWords);

const reversed = (text: string) => Array.from(text).reverse().join("");

/** A text that is read from the left. The Arabic font turns whatever it writes, so figures come to it turned. */
const rightwards = (text: string, at: number): Run[] =>
  Array.from(text.matchAll(inOneFont), ({ 0: part, index }) => {
    const isArabic = isArabicText.test(part);
    return { text: isArabic ? reversed(part) : part, isArabic, at: at + index };
  });

/** A text that is read from the right: only the Western words and the figures in it keep their order. */
const leftwards = (text: string, at: number): Run[] =>
  Array.from(text.matchAll(withinArabic), ({ 0: part, index }) =>
    isArabicWord.test(part)
      ? [{ text: part, isArabic: true, at: at + index }]
      : rightwards(mirrored.get(part) ?? part, at + index),
  )
    .reverse()
    .flat();

/** The pieces of a line, from left to right as they stand on paper. */
export function lineRuns(line: string, fromRight = isFromRight(line)): Run[] {
  if (fromRight) return leftwards(line, 0);
  let at = 0;
  return line.split(arabicStretches).flatMap((part, index) => {
    const start = at;
    at += part.length;
    return index % 2 ? leftwards(part, start) : rightwards(part, start);
  });
}
