/*
 * Reads the offers on a disposal and sends the client's answer to one. An answer goes to a path
 * below that of the offers, and a counter takes its terms from the check of the typed figure,
 * which must have passed first.
 */
import { askHouse } from "../../session/requests/askHouse";
import { askInDetail } from "../../session/requests/askInDetail";
import { asRecord, asText } from "../../session/requests/replyFields";
import { asCount, asId, asTrue, listOf, record } from "../../session/requests/replyRecords";

const readOffers = listOf(
  record({ ref: asId, amount_aed: asCount, expires_at: asText, status: asText, actionable: asTrue }),
);
/** What a buyer offers through the House. */
export type DisposalOffer = ReturnType<typeof readOffers>[number];

export type OfferAnswer = "accept" | "decline" | "counter";

/**
 * The id is encoded so that it stays one segment: "DP/1" becomes "DP%2F1".
 */
const offersPath = (disposalId: string) => `/client/disposals/${encodeURIComponent(disposalId)}/offers`;

export async function fetchOffers(disposalId: string, signal?: AbortSignal): Promise<DisposalOffer[]> {
  const { items } = asRecord(await askHouse(offersPath(disposalId), { signal }));
  return readOffers(items, {});
}

/** What a counter says; undefined while its figure is none. */
export function counterTerms(figure: string, note: string): { counter_price_aed: number; note?: string } | undefined {
  // "1500000.6" becomes 1500001; "", "0.4" and "1,500,000" end as 0 or NaN and are refused below.
  const price = Math.round(Number(figure));
  // A figure that rounds to nothing is none.
  if (!(price > 0 && Number.isFinite(price))) return undefined;
  // Spreading an empty string adds nothing, so a blank note leaves no key.
  return { counter_price_aed: price, ...(note.trim() && { note: note.trim() }) };
}

export const instructOffer = (disposalId: string, ref: string, instruction: OfferAnswer, terms: object = {}) =>
  askInDetail(`${offersPath(disposalId)}/${encodeURIComponent(ref)}/instruction`, {
    mayBeEmpty: true,
    body: { instruction, ...terms },
    otherwise: () => "The instruction could not be sent. The Desk remains reachable in your deal room chat.",
  });
