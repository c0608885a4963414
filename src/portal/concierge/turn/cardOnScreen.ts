import { showInThread } from "../../../chat/thread/threadView";
import type { InlineCard } from "../../../workspace/cards/inlineCard";

type KeyedCard = Pick<InlineCard, "dedup_key">;

const selectorOf = ({ dedup_key = "" }: KeyedCard) => `[data-dedup-key="${CSS.escape(dedup_key)}"]`;

const findThread = () => document.querySelector('[role="log"]');

/** The member fills it in. */
export const isCardInUse = (card: KeyedCard): boolean => Boolean(document.activeElement?.closest(selectorOf(card)));

/** The member has not gone back to older messages. */
export function isReplyInSight(): boolean {
  const thread = findThread()?.getBoundingClientRect();
  const reply = [...document.querySelectorAll('[role="log"] [data-message]')].at(-1)?.getBoundingClientRect();
  return Boolean(thread && reply && reply.top < thread.bottom && reply.bottom > thread.top);
}

/** Brings a card into view from its top, with the words above it where there is room, once the conversation shows it. */
function lookAt(selector: string): void {
  const look = () => {
    const card = document.querySelector(selector);
    const row = card?.closest("[data-message]");
    const thread = findThread()?.getBoundingClientRect();
    if (!card || !row || !thread) return;
    const { top, bottom } = card.getBoundingClientRect();
    if (top >= thread.top && bottom <= thread.bottom) return;
    const hasRoom = top - row.getBoundingClientRect().top < thread.height / 2;
    showInThread(hasRoom ? row : card);
  };
  // The home board may still stand in its place, and the card's own part may still be loading.
  for (const delay of [0, 150, 500]) setTimeout(look, delay);
}

export const lookAtCard = (card: KeyedCard) => lookAt(selectorOf(card));

/** Only the newest question waits for its answer. */
export const lookAtQuestion = () => lookAt('[data-question-card="open"]');
