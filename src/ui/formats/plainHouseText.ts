/** Blanks of a line: its end is none, or several lines would run into one. */
const BLANKS = String.raw`[^\S\r\n]`;
const DASH = new RegExp(`${BLANKS}*[—–]${BLANKS}*`, "g");
const BEFORE_COMMA = new RegExp(`${BLANKS}+,`, "g");

/** What the House writes, without mark-down and without dashes between its words. */
export const toPlainHouseText = (text: string): string =>
  text
    .replaceAll(/\*\*|[*_#]/g, "")
    .replaceAll(DASH, ", ")
    .replaceAll(BEFORE_COMMA, ",")
    .replaceAll(",,", ",");
