/*
 * Lists the versions of an offer in the order the record has them and decides whether the client
 * may start or go on writing one. useRoomOffers is called once here and its result goes to every
 * row and to the form, so they share one draft, one open question and one busy flag. The form, the
 * button that starts it and the notes are chosen from that state together with the statuses in the
 * record.
 */
import { Outcome } from "../../../session/actions/Outcome";
import { useFocusBack } from "../../../ui/focus/useFocusBack";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { Part } from "../../../ui/panels/Part";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import type { DealRoomRecord } from "../roomRecords";
import styles from "./negotiation.module.css";
import { OfferForm } from "./OfferForm";
import { OfferVersionRow } from "./OfferVersionRow";
import { useRoomOffers } from "./useRoomOffers";

interface OffersSectionProps {
  room: DealRoomRecord;
  terminal: boolean;
  /**
   * Goes to useRoomOffers; the section itself never calls it.
   */
  reload: () => Promise<void>;
}

/** What both sides have offered, the latest version first. */
export function OffersSection({ room, terminal, reload }: OffersSectionProps) {
  const offers = useRoomOffers(room, reload);
  // With a draft open, an open offer still hides the form unless answered is set too, as when the
  // draft replies to a version.
  const { draft, open, answered, told } = offers;
  // Once one is accepted, the House takes no other.
  const isAgreed = room.offers.some(({ status }) => status === "accepted");
  // Decides only the note about an offer already with the desk; it does not block the form.
  const isWithDesk = room.offers.some(
    ({ side, status }) => side !== "house" && (status === "proposed" || status === "referred"),
  );
  // One signed entry among the terms marks every version as signed.
  const isSigned = room.terms.some(({ status }) => status === "signed");
  // While another offer waits for an answer, the one being written waits, too.
  const writes = draft.open && !terminal && !isAgreed && (!open || answered !== undefined);
  // The form was opened by a counter-offer's button, which stays, or by the one that it stands for.
  useFocusBack(writes);
  // The ref sits on the Submit an offer button, which is unmounted while the form shows.
  const begin = useFocusKept<HTMLButtonElement>(writes);
  return (
    <Part
      title="Offers"
      actions={
        terminal || writes || open || isAgreed ? null : (
          <PortalButton ref={begin} primary small onClick={offers.begin}>
            Submit an offer
          </PortalButton>
        )
      }
    >
      {room.offers.length === 0 && !writes ? (
        <p className={styles.note}>
          {terminal
            ? "This room has concluded — it no longer accepts offers or messages."
            : "No offers yet. Submit an offer to the desk — Zorv Qent replies here, within authority or after review."}
        </p>
      ) : null}
      <ul className={styles.versions}>
        {room.offers.map((offer) => (
          <OfferVersionRow
            key={offer.id}
            offer={offer}
            offers={offers}
            roomId={room.id}
            terminal={terminal}
            signed={isSigned}
          />
        ))}
      </ul>
      {isWithDesk && !writes && !terminal ? (
        <p className={styles.note}>
          An offer is already with the desk. Withdraw it, or wait for the desk's reply, before submitting another.
        </p>
      ) : null}
      {writes ? <OfferForm offers={offers} /> : null}
      <Outcome told={told} />
    </Part>
  );
}
