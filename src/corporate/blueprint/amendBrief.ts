import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { computeConfirmedCompleteness } from "../brief/briefCompleteness";
import { divisionOfBrief } from "../brief/corporateDivision";
import type { BlueprintEditDetails } from "../drafts/blueprintEdit";

/**
 * Saves a blueprint as the member has corrected it. `details.patch` has the corrected fields alone, for whoever holds a
 * newer blueprint by now. The member is told what it fails with.
 */
export type EditBlueprint = (brief: CorporateBrief, details: BlueprintEditDetails) => unknown;

export const withCompleteness = (brief: CorporateBrief): CorporateBrief => ({
  ...brief,
  completeness: computeConfirmedCompleteness(brief),
});

/** A brief with what the member wrote in some of its fields, which are theirs from then on. */
export function amendBrief(brief: CorporateBrief, patch: Partial<CorporateBrief>): CorporateBrief {
  const user_edited_fields = [...new Set([...brief.user_edited_fields, ...Object.keys(patch)])];
  const amended = { ...brief, ...patch, user_edited_fields };
  // It follows from the rest, unless the member has just chosen.
  if (!amended.division && !("division" in patch)) amended.division = divisionOfBrief(amended);
  return withCompleteness(amended);
}
