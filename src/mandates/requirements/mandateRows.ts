import { asList, asNumber, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { asId, asTrue, record } from "../../session/requests/replyRecords";
import { unitLabel } from "../../ui/formats/propertyText";
import { factLine } from "../../ui/primitives/FactLine";
import type { StatusLabel } from "../../ui/records/statusLabels";
import { normalizeDisposalDraft, normalizePurchaseDraft } from "../records/mandateNormalisers";
import { MANDATE_LIFECYCLE, type MandateType } from "../records/mandateRecords";
import { summarizeDisposal, summarizeRequirement } from "../records/mandateSummaries";
import { mandateState } from "../records/recordedMandates";
import type { MandateStep } from "./mandateStatusRequests";

/** A reference alone tells the type: "DP-1001" is a sale. */
export const mandateTypeOf = (id: string): MandateType => (/^dp-/i.test(id) ? "disposal" : "purchase");

const readRow = record({
  id: asId,
  created: asText,
  status: asText,
  pausable: asTrue,
  withdrawable: asTrue,
  resumable: asTrue,
  documents: (_value, { doc_node_ids }) => asList(doc_node_ids).length,
});

/** One of the client's mandates, to buy or to sell. */
export type MandateListRow = ReturnType<typeof readRow> & {
  mandate_type: MandateType;
  lifecycle_state: string;
  label: string;
  summary: string;
};

/** A mandate in a line, as its record has it. */
export const mandateSummary = (type: MandateType, given: ReplyRecord): string =>
  type === "purchase"
    ? summarizeRequirement(normalizePurchaseDraft(given))
    : summarizeDisposal({ ...normalizeDisposalDraft(given), house_figure_aed: firstFigure(given) });

/** What is listed has the price that is asked for it, everything else the House's figure. */
function firstFigure({ status, asking_price_aed, house_figure_aed }: ReplyRecord): number | undefined {
  return (status === "listed" ? asNumber(asking_price_aed) : undefined) ?? asNumber(house_figure_aed);
}

/** Two homes of one tower may have all else in common: "DP-1013 · Unit 1204". */
export function mandateLabel(given: ReplyRecord): string {
  const { asset_class, unit_no, plot_no } = normalizeDisposalDraft(given);
  const [unit, plot] = [unitLabel(unit_no), unitLabel(plot_no, "Plot")];
  return factLine([asId(given.id), asset_class === "land" ? plot || unit : unit || plot]);
}

/** Asked before a mandate ends for good. */
export const withdrawalQuestion = (label: string) => `Confirm withdrawal of ${label}?`;

/** Both lists as one, the newest first. */
export function mandateRows(
  purchases: readonly ReplyRecord[] = [],
  disposals: readonly ReplyRecord[] = [],
): MandateListRow[] {
  const rowOf = (mandate_type: MandateType) => (given: ReplyRecord) => ({
    ...readRow(given),
    mandate_type,
    lifecycle_state: mandateState(mandate_type, given),
    label: mandateLabel(given),
    summary: mandateSummary(mandate_type, given),
  });
  const rows = [...purchases.map(rowOf("purchase")), ...disposals.map(rowOf("disposal"))];
  return rows.sort((one, other) => (one.created < other.created ? 1 : one.created > other.created ? -1 : 0));
}

type Standing = Pick<MandateListRow, "mandate_type" | "lifecycle_state" | "pausable" | "withdrawable" | "resumable">;

/** What can be done to a mandate where it stands. */
export function openSteps(mandate: Standing): MandateStep[] {
  const { mandate_type, lifecycle_state: state } = mandate;
  if (state === "withdrawn") return [];
  const isPurchase = mandate_type === "purchase";
  const steps: [MandateStep, boolean][] = [
    ["activate", state === "draft" || state === "paused" || mandate.resumable],
    ["pause", state === "active" && (isPurchase || mandate.pausable)],
    ["withdraw", isPurchase || mandate.withdrawable],
  ];
  return steps.filter(([, isOpen]) => isOpen).map(([step]) => step);
}

/** The chip of a mandate's state. */
export function lifecycleLabel({
  lifecycle_state,
  status,
}: Pick<MandateListRow, "lifecycle_state" | "status">): StatusLabel {
  const known = [lifecycle_state, status].find((state) => Object.hasOwn(MANDATE_LIFECYCLE, state));
  const label = (lifecycle_state || status || "active").toUpperCase();
  return (known && MANDATE_LIFECYCLE[known]) || { label, tone: label === "ACTIVE" ? "green" : "dim" };
}

export const MANDATE_WORDS = {
  purchase: { tag: "PURCHASE MANDATE", tone: "gold" },
  disposal: { tag: "DISPOSAL MANDATE", tone: "amber" },
} as const;

export type TypeFilter = "all" | MandateType;
export const STATE_FILTERS = [
  ["all", "All States"],
  ["active", "Active"],
  ["paused", "Paused"],
  ["draft", "Draft"],
  ["withdrawn", "Withdrawn"],
] as const;
export type StateFilter = (typeof STATE_FILTERS)[number][0];

export const passes = (type: TypeFilter, state: StateFilter) => (row: MandateListRow) =>
  (type === "all" || row.mandate_type === type) && (state === "all" || row.lifecycle_state === state);
