import type { CorporateBook } from "../../../chat/corporatePrompts/corporateBookContext";
import type { CorporateBrief } from "../../../chat/corporatePrompts/corporateBrief";
import { corpPersona } from "../../../chat/corporatePrompts/corpPersona";
import { LOCATION_RULES, NAV_RULES, NEXT_RULES } from "../../../chat/prompts/conductRules";
import { dateContext } from "../../../chat/prompts/houseClock";
import { panelSystemNote } from "../../../chat/prompts/panelNote";
import { viewRules } from "../../../chat/prompts/workingDataRules";
import type { PromptedTurn } from "./promptedTurn";

const ATTACHED =
  "Examine them and relate them to the project or to the member's corporate affairs: a specification, a supplier document, a contract. Summarise what each one is, and fold it into the blueprint or offer the House's review.";

/** Members call their projects mandates, too. */
const WORKING_DATA = viewRules({
  mandates: 'the property searches alone. Corporate projects are listed by the words "Open corporate services"',
});

export interface CorporateTurn extends PromptedTurn {
  /** What the House has approved for the Private Office's replies. */
  knowledge: string;
  book: CorporateBook;
  /** The blueprint under way. */
  brief: Partial<CorporateBrief> | null;
  /** Its id; null until the House has it. */
  briefId?: string | null;
}

/** What the model is told for one turn at the Private Office. */
export function corporateConciergePrompt(turn: CorporateTurn): string {
  const { clientName, standing, attachedKinds, notes, openPanel, now, knowledge, book, brief, briefId } = turn;
  const count = attachedKinds.length;
  return [
    corpPersona(knowledge, `a private client (${clientName}, ${standing})`, { ...book, brief }, { currentId: briefId }),
    `\n\n${count ? `The member attached ${count} item(s). ${ATTACHED}` : ""}${notes}`,
    dateContext(now),
    LOCATION_RULES,
    NEXT_RULES,
    NAV_RULES,
    WORKING_DATA,
    panelSystemNote(openPanel),
  ].join("");
}
