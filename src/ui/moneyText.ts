/** A figure with its thousands set apart, rounded to at most so many decimals. */
export function groupedFigure(value: number, decimals = 0): string {
  return value.toLocaleString("en-US", { maximumFractionDigits: decimals });
}
