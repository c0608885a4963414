import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { hydrateQuestionMessage, transcriptQuestionText } from "../../chat/questions/questionHistory";
import type { AiMessage, AiSurface, ChatTurnContext } from "../../chat/stream/aiStreamTypes";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { type LiveValue, liveValue } from "../../shell/liveValue";
import { createThreadMessages, isMember, type ThreadMessages } from "../../workspace/conversation/threadMessages";
import { type ParsedCorporateResponse, parseCorporateResponse } from "../reply/parseCorporateResponse";
import { corpStream } from "./corpStream";
import { type ProjectAtHand, readFinishedReply } from "./finishedReply";

declare module "../../chat/memory/chatMessage" {
  interface ChatAnswerParts {
    /** What the Corporate Desk is writing out of sight while its reply arrives. */
    hiddenPart?: ParsedCorporateResponse["streamingStage"];
  }
}

/** A conversation with the Corporate Desk, outside React. */
export interface DeskConversation {
  messages: ThreadMessages;
  /** A reply is on its way; nothing is asked until it is there. */
  busy: LiveValue<boolean>;
}

export function openDeskConversation(opening: string): DeskConversation {
  const messages = createThreadMessages();
  messages.append({ who: "desk", text: opening });
  return { messages, busy: liveValue(false) };
}

interface DeskTurn {
  /** The message as it is sent; a card's answer with its block. */
  text: string;
  surface: AiSurface;
  system: string;
  /** How many of the messages before it the model reads. */
  remembers: number;
  /** What the Desk does until it says so itself. */
  activity: string;
  /** What is attached and named in the message. */
  context?: ChatTurnContext;
  /** The project that is spoken of, as it is whenever this is called. */
  project: () => ProjectAtHand;
  /** The reply may write the whole blueprint, and not only what was found out. */
  mayDesign: boolean;
  /** Ends it with the view. */
  signal?: AbortSignal;
}

const asRead = (messages: ThreadMessages, count: number): AiMessage[] =>
  messages
    .all()
    .slice(-count)
    .map((message) => ({
      role: isMember(message) ? "user" : "assistant",
      content: transcriptQuestionText(message.text, message.ask),
    }));

/**
 * Asks the Corporate Desk, shows its reply as it arrives and answers what the blueprint is from now on; null when it
 * stays as it was.
 */
export async function askDesk(
  { messages, busy }: DeskConversation,
  { text, surface, system, remembers, activity, context, project, mayDesign, signal }: DeskTurn,
): Promise<CorporateBrief | null> {
  if (busy.get()) return null;
  busy.set(true);
  const asked = project();
  const history = asRead(messages, remembers);
  messages.append(hydrateQuestionMessage({ who: "member", text }));
  const { localId } = messages.append({ who: "desk", text: "", streaming: true, activity });
  const reply = await corpStream(
    API_BASE_URL,
    [...history, { role: "user", content: text }],
    system,
    (revealed) => {
      const { visible, streamingStage } = parseCorporateResponse(revealed, { streaming: true });
      messages.patch(localId, { text: visible, hiddenPart: streamingStage });
    },
    { surface, context, signal, onMeta: (doing) => messages.patch(localId, { activity: doing.toUpperCase() }) },
  );
  const { brief, ...said } = readFinishedReply(reply, { userText: text, asked, now: project(), mayDesign });
  messages.patch(localId, { ...said, streaming: false, hiddenPart: null });
  busy.set(false);
  return brief;
}
