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
