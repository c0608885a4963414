/*
 * Turns a blueprint whose fields may be missing or of an unexpected kind into one Markdown text.
 * The helpers return either a finished block that ends in a blank line or "", so the blocks are
 * joined without a separator and a missing one leaves no gap. The heading, the line under it and
 * the closing notice are there for every record.
 */
import { plainText } from "../../chat/directives/payloadFields";
import { asList, isRecord } from "../../session/requests/replyFields";
import { isMeaningfulBriefValue } from "../brief/briefValues";
import { filterCorporatePlatforms, resolveCorporateDivision } from "../brief/corporateDivision";
import { formatCorporateServiceLabel } from "../brief/corporateServices";

const NOTICE =
  "*Commercial notice: Any target budget envelope or indicative commercial framework above is a preliminary, non-binding scoping estimate. Binding pricing and payment tranches are issued exclusively through an approved Formal House Quotation (CQ-*) from the Zorv Qent Private Office.*";

/**
 * Trimmed, so that a text of blanks becomes "" and gives way to a fallback or a filter.
 */
const wordsOf = (value: unknown) => plainText(value).trim();
const textsOf = (list: unknown) => asList(list).map(wordsOf).filter(Boolean);

/** Two blanks at a line's end break it without beginning a paragraph. */
const labelled = (label: string, text: string) => `**${label}**  \n${text}\n\n`;
/**
 * The value is judged as it was given, before it is made into words: a budget of "TBD" gives no
 * block at all.
 */
const field = (label: string, value: unknown) => (isMeaningfulBriefValue(value) ? labelled(label, wordsOf(value)) : "");
const inline = (label: string, texts: string[]) => (texts.length > 0 ? labelled(label, texts.join(" · ")) : "");
/**
 * Each item ends its own line and the last line break closes the list: ["Portal"] under
 * "Deliverables" becomes "## Deliverables\n\n- Portal\n\n".
 */
const section = (label: string, texts: string[]) =>
  texts.length > 0 ? `## ${label}\n\n${texts.map((text) => `- ${text}\n`).join("")}\n` : "";

/**
 * Numbers count from 1. At 0, the title "Scoping", phase "Discovery", timeline "2 weeks" and
 * status "pending" give "1. **Scoping** (Discovery)" with "2 weeks · pending" on the line below.
 */
function milestoneText(given: unknown, at: number): string {
  // A bare text serves as the title, so "Handover" at 1 gives "2. **Handover**".
  const milestone = isRecord(given) ? given : { title: given };
  const [title, phase, detail] = [milestone.title, milestone.phase, milestone.detail].map(wordsOf);
  const when = textsOf([milestone.timeline, milestone.status]).join(" · ");
  const deliverable = isMeaningfulBriefValue(milestone.deliverable) && `Deliverable: ${wordsOf(milestone.deliverable)}`;
  // Without a title the phase becomes the name, and then isn't repeated in brackets.
  const name = `${at + 1}. **${title || phase || "Milestone"}**${title && phase ? ` (${phase})` : ""}`;
  // The two blanks break the line, and the three after it set the next one under the item's text.
  // Empty parts are dropped first, so they leave no bare line.
  return [name, when, deliverable, detail].filter(Boolean).join("  \n   ");
}

/**
 * A milestone's text has no line break at its end, unlike the items of a section, so the breaks
 * are put in here.
 */
function milestonesText(milestones: unknown[]): string {
  return milestones.length > 0 ? `## Milestones\n\n${milestones.map(milestoneText).join("\n")}\n\n` : "";
}

/** A project blueprint as a document in Markdown. */
export function briefToMarkdown(brief: unknown): string {
  if (!isRecord(brief)) return "# Project Blueprint\n";
  const division = resolveCorporateDivision(brief);
  // The order here is that of the document. Deliverables also lose placeholders such as "tbc",
  // while requirements, assumptions and questions lose only empty texts.
  return [
    `# ${wordsOf(brief.title) || "Project blueprint"}\n\n`,
    `*${["Prepared with the ZORV QENT Private Office", division].filter(Boolean).join(" · ")}*\n\n`,
    field("Division", division),
    field("Business", brief.business_type),
    field("Objective", brief.objective),
    field("Scope", brief.scope),
    field("Jurisdiction", brief.jurisdiction),
    field("Target market", brief.target_market),
    field("Users / audience", brief.users),
    field("Stage", brief.stage),
    field("Timeline", brief.timeline),
    field("Target budget envelope (client-stated)", brief.budget),
    section("Deliverables", textsOf(brief.deliverables).filter(isMeaningfulBriefValue)),
    section("Confirmed requirements", textsOf(brief.confirmed_requirements)),
    field(
      "Indicative commercial framework (PRELIMINARY ESTIMATE · NON-BINDING · SUBJECT TO FORMAL ZORV QENT QUOTATION)",
      brief.indicative_estimate,
    ),
    inline("ZORV QENT services", asList(brief.services).map(formatCorporateServiceLabel).filter(Boolean)),
    inline("Dravelin platforms", filterCorporatePlatforms(brief.platforms, brief)),
    field("Architecture & technical approach", brief.architecture),
    field("Feasibility, risks & alternatives", brief.feasibility_risks),
    field("Obstacles", brief.obstacles),
    field("The Desk's recommendation", brief.recommendation),
    section("Working assumptions (subject to confirmation)", textsOf(brief.assumptions)),
    section("Open questions to confirm", textsOf(brief.unanswered_questions)),
    milestonesText(asList(brief.milestones)),
    `---\n\n${NOTICE}\n`,
  ].join("");
}
