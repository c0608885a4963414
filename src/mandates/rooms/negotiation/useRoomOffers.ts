import { useState } from "react";
import { useKeptEntry } from "../../../session/keptText/useKeptEntry";
import { isSame } from "../../../session/requests/sameFields";
import type { DealRoomRecord, RoomOffer } from "../roomRecords";
import {
  acceptHouseOffer,
  rejectHouseOffer,
  replyToClarification,
  submitRoomOffer,
  withdrawRoomOffer,
} from "../roomRequests";
import { OPEN_OFFER_STATUSES } from "../roomStatuses";
import { useRoomAction } from "../useDealRoom";

/** An offer as it is being written; it waits for its room until it is sent. */
const FRESH = {
  open: false,
  price: "",
  financing: "cash",
  deposit: "",
  closing: "",
  conditions: "",
  valid: "7",
  incentives: [{ label: "", value: "" }],
  /** The version that it answers, "" for none. */
  answers: "",
};
export type OfferDraft = typeof FRESH;

type Question = "accept" | "decline" | "withdraw";

const dirhams = (minor: number) => String(Math.round(minor / 100));

/** What the form holds once an offer of the client's is put into it. Incentives that are being written stay. */
const draftOf = (offer: RoomOffer, { incentives }: OfferDraft): Partial<OfferDraft> => ({
  conditions: offer.conditions ?? "",
  ...(offer.incentives.length > 0 &&
    isSame(incentives, FRESH.incentives) && {
      incentives: offer.incentives.map(({ label, value_minor: value }) => ({
        label,
        value: value === undefined ? "" : dirhams(value),
      })),
    }),
  ...(offer.price_minor && { price: dirhams(offer.price_minor) }),
  ...(offer.financing_type && { financing: offer.financing_type }),
  ...(offer.deposit_pct !== undefined && { deposit: String(offer.deposit_pct) }),
  ...(offer.target_closing_date && { closing: offer.target_closing_date.slice(0, 10) }),
});

const amountOf = (text: string) => (text.trim() ? Number(text) : null);

/** What the client does about a room's offers. One of it at a time. */
export function useRoomOffers({ id: roomId, offers }: DealRoomRecord, reload: () => Promise<void>) {
  const { entry: draft, field, change, clear } = useKeptEntry(`room offer ${roomId}`, FRESH);
  /** The member has just opened the form, and goes on in it. */
  const [begins, setBegins] = useState(false);
  const [asked, setAsked] = useState<{ question: Question; offer: string; word: string } | null>(null);
  const { run, busy, told, clear: clearTold } = useRoomAction(reload, offers.map(({ status }) => status).join());

  const open = offers.find(({ status }) => OPEN_OFFER_STATUSES.has(status));
  // What the draft answers may have lapsed, or have been withdrawn.
  const answered = offers.find((offer) => offer.id === draft.answers && OPEN_OFFER_STATUSES.has(offer.status));
  const last = offers.find(({ side }) => side !== "house");

  const ask = (question: Question, { id: offer }: RoomOffer) => {
    clearTold();
    setAsked({ question, offer, word: "" });
  };

  const write = (changed: Partial<OfferDraft>) => {
    clearTold();
    setBegins(true);
    change({ open: true, ...changed });
  };

  const settle = (act: () => Promise<string>, otherwise: string) =>
    run(async () => {
      const said = await act();
      setAsked(null);
      return said;
    }, otherwise);

  return {
    draft,
    field,
    change,
    begins,
    hasBegun: () => setBegins(false),
    open,
    answered,
    /** The form still names the price of their last offer. */
    isPriceProposed: last?.price_minor !== undefined && draft.price === dirhams(last.price_minor),
    asked,
    busy,
    told,
    clearTold,
    ask,
    close: () => setAsked(null),
    writeWord: (word: string) => setAsked((now) => now && { ...now, word }),

    /** Opens the form for an offer that answers none. */
    begin: () => write({ answers: "" }),
    /** Goes on from what is being written, else from what the client offered last. */
    counter: ({ id }: RoomOffer) => {
      setAsked(null);
      const isWriting = !isSame({ ...draft, open: false, answers: "" }, FRESH);
      write({ ...(last && !isWriting && draftOf(last, draft)), answers: id });
    },
    revise: (offer: RoomOffer) => write({ ...draftOf(offer, draft), answers: offer.id }),
    /** Puts the form away; what was typed stays. */
    cancel: () => {
      clearTold();
      change({ open: false, answers: "" });
    },

    submit: () =>
      run(async () => {
        const said = await submitRoomOffer(roomId, {
          ...draft,
          price: amountOf(draft.price),
          incentives: draft.incentives.map(({ label, value }) => ({ label, value: amountOf(value) })),
          validDays: Number(draft.valid) || 7,
          answers: answered?.id,
        });
        clear();
        return said;
      }, "The desk could not record the offer just now."),
    accept: (offer: string) =>
      settle(() => acceptHouseOffer(roomId, offer), "The desk could not record the acceptance just now."),
    decline: (offer: string, word: string) =>
      settle(() => rejectHouseOffer(roomId, offer, word), "The desk could not record the response just now."),
    withdraw: (offer: string) =>
      settle(() => withdrawRoomOffer(roomId, offer), "The desk could not record the withdrawal just now."),
    clarify: (offer: string, words: string, done: () => void) =>
      run(async () => {
        const said = await replyToClarification(roomId, offer, words);
        done();
        return said;
      }, "The desk could not record your clarification just now."),
  };
}
export type RoomOffers = ReturnType<typeof useRoomOffers>;
