import type { ImportAnswers, ImportReadCard } from "./importConsole";

/** The first secure address in a text, without the signs that end a sentence. */
export function detectImportUrl(text: string): string | null {
  const [found = ""] = /https:\/\/[^\s<>"'`“”‘’]+/i.exec(text) ?? [];
  const address = found.replace(/[.,;:!?)\]}"'”’]+$/, "");
  return address.length >= 13 && address.length <= 2048 ? address : null;
}

/** The questions that still stand in an import's way. */
export const unansweredBlocking = ({ questions }: Pick<ImportReadCard, "questions">, answers: ImportAnswers) =>
  questions.filter(({ id, blocking }) => blocking && !(answers[id] ?? "").trim()).map(({ id }) => id);

export const canCommitImport = (card: ImportReadCard, answers: ImportAnswers) =>
  card.offer === "inventory" && unansweredBlocking(card, answers).length === 0;

/** A partner lists what is theirs, unless they say otherwise. */
export function partnerOwnListingsDefault({ lane, offer, questions }: ImportReadCard): ImportAnswers {
  const asks = questions.some(({ id, choices }) => id === "own_listings" && choices.includes("yes"));
  return lane === "partner" && offer === "inventory" && asks ? { own_listings: "yes" } : {};
}

/** Whether a card belongs to a view that has been left. */
export const importCardIsStale = (card: Pick<ImportReadCard, "viewId"> | null | undefined, viewId: string) =>
  Boolean(card) && card?.viewId !== viewId;

export const importThreadFor = (card: Pick<ImportReadCard, "convId"> | null | undefined, conversationId?: string) =>
  card?.convId || conversationId || null;
