/*
 * Turns the concierge's desk into the set of actions that a message's parts can call. Whether a
 * reply is running and which conversation is open come from the terminal's state; sending goes
 * through `sendPressed`, panels and cards through the desk's capabilities. The memo hands out the
 * same object until one of these changes.
 */
import { useMemo } from "react";
import { answerToText } from "../../../chat/questions/questionAnswers";
import { currentThread, type TerminalStore } from "../../state/terminalStore";
import { useTerminal } from "../../state/useTerminal";
import type { ConciergeDesk } from "../conciergeDesk";
import { isOpening } from "../state/threadHistory";
import { toTurnInput } from "../turn/turnInput";
import type { MessageActions } from "./threadActions";

/** What the parts of the concierge's messages can do. */
export function useMessageActions(
  store: TerminalStore,
  { sendPressed, focusComposer, workflows: { capabilities } }: ConciergeDesk,
): MessageActions {
  const busy = useTerminal(({ concierge }) => concierge.running !== null);
  const convId = useTerminal((record) => currentThread(record)?.convId ?? "");
  return useMemo<MessageActions>(
    () => ({
      convId,
      busy,
      onFollowUp: (question) => void sendPressed(toTurnInput(question, "followup")),
      openPanel: capabilities.openPanel,
      onConfirmCard: capabilities.upsertInlineCard,
      onDismissCard: (seq) => {
        capabilities.dismissInlineCard(seq);
        focusComposer();
      },
      onAnswer: async ({ request, rid }, answers) => {
        // Asks the store at the moment of answering, not at the last drawing. Throwing rejects the
        // promise, which is how the question card learns that its answer wasn't sent.
        if (isOpening(store.get())) throw new Error("Opening your conversation with the House. Try again in a moment.");
        if (!sendPressed(toTurnInput(answerToText(request, answers, rid)))) {
          throw new Error("Wait for the current reply to finish, then continue.");
        }
      },
    }),
    [store, busy, convId, sendPressed, focusComposer, capabilities],
  );
}
