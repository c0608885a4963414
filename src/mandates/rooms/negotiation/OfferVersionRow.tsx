/*
 * Draws one version of an offer with the replies that its side and status allow. Accept, Decline
 * and Withdraw first record a question in the shared offers object, and the row then swaps its
 * buttons for a confirm box whose confirm button does the deed. Counter offer and Submit revised
 * offer call offers directly, without a question. The facts of the offer are split off into a
 * memoized part, and a request for clarification brings its own text field beneath the row.
 */
import { memo } from "react";
import { useKeptText } from "../../../session/keptText/useKeptText";
import { ConfirmBox } from "../../../ui/dialogs/ConfirmBox";
import { TextAreaField } from "../../../ui/fields/Field";
import { formatMinorAmount } from "../../../ui/formats/moneyText";
import { FactLine, factLine } from "../../../ui/primitives/FactLine";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import { Fact, FactRows } from "../../../ui/records/Facts";
import { MinorAmount } from "../../../ui/records/MinorAmount";
import { StateChip } from "../../../ui/records/StateChip";
import { humanizeStatus } from "../../../ui/records/statusLabels";
import { classNames } from "../../../ui/styles/classNames";
import { formatRecordDate, formatRoomDateTime } from "../../records/recordFormats";
import type { RoomOffer } from "../roomRecords";
import { DESK_OFFER_STATUS_LABELS, OFFER_STATUS_LABELS } from "../roomStatuses";
import styles from "./negotiation.module.css";
import type { RoomOffers } from "./useRoomOffers";

/**
 * Everything here comes from the section, so the row decides what to show but holds no state
 * itself.
 */
interface OfferVersionRowProps {
  offer: RoomOffer;
  /**
   * The same object goes to every row, so busy disables the reply buttons of all versions at once.
   * An open draft also takes the primary look off Accept and Submit revised offer, as the form has
   * a primary button of its own.
   */
  offers: RoomOffers;
  /**
   * Used only to name the kept clarification text.
   */
  roomId: string;
  /**
   * Takes away the reply buttons, any open question and the clarification field; the facts stay.
   */
  terminal: boolean;
  /** Both sides have signed the contract. */
  signed: boolean;
}

/** One version of an offer, and what the client can answer to it. */
export function OfferVersionRow({ offer, offers, roomId, terminal, signed }: OfferVersionRowProps) {
  // A proposed offer from the desk gets Accept, Counter offer and Decline; the client's own
  // proposed one gets Withdraw alone. With clarification_requested, the client's offer gets Submit
  // revised offer, Withdraw and the clarification field. Any other status gets no reply.
  const { side, status, currency } = offer;
  // Any side other than "house" counts as the client's.
  const isDesks = side === "house";
  const proposed = status === "proposed";
  // The side is tested too, so this status on an offer from the desk opens no clarification field.
  const clarifies = !isDesks && status === "clarification_requested";
  // There is one asked for the whole list, so a question stands on one version at a time. It also
  // carries the word typed as a note for Decline, which is sent as empty text if nothing was
  // written.
  const { asked, busy } = offers;
  // It may have been settled while the question stood there.
  const canAnswer = !terminal && (isDesks ? proposed : proposed || clarifies);
  // If asked names offer "b", row "b" shows the box in place of its buttons, while row "a" gets
  // null here and keeps its own.
  const question = canAnswer && asked?.offer === offer.id ? asked.question : null;
  return (
    <li className={classNames(styles.version, isDesks && styles.desk)}>
      <VersionFacts offer={offer} signed={signed} />
      {!canAnswer || question ? null : (
        <div className={styles.answers}>
          {isDesks ? (
            <>
              <PortalButton
                primary={!offers.draft.open}
                small
                disabled={busy}
                onClick={() => offers.ask("accept", offer)}
              >
                Accept
              </PortalButton>
              <PortalButton small disabled={busy} onClick={() => offers.counter(offer)}>
                Counter offer
              </PortalButton>
              <PortalButton danger small disabled={busy} onClick={() => offers.ask("decline", offer)}>
                Decline
              </PortalButton>
            </>
          ) : null}
          {clarifies ? (
            <PortalButton primary={!offers.draft.open} small disabled={busy} onClick={() => offers.revise(offer)}>
              Submit revised offer
            </PortalButton>
          ) : null}
          {isDesks ? null : (
            <PortalButton small disabled={busy} onClick={() => offers.ask("withdraw", offer)}>
              Withdraw
            </PortalButton>
          )}
        </div>
      )}
      {question === "accept" ? (
        <ConfirmBox
          confirmLabel={busy ? "Recording…" : "Confirm — accept"}
          cancelLabel="Go back"
          busy={busy}
          onCancel={offers.close}
          onConfirm={() => offers.accept(offer.id)}
        >
          <strong>Before you confirm</strong>
          <br />
          You are accepting the desk's offer of {formatMinorAmount(offer.price_minor, currency)}. Acceptance is recorded
          for the desk; it is not a reservation, contract or purchase.
        </ConfirmBox>
      ) : null}
      {question === "withdraw" ? (
        <ConfirmBox
          danger
          confirmLabel={busy ? "Recording…" : "Confirm withdrawal"}
          cancelLabel="Keep it"
          busy={busy}
          onCancel={offers.close}
          onConfirm={() => offers.withdraw(offer.id)}
        >
          Withdraw this offer? The desk is informed and you may submit another.
        </ConfirmBox>
      ) : null}
      {question === "decline" ? (
        <ConfirmBox
          danger
          confirmLabel={busy ? "Recording…" : "Confirm decline"}
          cancelLabel="Go back"
          busy={busy}
          word={{ placeholder: "Optional note to the desk", value: asked?.word ?? "", onChange: offers.writeWord }}
          onCancel={offers.close}
          onConfirm={() => offers.decline(offer.id, asked?.word ?? "")}
        >
          Decline this offer from the desk? You may include a brief note for Zorv Qent.
        </ConfirmBox>
      ) : null}
      {clarifies && !terminal ? <Clarification offer={offer} offers={offers} roomId={roomId} /> : null}
    </li>
  );
}

