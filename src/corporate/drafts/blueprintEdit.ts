import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { asText, type ReplyRecord } from "../../session/requests/replyFields";
import { computeConfirmedCompleteness } from "../brief/briefCompleteness";
import { sanitizeCorporateBrief } from "../brief/sanitizeCorporateBrief";

/** What a blueprint's editor says about a changed brief. */
export interface BlueprintEditDetails {
  editedFields?: string[];
  /** The fields that have changed, with their new values; absent, the whole brief counts. */
  patch?: ReplyRecord;
  /** The brief is an earlier one, which comes back as it was. */
  undo?: boolean;
}

/** One field with its new value, or a whole brief. */
export type BlueprintEdit =
  [field: keyof CorporateBrief, value: unknown] | [brief: Partial<CorporateBrief>, details?: BlueprintEditDetails];

const isOfField = (edit: BlueprintEdit): edit is [keyof CorporateBrief, unknown] => typeof edit[0] === "string";

/** A blueprint as the member has changed it, clean, and the names of the fields that differ from before. */
export function editBlueprint(
  base: CorporateBrief,
  ...edit: BlueprintEdit
): { brief: CorporateBrief; changed: string[] } {
  if (isOfField(edit)) {
    const [field, value] = edit;
    const user_edited_fields = [...new Set([...base.user_edited_fields, field])];
    return editBlueprint(base, { ...base, [field]: value, user_edited_fields });
  }
  const [given, { editedFields, undo = false } = {}] = edit;
  const before: ReplyRecord = { ...base };
  const written = Object.entries(given).filter(
    ([name, value]) => name !== "user_edited_fields" && JSON.stringify(value) !== JSON.stringify(before[name]),
  );
  const changed = written.map(([name]) => name);
  // What the member once wrote is kept from replies, not from the member.
  const previousBrief = {
    ...base,
    user_edited_fields: base.user_edited_fields.filter((name) => !changed.includes(name)),
  };
  const userText = written.map(([, value]) => asText(value)).join("\n");
  const clean = sanitizeCorporateBrief(given, { previousBrief: undo ? given : previousBrief, userText });
  const brief = {
    ...base,
    ...clean,
    user_edited_fields: given.user_edited_fields ?? editedFields ?? base.user_edited_fields,
  };
  return { brief: { ...brief, completeness: computeConfirmedCompleteness(brief) }, changed };
}
