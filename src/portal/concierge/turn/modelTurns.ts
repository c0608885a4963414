/*
 * Boils a conversation down to the few messages that the model gets as history. Unusable messages
 * go first, then the last ten are cut out, then refused requests are dropped from those.
 */
import type { ChatMessage } from "../../../chat/memory/chatMessage";
import { transcriptQuestionText } from "../../../chat/questions/questionHistory";
import type { AiMessage } from "../../../chat/stream/aiStreamTypes";
import { WORKFLOW_NOT_AVAILABLE } from "../../../workspace/capabilities/matching/capabilityResolution";
import { isMember } from "../../../workspace/conversation/threadMessages";

const MODEL_HISTORY = 10;
export const BRIEFING_MARK = "⌂ HOUSE BRIEFING";

/** The last messages as the model reads them, without receipts, failures and refusals. Files stand beside a member's words. */
export function modelHistory(messages: readonly ChatMessage[]): AiMessage[] {
  const usable = messages.filter((message) => {
    const { card, failed, text, ask } = message;
    return (!card || isMember(message)) && !failed && !text.startsWith(BRIEFING_MARK) && (text || ask);
  });
  // Cut after the filter, so receipts take none of the ten places. Refusals leave later, so fewer
  // than ten can remain.
  const last = usable.slice(-MODEL_HISTORY);
  const isRefusal = (message?: ChatMessage) =>
    message !== undefined && !isMember(message) && message.text.includes(WORKFLOW_NOT_AVAILABLE);
  // A refusal takes the member's message right before it along: of question, refusal, question
  // only the last question stays.
  return last
    .filter((message, at) => !isRefusal(message) && !(isMember(message) && isRefusal(last[at + 1])))
    .map((message) => ({
      role: isMember(message) ? "user" : "assistant",
      content: message.ask ? transcriptQuestionText(message.text, message.ask) : message.text,
    }));
}
