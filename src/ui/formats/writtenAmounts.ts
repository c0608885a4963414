/** A number's unit. The "b" of "3 b/r" and the "m" of "450 m²" are none. */
export const UNIT = String.raw`\s*(?:billion|million|thousand|lakhs?|lacs?|crores?|cr|bn|mio|mln|mil|mn|m(?!²)|k|b(?!/r))\b`;

/** What a unit multiplies by; undefined for none. */
export function unitFactor(unit: string): number | undefined {
  const word = unit.trim().toLowerCase();
  if (word.startsWith("b")) return 1_000_000_000;
  if (word.startsWith("cr")) return 10_000_000;
  if (word.startsWith("l")) return 100_000;
  if (word.startsWith("m")) return 1_000_000;
  return word.startsWith("k") || word === "thousand" ? 1_000 : undefined;
}

/** Digits and signs of Arabic, Persian and Japanese keyboards as the House reads them, each in its place. */
export const latinDigits = (text: string): string =>
  text
    .replace(/[\u0660-\u0669\u06f0-\u06f9]/g, (digit) => String(digit.charCodeAt(0) & 15))
    // Japanese ones are only wider.
    .replace(/[\uff0b-\uff19]/g, (wide) => wide.normalize("NFKC"))
    .replaceAll("\u066b", ".")
    // A comma would be a decimal one on some devices.
    .replaceAll("\u066c", "'");

const CURRENCY = String.raw`(?:(?:aed|dhs?|dirhams?)(?![a-z])\.?)?`;
const WRITTEN_FIGURE = new RegExp(
  String.raw`^${CURRENCY}(?<number>[\d.,'’\s]*\d[.,]?)(?<unit>${UNIT})?\s*${CURRENCY}$`,
  "i",
);
/** Thousands set apart, also as India does it: "12,34,567". */
const GROUPED = /^\d{1,3}([.,])(?:\d{2,3}\1)*\d{3}$/;

/** A number's digits with a point before its decimals; undefined where its signs make no sense. */
function plainDigits(written: string, ownDecimal: string): string | undefined {
  // Blanks and apostrophes only ever stand between thousands.
  const text = written.replace(/[\s'’]/g, "").replace(/[.,]$/, "");
  const [, whole = "", sign = "", decimals = ""] = /^(.*)([.,])(\d+)$/.exec(text) ?? [];
  if (!sign) return text;
  const isOnlySign = !/[.,]/.test(whole);
  if (GROUPED.test(text) && !(isOnlySign && sign === ownDecimal)) return text.replace(/[.,]/g, "");
  // "8,1" has decimals on every device, for no thousands are that short.
  const hasDecimals = isOnlySign
    ? sign === ownDecimal || decimals.length < 3
    : GROUPED.test(whole) && !whole.includes(sign);
  return hasDecimals ? `${whole.replace(/[.,]/g, "")}.${decimals}` : undefined;
}

/**
 * The figure that a text is, such as "3,200,000.50", "AED 3.2 million" or "900k", rounded to so many decimals. Undefined
 * for any other text: a guess would change it. A small figure without a unit is just that, 8.1.
 */
export function writtenFigure(text: string, decimals = 0, ownDecimal = "."): number | undefined {
  const { number = "", unit = "" } = WRITTEN_FIGURE.exec(text.trim())?.groups ?? {};
  const digits = plainDigits(number, ownDecimal);
  if (!digits) return undefined;
  const scale = 10 ** decimals;
  // The detour by decimals keeps 1.005 from becoming 1.00499….
  const scaled = Math.round(Number((Number(digits) * (unitFactor(unit) ?? 1) * scale).toFixed(6)));
  return Number.isSafeInteger(scaled) ? scaled / scale : undefined;
}
