import type { InlineCard } from "../../../workspace/cards/inlineCard";

type KeyedCard = Pick<InlineCard, "dedup_key">;

const selectorOf = ({ dedup_key = "" }: KeyedCard) => `[data-dedup-key="${CSS.escape(dedup_key)}"]`;

const findThread = () => document.querySelector('[role="log"]');

/** The member fills it in. */
export const isCardInUse = (card: KeyedCard): boolean => Boolean(document.activeElement?.closest(selectorOf(card)));

/** The member has the newest message in view. */
export function isFollowingThread(): boolean {
  const thread = findThread();
  return thread !== null && thread.scrollHeight - thread.scrollTop - thread.clientHeight < 80;
}

/** Brings a card into view from its top, with the words above it where there is room, once the conversation shows it. */
function lookAt(selector: string): void {
  const look = () => {
    const card = document.querySelector(selector);
    const row = card?.closest("[data-message]");
    if (!card || !row) return;
    const words = card.getBoundingClientRect().top - row.getBoundingClientRect().top;
    const hasRoom = words < (findThread()?.clientHeight ?? 0) / 2;
    (hasRoom ? row : card).scrollIntoView({ block: "start", behavior: "instant" });
  };
  // The home board may still stand in its place, and the card's own part may still be loading.
  for (const delay of [0, 150, 500]) setTimeout(look, delay);
}

export const lookAtCard = (card: KeyedCard) => lookAt(selectorOf(card));

/** Only the newest question waits for its answer. */
export const lookAtQuestion = () => lookAt('[data-question-card="open"]');
