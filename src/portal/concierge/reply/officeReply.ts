import { knownCorporateBook } from "../../../corporate/books/corporateBooks";
import { briefToldWith } from "../../../corporate/brief/sanitizeCorporateBrief";
import { type ProjectAtHand, readFinishedReply } from "../../../corporate/conversation/finishedReply";
import { activeBlueprint, activeDraft, type BlueprintRecord } from "../../../corporate/drafts/blueprintStore";
import { takeReplyBlueprint } from "../../../corporate/drafts/projectActions";
import { parseCorporateResponse } from "../../../corporate/reply/parseCorporateResponse";
import { asText } from "../../../session/requests/replyFields";
import { changeThread } from "../../state/terminalStore";
import type { Turn } from "../turn/conciergeTurn";
import { corporateConciergePrompt } from "../turn/corporateConciergePrompt";
import { promptedTurn, type TurnTold } from "../turn/systemPrompt";
import { asksOnPhone } from "./asksOnPhone";

/** What the model is told for one turn at the Private Office. */
export const officePrompt = ({ store, input }: Turn, project: BlueprintRecord, told: TurnTold): string =>
  corporateConciergePrompt({
    ...promptedTurn(store.get(), told),
    knowledge: asText(project.catalog?.prompt_digest),
    book: knownCorporateBook(),
    brief: briefToldWith(input.text, activeBlueprint(project)),
    briefId: activeDraft(project)?.id ?? null,
  });

/** What can be read of an answer that is still arriving. */
export const officeWords = (reply: string) => parseCorporateResponse(reply, { streaming: true }).visible;

/** With these words a member wants to see what becomes of their project, and with those it as it stands. */
const SPEAKS_OF_PROJECT = /\b(blueprint|brief|scope|proposal|mandate|project|build|create|open|show)\b/i;
const NAMES_BLUEPRINT = /\b(blueprint|brief)\b/i;

/** The Private Office's replies may bring a project's blueprint, or a card in looser words. */
export function takeOfficeReply({ store, thread, blueprint, input, flags }: Turn, reply: string, asked: ProjectAtHand) {
  const { text, ask, brief } = readFinishedReply(reply, {
    userText: input.text,
    asked,
    now: blueprint.store.get(),
    mayDesign: ["confirmation", "blueprint"].includes(activeBlueprint(asked)?.workflow_stage ?? ""),
  });
  if (brief) {
    takeReplyBlueprint(blueprint, brief, input.text);
    changeThread(store, thread.id, { project: blueprint.store.get().draft, isOnlyShown: false });
  }
  const isAsked = brief
    ? input.source !== "followup" && (!input.text || SPEAKS_OF_PROJECT.test(input.text))
    : blueprint.store.get().blueprint && flags.asksForPanel && NAMES_BLUEPRINT.test(input.text);
  if (isAsked && !asksOnPhone({ text, ask })) blueprint.host.show();
  return { text, ask };
}
