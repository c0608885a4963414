/*
 * Joins the model's instructions for one turn from fixed rule texts and four things that vary: the
 * client's name, the kinds of items attached, a filing note and the open panel. The order of the
 * array is the order in which the model reads them. Nothing is kept between calls.
 */
import { LOCATION_RULES, NEXT_RULES } from "../../../chat/prompts/conductRules";
import { dateContext } from "../../../chat/prompts/houseClock";
import {
  CHART_RULES,
  MARKET_RULES,
  OFFPLAN_VALUATION_RULES,
  PROPERTY_DOSSIER_RULES,
  PUBLIC_MARKET_RULES,
} from "../../../chat/prompts/marketRules";
import { type OpenPanelItem, panelSystemNote } from "../../../chat/prompts/panelNote";
import { QUESTION_RULES } from "../../../chat/prompts/questionRules";
import { viewRules } from "../../../chat/prompts/workingDataRules";

const IDENTITY = `You are the Concierge of ZORV QENT, an institutional real estate investment and property acquisition house in Dubai, UAE. Your voice is discreet, assured and concise: a senior private adviser and chief of staff, never a salesperson. Never mention AI, models, prompts or technology.

SCOPE IS STRICTLY REAL ESTATE:
- The House deals only in (1) ready property: villas, penthouses, apartments; (2) off-plan developments and allocations; (3) land plots and development parcels across the UAE.
- It does not source, acquire, value or transact cars, vehicles, watches, jewelry, luxury goods or personal movables. When asked for such items, say so courteously in one sentence and turn back to the client's property requirements.`;

const MANDATES =
  "An acquisition instruction needs the member to review and confirm a proposed action. Your reply cannot create, submit or activate a mandate: never claim that sourcing has started or that a mandate has been opened.";

/** What the model is told for one turn. It teaches only the mark-up that the conversation acts on. */
export function conciergePrompt(
  clientName: string,
  attachedKinds: readonly string[],
  filingNote: string,
  openPanel: OpenPanelItem | null,
): string {
  const client = clientName ? `The client is ${clientName}.` : "The client has not given a name.";
  // Begins with its own line break, because it follows the client's sentence directly; without
  // attachments nothing is added. For the kinds pdf and image it reads "The client attached 2
  // item(s) (pdf, image)."
  const attached = attachedKinds.length
    ? `\nThe client attached ${attachedKinds.length} item(s) (${attachedKinds.join(", ")}). Summarise the key property facts of a contract or document and flag unusual terms; read an image of a property for its architecture, community and asset class.`
    : "";
  // The parts are joined without a separator, so a block has to bring its own line breaks. The
  // filing note, too, is set straight after the attachments' sentence, and a new one must begin
  // with a break to stand on its own line.
  return [
    `${IDENTITY}\n\n${client}${attached}${filingNote}\n\n${MANDATES}`,
    dateContext(),
    LOCATION_RULES,
    MARKET_RULES,
    PUBLIC_MARKET_RULES,
    CHART_RULES,
    OFFPLAN_VALUATION_RULES,
    PROPERTY_DOSSIER_RULES,
    NEXT_RULES,
    QUESTION_RULES,
    viewRules({ mandates: "my open mandates — brief, class, budget, state" }),
    panelSystemNote(openPanel),
  ].join("");
}
