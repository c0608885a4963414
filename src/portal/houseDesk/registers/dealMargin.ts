import type { DeskDeal } from "../bookRecords";

export interface DealMargin {
  total: number;
  /** What goes to others: fees and costs. */
  passThrough: number;
  /** What the seller gets. */
  acquisition: number;
  margin: number;
  /** Of the total; null where there is none to compare with. */
  share: number | null;
}

/** What the House keeps of a deal; null before it has a figure and a basis. */
export function dealMargin({ quote, basisCost }: DeskDeal): DealMargin | null {
  if (!quote || !basisCost) return null;
  const passThrough = quote.lines.slice(1).reduce((sum, [, aed]) => sum + aed, 0);
  const margin = quote.total - passThrough - basisCost;
  const share = quote.total ? margin / quote.total : null;
  return { total: quote.total, passThrough, acquisition: basisCost, margin, share };
}

/** "6.8%"; "—" where there is nothing to compare with. */
export const shareText = (share: number | null): string => (share === null ? "—" : `${(share * 100).toFixed(1)}%`);
