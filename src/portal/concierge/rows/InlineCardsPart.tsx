/*
 * Renders the action cards of a reply and takes a dismissed one out of its message; only the last
 * card of the newest message counts as newest.
 */
import { use, useSyncExternalStore } from "react";
import { ActionCard } from "../../../workspace/cards/ActionCard";
import type { AnswerPartProps } from "./answerParts";
import { ThreadActions } from "./threadActions";

/** What the House proposes with a reply, for the member to confirm. */
export function InlineCardsPart({ messages, message: { localId, inlineCards = [] } }: AnswerPartProps) {
  const { onFollowUp, onConfirmCard, onDismissCard } = use(ThreadActions);
  const ids = useSyncExternalStore(messages.onList, messages.ids);
  return inlineCards.map((card, at) => (
    <ActionCard
      key={card.seq}
      card={card}
      newest={localId === ids.at(-1) && at === inlineCards.length - 1}
      onSendPrompt={onFollowUp}
      onConfirm={onConfirmCard}
      onDismiss={({ seq }) => {
        // Read anew at the click, so that a card changed since the last drawing isn't put back in
        // its old state.
        const kept = messages.get(localId)?.inlineCards?.filter((each) => each.seq !== seq);
        messages.patch(localId, { inlineCards: kept });
        onDismissCard(seq);
      }}
    />
  ));
}
