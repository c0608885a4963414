import type { BookRecord, DeskDeal } from "../bookRecords";
import { isOffplanClass } from "../seedStore";

const STATES: Readonly<Record<string, { label: string; tone: string }>> = {
  requested: { label: "REQUESTED", tone: "dim" },
  quoting: { label: "QUOTING", tone: "dim" },
  quote_confirmed: { label: "QUOTE ISSUED", tone: "amber" },
  accepted: { label: "ACCEPTED", tone: "green" },
  in_execution: { label: "IN EXECUTION", tone: "gold" },
  settled: { label: "SETTLED", tone: "green" },
};

/** How a deal's state reads on every screen of the desk. */
export const dealState = (state: string): { label: string; tone: string } =>
  STATES[state] ?? { label: state.toUpperCase(), tone: "dim" };

/** A client waits for the House's figure. */
export const awaitsQuote = ({ state }: DeskDeal): boolean => state === "requested" || state === "quoting";

/** What must be cleared next; undefined where no gate is open. */
export const nextGate = ({ gates }: DeskDeal) => gates?.find(({ cleared }) => !cleared);

const HOUR_MS = 3_600_000;

/** How long a deal has been open, in hours. */
export const hoursOpen = ({ openedTs }: DeskDeal, now: number): number =>
  openedTs ? Math.max(0, Math.round((now - openedTs) / HOUR_MS)) : 0;

interface Attention {
  reason: string;
  /** 2 is late, 1 is soon. */
  severity: 0 | 1 | 2;
}

/** Why a deal needs somebody now; null for one that moves by itself. */
export function attentionFor(deal: DeskDeal, hours: number): Attention | null {
  if (deal.state === "settled") return null;
  if (awaitsQuote(deal)) return { reason: "QUOTE DUE · TARGET 4H", severity: hours >= 4 ? 2 : 1 };
  if (deal.state === "quote_confirmed") {
    return { reason: "AWAITING CLIENT · NUDGE AT 48H", severity: hours >= 48 ? 2 : 0 };
  }
  const gate = nextGate(deal);
  if (!gate) return null;
  return { reason: `NEXT GATE · ${gate.name.toUpperCase()}`, severity: /mlro/i.test(gate.name) ? 1 : 0 };
}

/** "A" may be closed by itself: what the deal comes to lies within what its client allows. */
export function tierOf({ quote, cls, clientId }: DeskDeal, clients: BookRecord["clients"]): "A" | "B" {
  const usual = cls === "property" ? 8_500_000 : isOffplanClass(cls) ? 500_000 : 280_000;
  const ceiling = clients.find(({ id }) => id === clientId)?.ceiling ?? 0;
  return (quote?.total ?? usual) > ceiling ? "B" : "A";
}

export type CostLine = readonly [label: string, aed: number];

/** All that an acquisition costs its client, from what the House asks for the asset itself. */
export function settlementCostLines(cls: string, base: number): CostLine[] {
  const fee = Math.round(base * 0.04);
  if (cls === "property") {
    return [
      ["Property acquisition (secured position)", base],
      ["DLD transfer fee — acquisition leg (4%)", fee],
      ["Developer NOC & trustee", 9_500],
      ["Conveyancing & survey", 14_000],
      ["Escrow — title-linked (release on clean title)", 12_000],
    ];
  }
  if (isOffplanClass(cls)) {
    return [
      ["Allocation (launch price)", base],
      ["Oqood registration (4%)", fee],
      ["SPA legal review", 8_500],
      ["Developer admin & NOC", 5_200],
      ["Escrow & settlement", 2_600],
    ];
  }
  return [
    ["Plot acquisition", base],
    ["DLD transfer fee (4%)", fee],
    ["Survey & demarcation", 6_800],
    ["Master-developer consent", 4_500],
    ["Conveyancing", 9_000],
    ["Escrow & settlement", 2_200],
  ];
}
