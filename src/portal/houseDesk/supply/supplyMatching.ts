import type { DemoClient, InventoryItem } from "../bookRecords";
import { isOffplanClass } from "../seedStore";

const LEAST = 0.3;

/** How well something suits a client, from 0 to 1. */
export function matchScore(item: Pick<InventoryItem, "cls">, { interests, kyc }: DemoClient): number {
  const suits = interests.some(
    (interest) => interest === item.cls || (isOffplanClass(interest) && isOffplanClass(item.cls)),
  );
  if (!suits) return 0.18;
  return kyc === "VERIFIED" ? 0.94 : 0.61;
}

/** Whom to offer it to, the likeliest first. */
export const matchingClients = (item: Pick<InventoryItem, "cls">, clients: readonly DemoClient[]) =>
  clients
    .map((client) => ({ client, score: matchScore(item, client) }))
    .filter(({ score }) => score > LEAST)
    .sort((one, other) => other.score - one.score);
