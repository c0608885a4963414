/*
 * Builds the two complete prompts for a House officer's conversation about a project, one to price
 * it and one to amend it. Both open with the same voice and optional knowledge and show the
 * blueprint through `briefJson`. Only the amendment also teaches the `BRIEF_SCHEMA` line and its
 * rules, since pricing is mere discussion and must yield no directive.
 */
import { asList, asRecord, asText } from "../../session/requests/replyFields";
import { amendingRules, BRIEF_SCHEMA, briefJson, type CorporateBrief } from "./corporateBrief";

/**
 * Follows a comma in both prompts, hence the small first letter, and closes the sentence itself.
 */
const OFFICER_VOICE =
  "in the voice of a discreet, experienced institutional corporate desk. Never mention AI models or technology providers.";

/** The approved knowledge as a paragraph of its own, when there is any. */
const knowledgeParagraph = (knowledge: string | null | undefined) => (knowledge ? `\n\n${knowledge}` : "");

/** The whole prompt of the conversation in which a House officer prices a delivered project. */
export function corporatePricingPrompt(
  knowledge: string | null | undefined,
  blueprint: Partial<CorporateBrief> | null | undefined,
  milestones: readonly unknown[] | null | undefined,
  currency?: string | null,
): string {
  // An empty list joins to "", which the prompt below turns into "(none yet)".
  const titles = asList(milestones)
    .map((milestone) => `- ${asText(asRecord(milestone).title)}`)
    .join("\n");
  // The limits may cut the blueprint in the middle of a value; the model just reads it here and
  // writes none back.
  return `You assist a House Corporate Desk officer who is pricing a delivered project, ${OFFICER_VOICE}${knowledgeParagraph(knowledge)}

The approved project blueprint is:
${briefJson(blueprint).slice(0, 10_000)}

The delivery milestones are:
${titles.slice(0, 2000) || "(none yet)"}

Help the officer reach a fair, defensible cost in ${currency || "AED"}: suggest line items with indicative amounts and a sensible payment structure (a deposit plus one tranche per milestone, or full payment in advance), and flag any scope or risk that materially affects the price. Write plain prose of two to four sentences. Set NO binding price: the officer enters and confirms every figure in the quote form beside this chat. No guarantees of outcomes, funding or approvals. No JSON and no hidden directives: this is a discussion, not a form.`;
}

/** The whole prompt of the conversation in which a House officer amends a member's project. */
export function corporateAmendmentPrompt(
  knowledge: string | null | undefined,
  blueprint: Partial<CorporateBrief> | null | undefined,
  member?: string | null,
): string {
  // The blueprint goes in uncut because a changed list has to be written again with all its
  // entries, which the model can do only if it sees them all.
  return `You assist a House Corporate Desk officer who is amending an existing member project on behalf of the House, ${OFFICER_VOICE}${knowledgeParagraph(knowledge)}

The member is ${member || "a corporate member"}. The project's CURRENT approved blueprint is:
${briefJson(blueprint)}

Revise the project with the officer (most often the timeline, the milestone plan, the scope, the objective or the recommended services) and discuss each change plainly in two to four sentences. When something changes, write on a NEW final line in this form:
${BRIEF_SCHEMA}
${amendingRules(blueprint ?? {})}
Keep four to seven milestones with realistic phases and timelines. The officer never sees that line: the interface renders the amended presentation beside the chat, and the officer sends it to the member as the House's proposed changes. No JSON or lists in the visible prose.`;
}
