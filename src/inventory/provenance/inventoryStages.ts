/*
 * Reads two things off a property record for display: whether the home is built yet, and which
 * small chips describe a partner's own work on it. resolveDeliveryStage joins several free-text
 * fields and searches them for words, then for a handover year. resolveWorkflowChips gathers
 * ownership, origin and campaign chips and asks standingChip for at most one on the record's
 * status.
 */
import { asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";

export type DeliveryStage = "OFF-PLAN" | "READY";

/**
 * The separator is optional, so "offplan", "off-plan" and "off_plan" all match.
 */
const OFF_PLAN = /off[-_ ]?plan|under[_ ]construction/;
const READY = /ready|completed|secondary/;
/**
 * Accepts a date that opens the text, as "2027-05-01", or a quarter and year, as "q4 2028", with
 * years from 2020 to 2099.
 */
const HANDOVER_YEAR = /^20[2-9]\d\b|q[1-4]\s+20[2-9]\d/;

/** Whether a home is built yet, as far as its record tells: by its words, else by the year of its handover. */
export function resolveDeliveryStage(record: unknown): DeliveryStage | null {
  const { tenure, project_kind, completion_status, stage, handover } = asRecord(record);
  const told = [tenure, project_kind, completion_status, stage, handover].filter(Boolean).join(" ").toLowerCase();
  // Goes first so that "Off Plan" beside "ready" stays off-plan; READY in turn goes before the
  // year, so "Ready" with "Q4 2028" is ready.
  if (OFF_PLAN.test(told)) return "OFF-PLAN";
  if (READY.test(told)) return "READY";
  const year = HANDOVER_YEAR.test(told) ? Number(/20\d\d/.exec(told)?.[0]) : 0;
  // Only a later year proves anything: in 2026, "Q1 2026" gives null, as does a text without a
  // year, which counts as 0.
  return year > new Date().getFullYear() ? "OFF-PLAN" : null;
}

export interface WorkflowChip {
  key: string;
  label: string;
  tone: string;
}

/** How a submitted record stands, by the first word that is said of it. */
const STANDINGS: Readonly<Record<string, WorkflowChip>> = {
  approved: { key: "approved", label: "Approved", tone: "green" },
  accepted: { key: "accepted", label: "Accepted", tone: "green" },
  submitted: { key: "submitted", label: "Submitted", tone: "amber" },
  pending: { key: "submitted", label: "Submitted", tone: "amber" },
  under_review: { key: "submitted", label: "Submitted", tone: "amber" },
  draft: { key: "draft", label: "Draft", tone: "dim" },
  reserved: { key: "reserved", label: "reserved", tone: "amber" },
  under_offer: { key: "under_offer", label: "under offer", tone: "amber" },
};
const LIVE: WorkflowChip = { key: "live_on_zq", label: "Live on Zorv Qent", tone: "green" };

function standingChip(record: ReplyRecord, isOwn: boolean): WorkflowChip | undefined {
  const { workflow_status, submission_status, house_status } = record;
  // The plain status is read only for a partner's own record; on others it adds no chip.
  const said = workflow_status || submission_status || house_status || (isOwn && record.status);
  const status = asText(said).trim().toLowerCase();
  // Live outranks the status word, so live_on_zq with a workflow_status of "draft" shows only the
  // live chip.
  if (record.live_on_zq || status === "live_on_zorv_qent" || status === "published") return LIVE;
  // Checking own keys keeps a word such as "constructor" from finding a member inherited from
  // Object.
  return Object.hasOwn(STANDINGS, status) ? STANDINGS[status] : undefined;
}

/** What a partner's own work on a record shows beside it. */
export function resolveWorkflowChips(given: unknown): WorkflowChip[] {
  const record = asRecord(given);
  const { scope } = record;
  const isOwnProject = Boolean(record.is_own_project || record.own_project) || scope === "own_project";
  const isOwnUpload = Boolean(record.is_own_upload || record.my_upload || record.is_mine) || scope === "own";
  const isFromChat =
    Boolean(record.from_chat) || [record.intake_source, record.source_kind, record.created_via].includes("chat");
  // The order here is the order shown. Conditions that fail leave false or undefined in the list,
  // which the filter at the end removes.
  const chips: (WorkflowChip | false | undefined)[] = [
    isOwnProject && { key: "own_project", label: "Own Project", tone: "gold" },
    isOwnUpload && !isOwnProject && { key: "my_upload", label: "My Upload", tone: "gold" },
    isFromChat && { key: "from_chat", label: "From Chat", tone: "blue" },
    Boolean(record.in_campaign || record.campaign_id) && { key: "in_campaign", label: "In Campaign", tone: "gold" },
    standingChip(record, isOwnProject || isOwnUpload),
  ];
  return chips.filter((chip): chip is WorkflowChip => Boolean(chip));
}
