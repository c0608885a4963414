/**
 * Writes figures in one way. Such a rule costs far more than what it writes, so it is made once, and waits for a figure:
 * what a page shows first has none.
 */
function figureWriter(language: string | undefined, decimals: Intl.NumberFormatOptions): (value: number) => string {
  let rule: Intl.NumberFormat | undefined;
  return (value) => {
    rule ??= new Intl.NumberFormat(language, decimals);
    return rule.format(value);
  };
}

const writers: Record<number, (value: number) => string> = {};

/** A figure with its thousands set apart, rounded to at most so many decimals. */
export function groupedFigure(value: number, decimals = 0): string {
  writers[decimals] ??= figureWriter("en-US", { maximumFractionDigits: decimals });
  return writers[decimals](value);
}

/** A whole figure with its thousands set apart as the member's device does it. */
export const deviceFigure = figureWriter(undefined, { maximumFractionDigits: 0 });

/** An amount of dirhams, written the same way. */
export const deviceAedText = (value: number): string => `AED ${deviceFigure(value)}`;

/** A figure as the device writes it, in digits that can be typed on. */
export const typedFigure = figureWriter(undefined, { maximumFractionDigits: 2, numberingSystem: "latn" });

/** What the member's device sets before decimals, and between thousands: some set nothing there. */
export function deviceSigns() {
  const [decimal = "", group = ""] = (typedFigure(1234567.8).match(/\D+/g) ?? []).reverse();
  return { decimal, group };
}

const withFils = figureWriter(undefined, { minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** An amount that a member commits to, to the last fils: "AED 8,100,000", "AED 8.10". */
export const exactAmountText = (value: number, currency = "AED"): string =>
  `${currency} ${Number.isInteger(value) ? deviceFigure(value) : withFils(value)}`;

const inHundredths = figureWriter("en-US", { minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** An amount that travels in hundredths, with its currency: "AED 10,900,000.00", "—" for none. */
export const formatMinorAmount = (amount: number | null | undefined, currency = "AED"): string =>
  amount === null || amount === undefined ? "—" : `${currency || "AED"} ${inHundredths(amount / 100)}`;

/** The same as the member's device writes it, in the Private Office: "AED 0.00" for none. */
export const formatMinorMoney = (amount?: number | null, currency?: string | null): string =>
  `${currency || "AED"} ${withFils((amount ?? 0) / 100)}`;

/** What a dollar costs in dirhams, to which it is pegged. */
export const AED_PER_USD = 3.6725;
/** Halves are rounded away from zero, and a deduction of nothing is no negative zero. */
const whole = (value = 0) => groupedFigure(Math.sign(value) * Math.round(Math.abs(value)) || 0);

/** "AED 12,500,000", "AED -250,000". */
export const formatPortfolioAed = (value?: number): string => `AED ${whole(value)}`;
/** The same for dollars: "$3,403,676". */
export const formatPortfolioUsd = (value?: number): string => `$${whole(value)}`;
/** "12.5%", "0.0%" for none. */
export const formatPortfolioPercent = (value?: number): string => `${(value || 0).toFixed(1)}%`;

export type PortfolioCurrency = "AED" | "USD";
/** An amount in dirhams, in the currency that the member has chosen to read. */
export const portfolioMoney = (value: number | undefined, currency: PortfolioCurrency): string =>
  currency === "USD" ? formatPortfolioUsd((value ?? 0) / AED_PER_USD) : formatPortfolioAed(value);

/** An amount as it is typed, in hundredths: "1,250,000" is 125000000. What begins with no number is 0. */
export function parseAedToMinor(typed: string | number | null | undefined): number {
  const amount = Number.parseFloat(String(typed ?? "").replaceAll(",", ""));
  return Number.isFinite(amount) ? Math.round(amount * 100) : 0;
}
