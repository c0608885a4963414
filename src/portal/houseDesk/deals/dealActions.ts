import { deviceAedText } from "../../../ui/formats/moneyText";
import type { DeskDeal } from "../bookRecords";
import { type DeskBook, note, tellClient } from "../deskBook";
import { DESK_OFFICER, gatesOf, MLRO_OFFICER } from "../seedStore";
import type { CostLine } from "./deskDeals";

declare module "../../../chat/memory/chatMessage" {
  interface ChatMessageCards {
    /** The House's figure for a deal. */
    quote: { dealId: string };
  }
}

const NEGOTIATION = "Desk · Negotiation";
const SELLER_ANSWERS_MS = 1200;
/** What a seller asks above the House's offer. */
const COUNTER = 1.045;
/** What the House pays of the figure that it quotes, until terms are agreed. */
const USUAL_BASIS = 0.9;

const dealOf = (book: DeskBook, id: string) => book.get().deals.find((deal) => deal.id === id);

const changeDeal = (book: DeskBook, id: string, changes: (deal: DeskDeal) => Partial<DeskDeal>) =>
  book.change(({ deals }) => ({
    deals: deals.map((deal) => (deal.id === id ? { ...deal, ...changes(deal) } : deal)),
  }));

const lineOf = (dealId: string) => `TH-${dealId}`;

/** Gives the client the House's all-in figure, which doesn't change any more. */
export function confirmQuote(book: DeskBook, id: string, lines: readonly CostLine[], total: number): void {
  const deal = dealOf(book, id);
  if (!deal) return;
  const basis = Math.round((lines[0]?.[1] ?? 0) * USUAL_BASIS);
  changeDeal(book, id, ({ basisCost }) => ({
    state: "quote_confirmed",
    quote: { lines, total, status: "confirmed" },
    basisCost: basisCost || basis,
  }));
  const figure = deviceAedText(total);
  tellClient(book, lineOf(id), {
    who: "agent",
    text: `Your all-in figure for ${deal.asset.title} is confirmed: ${figure}. Itemised below — this figure will not change. Nothing binds until you accept.`,
    card: { type: "quote", dealId: id },
  });
  note(book, "Desk", "quote.confirmed", `${id} · all-in ${figure} · fixed`);
}

/** Offers the seller an amount; unless terms are locked by then, they answer with a higher one. */
export function sendOffer(book: DeskBook, id: string, amount: number, reason: string): void {
  changeDeal(book, id, ({ offers = [] }) => ({ offers: [...offers, { dir: "out", amount, note: reason }] }));
  note(book, NEGOTIATION, "offer.sent", `${id} · ${deviceAedText(amount)} · ${reason}`);
  setTimeout(() => {
    if (dealOf(book, id)?.agreedAmount) return;
    const counter = Math.round(amount * COUNTER);
    changeDeal(book, id, ({ offers = [] }) => ({
      offers: [...offers, { dir: "in", amount: counter, note: "Seller counter via broker" }],
    }));
    note(book, "SELLER", "counter.received", `${id} · ${deviceAedText(counter)}`);
  }, SELLER_ANSWERS_MS);
}

export function acceptTerms(book: DeskBook, id: string, amount: number): void {
  changeDeal(book, id, () => ({ agreedAmount: amount, basisCost: amount }));
  note(book, NEGOTIATION, "negotiation.agreed", `${id} · terms locked ${deviceAedText(amount)}`);
}

/** Records that the client has accepted the House's figure: the gates open. */
export function acceptQuote(book: DeskBook, id: string): void {
  const deal = dealOf(book, id);
  // Accepted once more, every gate would close again.
  if (!deal?.quote || deal.state !== "quote_confirmed") return;
  const { quote, cls } = deal;
  changeDeal(book, id, () => ({
    state: "in_execution",
    quote: { ...quote, status: "accepted" },
    gates: gatesOf(cls).map((name) => ({ name, cleared: false, by: null })),
  }));
  const text =
    "Accepted. Execution has begun — the gates are open and the House will write here only when something needs you or something is done.";
  tellClient(book, lineOf(id), { who: "agent", text }, false);
  note(book, deal.clientId, "quote.accepted", `${id} · ${deviceAedText(quote.total)} · gates opened`);
}

/** Clears one of a deal's gates; with the last one the deal is settled. */
export function clearGate(book: DeskBook, id: string, index: number): void {
  const deal = dealOf(book, id);
  const gate = deal?.gates?.[index];
  if (!gate || gate.cleared) return;
  const by = index === 0 ? MLRO_OFFICER : DESK_OFFICER;
  changeDeal(book, id, ({ gates }) => ({
    gates: gates?.map((each, at) => (at === index ? { ...each, cleared: true, by } : each)) ?? null,
  }));
  note(book, by, "gate.cleared", `${id} · ${gate.name}`);
  if (!dealOf(book, id)?.gates?.every(({ cleared }) => cleared)) return;
  changeDeal(book, id, () => ({ state: "settled", settledTs: Date.now() }));
  const text =
    "Settled. The asset is yours — clean title, on the record. It now sits in your Portfolio under the House's stewardship.";
  tellClient(book, lineOf(id), { who: "agent", text });
  note(book, "SYSTEM", "deal.settled", `${id} · ${deal.asset.title} · settled`);
}

/** The House's reporting officer has looked at a client. */
export function verifyClient(book: DeskBook, clientId: string): void {
  book.change(({ clients }) => ({
    clients: clients.map((client) => (client.id === clientId ? { ...client, kyc: "VERIFIED" } : client)),
  }));
  note(book, MLRO_OFFICER, "kyc.verified", `${clientId} · MLRO sign-off · screening clear`);
}

/** Hands a client's case to the House's reporting officer, who alone decides what is filed. */
export function escalateClient(book: DeskBook, clientId: string): void {
  if (book.get().escalated.includes(clientId)) return;
  book.change(({ escalated }) => ({ escalated: [...escalated, clientId] }));
  note(book, DESK_OFFICER, "kyc.escalated", `${clientId} · with the MLRO`);
}

/** The House won't look for what a client asks for. */
export function declineSourcing(book: DeskBook, id: string): void {
  changeDeal(book, id, () => ({ state: "declined" }));
  note(book, DESK_OFFICER, "deal.declined", `${id} · sourcing declined`);
}
