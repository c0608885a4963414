import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { changeKeptText, readKeptText } from "../../session/keptText/useKeptText";
import { isRecord, parsedJson } from "../../session/requests/replyFields";
import { closeOpenEditors } from "../blueprint/editors/openEditors";
import { saveWrittenFields } from "../blueprint/editors/saveWrittenFields";
import { createEmptyCorporateBrief } from "../brief/sanitizeCorporateBrief";
import { type BlueprintEdit, editBlueprint } from "../drafts/blueprintEdit";
import { sendToMember } from "./sendToMember";

/** Where an amendment is kept until it is sent: the Desk's other screens are pages of their own. */
export const placeOfAmendment = (mandateId: string) => `amendment ${mandateId}`;

export function readAmendment(text: string): CorporateBrief | null {
  const brief = parsedJson(text);
  return isRecord(brief) ? (brief as unknown as CorporateBrief) : null;
}

/** One project's amendment, with the blueprint that the member has submitted beneath it. */
export function projectAmendment(mandateId: string, submitted: CorporateBrief | null) {
  const place = placeOfAmendment(mandateId);
  const current = () => readAmendment(readKeptText(place)) ?? submitted;
  const byMember = submitted?.user_edited_fields ?? [];
  /** As a reply may change it: what the member wrote by hand is kept from their own Desk, not from the House. */
  const forReply = () => {
    const now = current();
    return now && { ...now, user_edited_fields: now.user_edited_fields.filter((field) => !byMember.includes(field)) };
  };
  const keep = (brief: CorporateBrief) => {
    // It was handed over as complete as that, and counts for no less because the House adds to it.
    const completeness = Math.max(brief.completeness, submitted?.completeness ?? 0);
    const user_edited_fields = [...new Set([...byMember, ...brief.user_edited_fields])];
    changeKeptText(place, JSON.stringify({ ...brief, workflow_stage: "amendment", completeness, user_edited_fields }));
  };
  const edit = (...given: BlueprintEdit) => {
    const base: CorporateBrief = { ...(current() ?? createEmptyCorporateBrief()), workflow_stage: "amendment" };
    keep(editBlueprint(base, ...given).brief);
  };
  return {
    current,
    forReply,
    keep,
    edit,
    drop: () => {
      changeKeptText(place, "");
      closeOpenEditors(mandateId);
    },
    /** Sends it to the member, with what is still open in the blueprint; answers the proposal's id. */
    propose: async (): Promise<string> => {
      const before = current();
      if (!before || !(await saveWrittenFields(mandateId, before, edit))) {
        throw new Error("Correct what is marked in the blueprint, then send it.");
      }
      return sendToMember({
        kind: "proposals",
        path: `/corporate/mandates/${encodeURIComponent(mandateId)}/proposals`,
        body: {
          title: "Proposed changes by the House",
          body: "Revised project blueprint for your approval.",
          blueprint: current(),
        },
        unconfirmed: "The House did not confirm the proposal, so it wasn't sent. Please try again.",
      });
    },
  };
}
