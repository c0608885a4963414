import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import type { QuestionCardAsk } from "../../chat/questions/questionRequest";
import { asText } from "../../session/requests/replyFields";
import { corporateBooks, OWN_OFFICE } from "../books/corporateBooks";
import { activeBlueprint, activeDraft, type BlueprintRecord } from "../drafts/blueprintStore";
import { parseCorporateResponse } from "../reply/parseCorporateResponse";

/** A view's project, as a turn finds it. */
export type ProjectAtHand = Pick<BlueprintRecord, "blueprint" | "draft" | "submittedId" | "project">;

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

const sameTitle = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase();

/**
 * The project that a reply begins anew though the member has it already. One that was declined may begin anew; and while
 * nobody knows which one the conversation is about, a draft of that title may be its own.
 */
function twinOf({ title }: CorporateBrief, now: ProjectAtHand) {
  if (activeBlueprint(now) || activeDraft(now)) return undefined;
  const listed = corporateBooks.mandates.known(OWN_OFFICE).answer ?? [];
  const mayBegin = (status: unknown) => status === "declined" || (now.draft === undefined && status === "draft");
  return listed.find((row) => sameTitle(asText(row.title), title) && !mayBegin(row.status));
}

/** The words above it say that something has changed. */
const TOO_LATE =
  "· This answer came too late, and changes no project. You can change one in the corporate services, under “MY PROJECTS”.";

/**
 * Reads a whole reply of the Corporate Desk, "" for one that failed. Its brief counts only for the project that it was
 * asked about: not for one opened meanwhile, and not for one that the House has by now. Nor does it begin one anew.
 */
export function readFinishedReply(reply: string, { userText, asked, now, mayDesign }: AnsweredTurn): FinishedReply {
  const isSameProject =
    asked.project === now.project && asked.submittedId === now.submittedId && !now.draft?.isBeingSubmitted;
  const { visible, ask, brief } = parseCorporateResponse(reply, {
    // An amendment names no title: read beside nothing it would be no brief, and nobody heard that it came too late.
    previousBrief: isSameProject ? activeBlueprint(now) : {},
    // One that has only been read since then was there before.
    askedBrief: activeBlueprint(asked) ?? undefined,
    userText,
    allowBlueprintGeneration: mayDesign,
  });
  const twin = brief && isSameProject && twinOf(brief, now);
  if (twin) {
    const isOpen = twin.status === "draft" || twin.status === "submitted";
    const way = isOpen
      ? "You change it in the corporate services, under “MY PROJECTS”."
      : "To change it, write to the Desk.";
    const note = `· “${brief.title}” is among your projects already, and stays as it is. ${way} If you wish for another one, say what it is called.`;
    return { text: [visible, note].filter(Boolean).join("\n\n"), ask, brief: null };
  }
  if (brief && !isSameProject) return { text: [visible, TOO_LATE].filter(Boolean).join("\n\n"), ask, brief: null };
  return { text: visible || (ask ? "" : "…"), ask, brief };
}
