import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import type { QuestionCardAsk } from "../../chat/questions/questionRequest";
import { activeBlueprint, type BlueprintRecord } from "../drafts/blueprintStore";
import { parseCorporateResponse } from "../reply/parseCorporateResponse";

/** A view's project, as a turn finds it. */
export type ProjectAtHand = Pick<BlueprintRecord, "blueprint" | "submittedId" | "project">;

interface AnsweredTurn {
  /** The member's message. */
  userText: string;
  /** The project when the message was sent, and as it is now. */
  asked: ProjectAtHand;
  now: ProjectAtHand;
  /** The reply may write the whole blueprint, and not only what was found out. */
  mayDesign: boolean;
}

interface FinishedReply {
  /** Never empty, unless there is a card. */
  text: string;
  ask: QuestionCardAsk | null;
  /** What the blueprint is from now on; null when the reply changes nothing. */
  brief: CorporateBrief | null;
}

/**
 * Reads a whole reply of the Corporate Desk, "" for one that failed. Its brief counts only for the project that it was
 * asked about: not for one opened meanwhile, and not for one that the House has by now.
 */
export function readFinishedReply(reply: string, { userText, asked, now, mayDesign }: AnsweredTurn): FinishedReply {
  const { visible, ask, brief } = parseCorporateResponse(reply, {
    previousBrief: activeBlueprint(now),
    // One that has only been read since then was there before.
    askedBrief: activeBlueprint(asked) ?? undefined,
    userText,
    allowBlueprintGeneration: mayDesign,
  });
  const isSameProject = asked.project === now.project && asked.submittedId === now.submittedId;
  return { text: visible || (ask ? "" : "…"), ask, brief: isSameProject ? brief : null };
}
