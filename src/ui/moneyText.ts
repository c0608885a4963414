/** Made once: a formatter costs far more than what it formats, and lists show thousands of figures. */
const formats: Record<number, Intl.NumberFormat> = {};

/** A figure with its thousands set apart, rounded to at most so many decimals. */
export function groupedFigure(value: number, decimals = 0): string {
  formats[decimals] ??= new Intl.NumberFormat("en-US", { maximumFractionDigits: decimals });
  return formats[decimals].format(value);
}
