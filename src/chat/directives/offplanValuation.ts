import { asList, asRecord } from "../../session/requests/replyFields";
import type { ChartSpec } from "../../ui/charts/chartSpec";
import { clippedText, recordOrNull, toFiniteNumber } from "./payloadFields";

const MAX_TRAJECTORY_POINTS = 12;

export interface TrajectoryPoint {
  stage: string;
  value: number;
}

/** What the chat said of an off-plan home: unverified figures, none of them from a register. */
export interface OffplanValuation {
  project: string;
  unit: string;
  purchase_price: number | null;
  current_valuation: number | null;
  appreciation_pct: number | null;
  trajectory: TrajectoryPoint[];
  next_milestone: { name: string; due_date: string; amount_aed: number | null; escrow: string } | null;
}

function readPoint(value: unknown): TrajectoryPoint | null {
  const point = asRecord(value);
  const stage = clippedText(point.stage, 60);
  const worth = toFiniteNumber(point.value);
  return stage && worth !== null && worth > 0 ? { stage, value: worth } : null;
}

export function normalizeOffplanValuation(value: unknown): OffplanValuation | null {
  const payload = recordOrNull(value);
  if (!payload) return null;
  const milestone = recordOrNull(payload.next_milestone);
  return {
    project: clippedText(payload.project, 100),
    unit: clippedText(payload.unit, 50),
    purchase_price: toFiniteNumber(payload.purchase_price),
    current_valuation: toFiniteNumber(payload.current_valuation),
    appreciation_pct: toFiniteNumber(payload.appreciation_pct),
    trajectory: asList(payload.trajectory)
      .slice(0, MAX_TRAJECTORY_POINTS)
      .map(readPoint)
      .filter((point) => point !== null),
    next_milestone: milestone && {
      name: clippedText(milestone.name, 100),
      due_date: clippedText(milestone.due_date, 30),
      amount_aed: toFiniteNumber(milestone.amount_aed),
      escrow: clippedText(milestone.escrow, 120),
    },
  };
}

/** The valuation's trajectory as a line; a single point draws none. */
export function offplanValuationToChart({ project, unit, trajectory }: OffplanValuation): ChartSpec | null {
  if (trajectory.length < 2) return null;
  return {
    type: "line",
    title: `${project || "Off-Plan Property"}: Estimated trajectory (${unit || "Unit"})`,
    x: trajectory.map((point) => point.stage),
    series: [{ name: "Unverified estimate (AED)", data: trajectory.map((point) => point.value) }],
    unit: "AED",
    source: "Chat-provided figures; unverified estimates",
    estimate: true,
  };
}
