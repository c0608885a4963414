import { chance } from "../chance";
import { sum } from "./marketFigures";

interface Traded {
  symbol: string;
  label: string;
  /** What its price wanders around, and how far, as a part of it. */
  price: number;
  swing: number;
}

const shares: readonly Traded[] = [
  { symbol: "OSTR.AE", label: "Ostara Developments", price: 7.42, swing: 0.16 },
  { symbol: "LNTN.AE", label: "Lantern Estates", price: 3.18, swing: 0.22 },
  { symbol: "FRND.AE", label: "Frond & Crescent Contracting", price: 12.65, swing: 0.18 },
  { symbol: "QUAY.AE", label: "Saffron Quay Homes REIT", price: 5.06, swing: 0.09 },
];

const indexes: readonly Traded[] = [
  { symbol: "DXRE", label: "Dubai real estate", price: 9840, swing: 0.11 },
  { symbol: "DXGEN", label: "Dubai shares", price: 6180, swing: 0.08 },
];

const elsewhere: readonly Traded[] = [
  { symbol: "XAU", label: "Gold", price: 4160, swing: 0.07 },
  { symbol: "BRENT", label: "Brent crude", price: 71.2, swing: 0.13 },
  // The dirham follows the dollar.
  { symbol: "USDAED", label: "USD/AED", price: 3.673, swing: 0 },
  { symbol: "EURAED", label: "EUR/AED", price: 4.31, swing: 0.04 },
  { symbol: "GBPAED", label: "GBP/AED", price: 4.92, swing: 0.04 },
];

const tenYears: Traded = { symbol: "US10Y", label: "US ten-year yield", price: 4.1, swing: 0.14 };

/** In days. */
const waves = [7, 31, 113, 401];
const today = () => Math.floor(Date.now() / 86_400_000);

/** What something costs so many days ago: nobody trades it, so its price is the same for everybody who asks. */
function priceBefore({ symbol, price, swing }: Traded, days: number): number {
  const random = chance(symbol);
  const wander = waves.map(
    (length, at) => ((at + 1) / 10) * Math.sin(2 * Math.PI * ((today() - days) / length + random())),
  );
  return Number((price * (1 + swing * sum(wander))).toFixed(price < 10 ? 3 : 2));
}

const changeSince = (traded: Traded, days: number) =>
  Number(((priceBefore(traded, 0) / priceBefore(traded, days) - 1) * 100).toFixed(2));

const row = (traded: Traded) => ({
  symbol: traded.symbol,
  label: traded.label,
  price: priceBefore(traded, 0),
  change_1d_pct: changeSince(traded, 1),
  change_1m_pct: changeSince(traded, 30),
  change_3m_pct: changeSince(traded, 91),
});

/** Shares of builders and landlords, and the indexes that hold them. */
export const sectorTape = () => ({ indexes: indexes.map(row), tape: shares.map(row) });

export function rates() {
  const [latest, before] = [priceBefore(tenYears, 0), priceBefore(tenYears, 365)];
  return {
    us10y_latest: latest,
    us10y_delta_1y_pp: Number((latest - before).toFixed(2)),
    trend_1y: latest < before ? "falling" : "rising",
  };
}

/** What the markets' pulse shows. */
export const pulseQuotes = () =>
  [...elsewhere, ...indexes, ...shares].map((traded) => ({
    symbol: traded.symbol,
    label: traded.label,
    price: priceBefore(traded, 0),
    change_pct: changeSince(traded, 1),
  }));
