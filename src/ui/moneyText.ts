/** Made once: a formatter costs far more than what it formats, and lists show thousands of figures. */
const formats: Record<number, Intl.NumberFormat> = {};

/** A figure with its thousands set apart, rounded to at most so many decimals. */
export function groupedFigure(value: number, decimals = 0): string {
  formats[decimals] ??= new Intl.NumberFormat("en-US", { maximumFractionDigits: decimals });
  return formats[decimals].format(value);
}

const ofDevice = new Intl.NumberFormat(undefined, { maximumFractionDigits: 0 });

/** A whole figure with its thousands set apart as the member's device does it. */
export const deviceFigure = (value: number): string => ofDevice.format(value);

/** An amount of dirhams, written the same way. */
export const deviceAedText = (value: number): string => `AED ${deviceFigure(value)}`;

const asTyped = new Intl.NumberFormat(undefined, { maximumFractionDigits: 2, numberingSystem: "latn" });
const signOf = (type: string) => asTyped.formatToParts(1234567.8).find((part) => part.type === type)?.value ?? "";
/** What the member's device sets between thousands, and before decimals. */
export const deviceSigns = { group: signOf("group"), decimal: signOf("decimal") };

/** A figure as the device writes it, in digits that can be typed on. */
export const typedFigure = (value: number): string => asTyped.format(value);

const withFils = new Intl.NumberFormat(undefined, { minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** An amount that a member commits to, to the last fils: "AED 8,100,000", "AED 8.10". */
export const exactAmountText = (value: number, currency = "AED"): string =>
  `${currency} ${Number.isInteger(value) ? deviceFigure(value) : withFils.format(value)}`;

const inHundredths = new Intl.NumberFormat("en-US", { minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** An amount that travels in hundredths, with its currency: "AED 10,900,000.00", "—" for none. */
export const formatMinorAmount = (amount: number | null | undefined, currency = "AED"): string =>
  amount === null || amount === undefined ? "—" : `${currency || "AED"} ${inHundredths.format(amount / 100)}`;
