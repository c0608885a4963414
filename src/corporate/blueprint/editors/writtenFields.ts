import type { BriefMilestone, CorporateBrief } from "../../../chat/corporatePrompts/corporateBrief";
import { formatCorporateServiceLabel } from "../../brief/corporateServices";
import { LONGEST_LISTS } from "../../brief/sanitizeCorporateBrief";
import { joinList } from "../../drafts/draftContent";
import type { OpenEditor } from "./openEditors";

/** Services as they are chosen, with one that is typed and not added yet. */
export interface ChosenServices {
  chosen: string[];
  typed: string;
}

/** The value that a field is saved with, or why it can't be. */
type Written<Value> = { value: Value; refusal?: undefined } | { value?: undefined; refusal: string };

const text =
  ({ longest = 4000, mayBeEmpty = true } = {}) =>
  (typed: string): Written<string> => {
    const value = typed.trim();
    if (!value && !mayBeEmpty) return { refusal: "This field cannot be empty." };
    return value.length > longest ? { refusal: `Maximum ${longest} characters.` } : { value };
  };

const list =
  (longest: number) =>
  (rows: readonly string[]): Written<string[]> => ({
    value: rows
      .map((row) => row.trim())
      .filter(Boolean)
      .slice(0, longest),
  });

export function withTypedService({ chosen, typed }: ChosenServices): string[] {
  const label = formatCorporateServiceLabel(typed);
  return label && !chosen.includes(label) ? [...chosen, label] : chosen;
}

/** Their fields stand in the order in which milestones are stored, for lists are joined by how their entries are written. */
function milestones(rows: readonly BriefMilestone[]): Written<BriefMilestone[]> {
  const trimmed = rows.map(({ phase, title, timeline, deliverable, status, detail }) => ({
    phase: phase.trim(),
    title: title.trim(),
    timeline: timeline.trim(),
    deliverable: deliverable.trim(),
    status: status.trim() || "pending",
    detail: detail.trim(),
  }));
  const kept = trimmed.filter(({ title, deliverable, detail }) => title || deliverable || detail);
  if (kept.some(({ title }) => !title)) return { refusal: "Every milestone must have a title." };
  return { value: kept.map((row, at) => ({ ...row, phase: row.phase || `Phase ${at + 1}` })) };
}

const line = text({ longest: 280 });
const prose = text();

/** The fields that a member can write in, and what becomes of what they wrote there. */
const writtenFields = {
  title: text({ longest: 220, mayBeEmpty: false }),
  business_type: line,
  jurisdiction: line,
  target_market: line,
  users: line,
  stage: line,
  timeline: line,
  budget: line,
  objective: prose,
  scope: prose,
  deliverables: list(LONGEST_LISTS.deliverables),
  confirmed_requirements: list(LONGEST_LISTS.confirmed_requirements),
  architecture: prose,
  recommendation: prose,
  feasibility_risks: prose,
  obstacles: prose,
  assumptions: list(LONGEST_LISTS.assumptions),
  unanswered_questions: list(LONGEST_LISTS.unanswered_questions),
  indicative_estimate: prose,
  services: (services: ChosenServices): Written<string[]> => ({ value: withTypedService(services) }),
  milestones,
};

export type WrittenField = keyof typeof writtenFields;
export const WRITTEN_FIELDS = Object.keys(writtenFields) as WrittenField[];
/** What a field's editor holds while it is open. */
export type Working<Field extends WrittenField> = Parameters<(typeof writtenFields)[Field]>[0];

export function readWritten<Field extends WrittenField>(field: Field, working: Working<Field>) {
  const read = writtenFields[field] as (working: Working<Field>) => Written<CorporateBrief[Field]>;
  return read(working);
}

/** What an open editor says. A list also has what came into it beneath the editor, from another window. */
export function readEditor<Field extends WrittenField>(
  field: Field,
  { working, begun }: OpenEditor<Working<Field>>,
  now: CorporateBrief[Field],
) {
  const written = readWritten(field, working);
  const { value } = written;
  if (!Array.isArray(value) || !Array.isArray(begun) || !Array.isArray(now)) return written;
  return { value: joinList<unknown>(field, now, value, begun) as CorporateBrief[Field] };
}