/** What was offered, and how it stands. Writing another offer draws none of it again. */
const VersionFacts = memo(function VersionFacts({ offer, signed }: Pick<OfferVersionRowProps, "offer" | "signed">) {
  // The memo holds because just the offer and signed are handed in; passing the offers object as
  // well would tie these facts to every change of the draft. The deposit is compared with
  // undefined, so 0 still shows as "DEPOSIT 0%", and an incentive worth 0 likewise shows its
  // amount.
  const { side, status, currency, financing_type: financing, deposit_pct: deposit, incentives } = offer;
  // Picks the wording and the status labels for the side. The receipt line is for the client's own
  // offer while it is proposed; the line on accepted heads serves both sides and goes once the
  // contract is signed.
  const isDesks = side === "house";
  return (
    <>
      <header className={styles.line}>
        <strong className={styles.number}>VERSION {offer.v}</strong>
        <StatusChip plain tone={isDesks ? "gold" : "dim"}>
          {isDesks ? "FROM THE DESK" : "YOUR OFFER"}
        </StatusChip>
        <span className={styles.means}>
          {financing ? (
            <StatusChip plain tone={financing === "cash" ? "green" : "gold"}>
              {humanizeStatus(financing)}
            </StatusChip>
          ) : null}
          {deposit === undefined ? null : (
            <StatusChip plain tone="dim">
              DEPOSIT {deposit}%
            </StatusChip>
          )}
        </span>
        <span className={styles.state}>
          <StateChip plain labels={isDesks ? DESK_OFFER_STATUS_LABELS : OFFER_STATUS_LABELS} status={status} />
        </span>
      </header>
      {!isDesks && status === "proposed" && offer.acknowledged_at ? (
        <p className={styles.received}>
          RECEIPT ACKNOWLEDGED BY ZORV QENT · {formatRoomDateTime(offer.acknowledged_at)} — UNDER REVIEW
        </p>
      ) : null}
      {status === "accepted" && !signed ? (
        <p className={styles.accepted}>
          COMMERCIAL HEADS ACCEPTED (SUBJECT TO CONTRACT) — PROCEED THROUGH DOCUMENTS, VERIFICATION, AND ISSUED TERMS
          WITH ZORV QENT FOR EXECUTION.
        </p>
      ) : null}
      <div className={styles.line}>
        <p className={styles.price}>
          <MinorAmount amount={offer.price_minor} currency={currency} />
        </p>
        <p className={styles.recorded}>Recorded {formatRoomDateTime(offer.created)}</p>
      </div>
      <p className={styles.note}>
        <FactLine>
          {factLine([
            offer.target_closing_date && `target closing ${formatRecordDate(offer.target_closing_date)}`,
            offer.expires_at && `valid until ${formatRecordDate(offer.expires_at)}`,
          ])}
        </FactLine>
      </p>
      {incentives.length > 0 || offer.conditions ? (
        <FactRows>
          {incentives.length > 0 ? (
            <Fact label="Incentives">
              {incentives.map(({ label, value_minor: value }) => (
                <span key={label} className={styles.incentiveLine}>
                  {label}
                  {value === undefined ? "" : ` — ${formatMinorAmount(value, currency)}`}
                </span>
              ))}
            </Fact>
          ) : null}
          {offer.conditions ? (
            <Fact label="Conditions">
              <span className={styles.words}>{offer.conditions}</span>
            </Fact>
          ) : null}
        </FactRows>
      ) : null}
    </>
  );
});

/** The desk has a question about the client's offer. */
function Clarification({ offer, offers, roomId }: Pick<OfferVersionRowProps, "offer" | "offers" | "roomId">) {
  // The key joins the room's and the offer's ids, so words meant for one offer never turn up under
  // another.
  const [words, setWords, clearWords] = useKeptText(`room clarification ${roomId} ${offer.id}`);
  // The press does not clear the field: clearWords is passed to clarify along with the text, which
  // leaves the moment of clearing to it. Words of nothing but spaces keep the button disabled, yet
  // other text is sent just as typed, untrimmed.
  const { busy, clarify } = offers;
  return (
    <div className={styles.clarification}>
      <strong>Clarification requested by Zorv Qent</strong>
      <p>{offer.clarification_note || "The desk requested clarification on this offer before proceeding."}</p>
      <TextAreaField
        label="Your clarification"
        labelHidden
        rows={2}
        placeholder="Write your clarification for the desk…"
        value={words}
        onChange={({ target }) => setWords(target.value)}
      />
      <PortalButton primary small disabled={busy || !words.trim()} onClick={() => clarify(offer.id, words, clearWords)}>
        {busy ? "Sending…" : "Send clarification"}
      </PortalButton>
    </div>
  );
}
