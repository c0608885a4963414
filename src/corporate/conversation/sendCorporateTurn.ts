import { corpPersona } from "../../chat/corporatePrompts/corpPersona";
import { isAnswerTurn } from "../../chat/questions/questionAnswers";
import type { ChatTurnContext } from "../../chat/stream/aiStreamTypes";
import { asText } from "../../session/requests/replyFields";
import type { LiveValue } from "../../shell/liveValue";
import { knownCorporateBook } from "../books/corporateBooks";
import { newProjectIn } from "../brief/corporateTurns";
import { briefToldWith } from "../brief/sanitizeCorporateBrief";
import { activeBlueprint, activeDraft } from "../drafts/blueprintStore";
import { saveProjectSoon, takeReplyBlueprint } from "../drafts/projectActions";
import { startNewCorporateProject } from "../drafts/projectChoices";
import { type ProjectDesk, projectNow } from "../drafts/projectDesk";
import { askDesk, type DeskConversation } from "./deskConversation";

/** How many messages before this one the model reads. */
const REMEMBERED = 12;
const ENOUGH_TO_DESIGN = 45;
const ASKS_FOR_DESIGN = /\b(generate|prepare|create|build|finali[sz]e)\s+(the\s+)?(full\s+)?blueprint\b/i;

interface CorporateTurn {
  text: string;
  context?: ChatTurnContext;
  /** The member has asked for the whole blueprint by a button. */
  mayDesign?: boolean;
  /** How the member is described to the model. */
  roleLabel: string;
}

/** Sends one message of the member's to the Corporate Desk, whose reply may go on with the project. */
export async function sendCorporateTurn(
  desk: ProjectDesk,
  talk: LiveValue<DeskConversation>,
  { text, context, roleLabel, ...turn }: CorporateTurn,
): Promise<void> {
  const conversation = talk.get();
  if (!text.trim() || conversation.busy.get()) return;
  desk.host.fail("");
  const record = desk.store.get();
  const brief = activeBlueprint(record);
  const mayDesign =
    turn.mayDesign ||
    ["confirmation", "blueprint"].includes(brief?.workflow_stage ?? "") ||
    (brief?.completeness ?? 0) >= ENOUGH_TO_DESIGN ||
    ASKS_FOR_DESIGN.test(text);
  const system = corpPersona(
    asText(record.catalog?.prompt_digest),
    roleLabel,
    { ...knownCorporateBook(), brief },
    {
      allowBlueprintGeneration: mayDesign,
      currentBrief: briefToldWith(text, brief),
      currentId: activeDraft(record)?.id ?? null,
      inWorkspace: true,
    },
  );
  const reply = askDesk(conversation, {
    text,
    surface: "corporate",
    system,
    remembers: REMEMBERED,
    activity: "SCOPING YOUR BRIEF",
    context,
    project: () => projectNow(desk),
    mayDesign,
  });
  // What was asked stands in the project, also when the member leaves before the reply is there.
  saveProjectSoon(desk);
  const next = await reply;
  if (talk.get() !== conversation) return;
  if (next) takeReplyBlueprint(desk, next, text);
  // Also a reply that only asks belongs to the project.
  else saveProjectSoon(desk);
}

/**
 * Takes what the member has written. It may begin a project, for which the open one is saved first: then the answer comes
 * later, and is false when the words stay where they are. Words that say no more are taken "alone": nothing is sent.
 */
export function takeCorporateWords(
  desk: ProjectDesk,
  talk: LiveValue<DeskConversation>,
  turn: CorporateTurn,
): Promise<boolean | "alone"> | undefined {
  const begins = isAnswerTurn(turn.text) ? null : newProjectIn(turn.text);
  if (!begins) {
    void sendCorporateTurn(desk, talk, turn);
    return undefined;
  }
  return startNewCorporateProject(desk).then((isBegun) => {
    if (!isBegun) return false;
    if (begins === "alone") return begins;
    void sendCorporateTurn(desk, talk, turn);
    return true;
  });
}
