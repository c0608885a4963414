import type { TextItem } from "pdfjs-dist/types/src/display/api";

const RUNS_LEFTWARDS = /[\p{Script=Arabic}\p{Script=Hebrew}]/u;
const RUNS_RIGHTWARDS = /\p{L}/u;
/** Letters as they look beside others, which nobody searches for. */
const SHAPES = /[\uFB50-\uFDFF\uFE70-\uFEFC]+/g;

const isLatin = ({ str }: TextItem) => !RUNS_LEFTWARDS.test(str) && RUNS_RIGHTWARDS.test(str);
const sizeOf = ({ transform }: TextItem) => Math.hypot(transform[2], transform[3]);

const leftOf = ({ transform }: TextItem): number => transform[4];
const middleOf = (piece: TextItem) => leftOf(piece) + piece.width / 2;

/** Whether a piece stands right of the last one in the same line. Vowel signs stand above or below their letter. */
function isBeside(last: TextItem, next: TextItem): boolean {
  const size = sizeOf(last);
  const isLevel = last.transform[1] === 0 && Math.abs(next.transform[5] - last.transform[5]) < size / 2;
  const isClose = Math.abs(leftOf(next) - leftOf(last) - last.width) < size;
  return !last.hasEOL && isLevel && isClose && middleOf(next) > middleOf(last) - size / 10;
}

const BRACKETS = "()[]{}<>«»";

/** What stands between words, as it is read from the right: a bracket closes there where it opens here. */
function turned(gap: string): string {
  const turn = (sign: string) => BRACKETS[BRACKETS.indexOf(sign) ^ 1] ?? sign;
  return Array.from(gap, turn).reverse().join("");
}

/** The text of pieces that stand from left to right, as it is read. Figures keep their order. */
function readFromRight(pieces: readonly TextItem[]): string {
  let text = "";
  let figure = "";
  let gap = "";
  /** Vowel signs stand before the letter that they belong to. */
  let signs = "";
  for (const { str } of pieces) {
    if (/\d/.test(str) && !RUNS_LEFTWARDS.test(str)) {
      if (figure) figure += gap + str;
      else {
        text = turned(gap) + text;
        figure = str;
      }
      gap = "";
    } else if (RUNS_LEFTWARDS.test(str)) {
      text = str + signs + turned(gap) + figure + text;
      figure = gap = signs = "";
    } else if (/^\s*\p{M}+$/u.test(str)) signs += str.trim();
    else gap += str;
  }
  return turned(gap) + figure + signs + text;
}

function joined(pieces: readonly TextItem[]): TextItem[] {
  const [first] = pieces;
  const last = pieces.at(-1);
  const letter = pieces.find(({ str, width }) => width > 0 && RUNS_LEFTWARDS.test(str));
  if (!first || !last || first === last || !letter) return [...pieces];
  const left = leftOf(first);
  const transform = [...letter.transform.slice(0, 4), left, letter.transform[5]];
  return [
    {
      ...letter,
      str: readFromRight(pieces),
      dir: "rtl",
      width: leftOf(last) + last.width - left,
      transform,
      hasEOL: last.hasEOL,
    },
  ];
}

/**
 * Many programs write Arabic letter by letter in the order of their places. Makes lines of them, so that words can be
 * found, copied and read aloud.
 */
export function joinArabicWords(pieces: readonly TextItem[]): TextItem[] {
  const lines: TextItem[][] = [];
  for (const piece of pieces) {
    const line = lines.at(-1);
    const last = line?.at(-1);
    if (last && !isLatin(last) && !isLatin(piece) && isBeside(last, piece)) line?.push(piece);
    else lines.push([piece]);
  }
  return lines.flatMap(joined).map((piece) => ({
    ...piece,
    str: piece.str.replace(SHAPES, (letters) => letters.normalize("NFKC")),
  }));
}
