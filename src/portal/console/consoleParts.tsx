/*
 * Draws what a console reply carries besides its words: web results, market data, a question or
 * action cards. An entry gives null when its message has nothing of the kind. Cards take their
 * actions from the thread's context and write a dismissal back into the message store, while a
 * question that is the newest on mounting scrolls its row into view.
 */
import { use, useEffect, useRef } from "react";
import { showInThread } from "../../chat/thread/threadView";
import { lazyView } from "../../ui/lazy/lazyView";
import { ActionCard } from "../../workspace/cards/ActionCard";
import type { AnswerPartProps, AnswerParts } from "../../workspace/conversation/answerPart";
import { QuestionPart } from "../../workspace/conversation/QuestionPart";
import { ThreadActionsContext } from "../../workspace/conversation/threadActions";
import { WebPart } from "../../workspace/conversation/WebPart";

const MarketCards = lazyView(async () => (await import("../../market/answers/MarketCards")).MarketCards);

/** What the House proposes with its words. */
function ActionCards({ messages, message: { localId, inlineCards = [] }, newest }: AnswerPartProps) {
  const { onFollowUp, onConfirmCard, onDismissCard } = use(ThreadActionsContext);
  // Only the last card of the newest message counts as newest: of three, the one at index 2.
  return inlineCards.map((card, at) => (
    <ActionCard
      key={card.seq}
      card={card}
      newest={newest && at === inlineCards.length - 1}
      onSendPrompt={onFollowUp}
      onConfirm={onConfirmCard}
      onDismiss={() => {
        // Read from the store anew, because `inlineCards` dates from the render and could bring
        // back a card that has gone since.
        const left = messages.get(localId)?.inlineCards?.filter(({ seq }) => seq !== card.seq);
        messages.patch(localId, { inlineCards: left, cardDismissed: true });
        onDismissCard(card);
      }}
    />
  ));
}

/** A card is read from its first question, with the words above it; the thread would show its end. */
function Question(props: AnswerPartProps) {
  const place = useRef<HTMLDivElement>(null);
  // Holds the value of the first render, which is the one that the effect reads when it runs on
  // mounting.
  const isNew = useRef(props.newest);
  useEffect(() => {
    const row = place.current?.closest("[data-message]");
    if (row && isNew.current) showInThread(row);
  }, []);
  return (
    <div ref={place}>
      <QuestionPart {...props} />
    </div>
  );
}

/** What can stand below the words of the console's replies, from top to bottom. */
export const consoleParts: AnswerParts = {
  web: (props) => (props.message.webResults?.length ? <WebPart {...props} /> : null),
  market: ({ message: { market } }) => (market ? <MarketCards data={market} /> : null),
  question: (props) => (props.message.ask ? <Question {...props} /> : null),
  cards: (props) => (props.message.inlineCards?.length ? <ActionCards {...props} /> : null),
};
