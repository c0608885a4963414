/*
 * Lays out a room's money side from a room record that is already loaded: escrow instructions, the
 * reservation deposit, then the funding and compliance states. Nothing is fetched or kept here.
 * Each escrow card receives `reload` as its `onDone`, which is how a change made in a card can
 * bring a fresh record back through the `room` prop. `whatAwaitsClient` judges from the room's own
 * status whether a deposit is still due, while `terminal` chooses the wording for a room that has
 * ended.
 */
import { formatMinorAmount } from "../../../ui/formats/moneyText";
import { Part } from "../../../ui/panels/Part";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import { Fact, FactRows } from "../../../ui/records/Facts";
import { humanizeStatus } from "../../../ui/records/statusLabels";
import { EscrowInstructionCard } from "../payments/EscrowInstructionCard";
import type { DealRoomRecord } from "../roomRecords";
import { whatAwaitsClient } from "../whatWaits";
import { Standing } from "./Standing";
import styles from "./tabs.module.css";

interface PaymentsTabProps {
  room: DealRoomRecord;
  /**
   * Taken from the caller, not derived from `room` here. It drops the "yet" from the empty texts,
   * hides the note on where to pay, and goes on to each escrow card.
   */
  terminal: boolean;
  reload: () => Promise<void>;
}

/** What a purchase asks to be paid, and how its payments stand. */
export function PaymentsTab({ room, terminal, reload }: PaymentsTabProps) {
  const { escrow_instructions: instructions, reservation } = room;
  // One confirmed instruction is enough, and it is tested before anything due: "issued" beside
  // "confirmed" gives the green chip. An empty list gives false.
  const isConfirmed = instructions.some(({ status }) => status === "confirmed");
  // The amber chip needs an instruction at "issued" or "rejected" in a room that hasn't ended,
  // because `whatAwaitsClient` returns an empty object for terminal statuses. Without a confirmed
  // or a due instruction there is no chip at all, as with an empty list.
  return (
    <>
      <Part
        title="Deposit & escrow"
        actions={
          isConfirmed ? (
            <StatusChip tone="green">DEPOSIT CONFIRMED</StatusChip>
          ) : whatAwaitsClient(room).deposit ? (
            <StatusChip tone="amber">PAYMENT REQUIRED</StatusChip>
          ) : null
        }
      >
        {instructions.length === 0 ? (
          <p className={styles.note}>
            {terminal
              ? "No payment instructions were issued."
              : "No payment instructions have been issued yet. After the contract is signed, the House issues authorized escrow instructions here — do not send funds until they appear in this room."}
          </p>
        ) : (
          <>
            {instructions.map((instruction) => (
              <EscrowInstructionCard
                key={instruction.id}
                instruction={instruction}
                roomId={room.id}
                terminal={terminal}
                onDone={reload}
              />
            ))}
            {terminal ? null : (
              <p className={styles.note}>
                Pay only to the account shown here, in your signed-in room. Zorv Qent never changes bank details by
                email or chat — if anyone asks you to, contact the desk first.
              </p>
            )}
          </>
        )}
      </Part>
      <Part title="Reservation deposit">
        {reservation ? (
          <FactRows>
            <Fact label="Amount" figure>
              {formatMinorAmount(reservation.deposit_amount, reservation.currency)}
            </Fact>
            <Fact label="Evidence">
              {reservation.evidence_received ? (
                <Standing tone="green">EVIDENCE RECEIVED</Standing>
              ) : (
                <Standing tone="amber">AWAITING EVIDENCE</Standing>
              )}
            </Fact>
            <Fact label="Status">
              <Standing>{humanizeStatus(reservation.status)}</Standing>
            </Fact>
          </FactRows>
        ) : (
          <p>No reservation is on file for this room{terminal ? "" : " yet"}.</p>
        )}
        <p className={styles.note}>
          Evidence only — no payment is collected here. Deposits and funds move through the channels the desk confirms
          with you directly.
        </p>
      </Part>
      <Part title="Funding">
        <FactRows>
          <Fact label="Funding">
            <Standing>{humanizeStatus(room.funding_state)}</Standing>
          </Fact>
          <Fact label="Compliance">
            <Standing>{humanizeStatus(room.compliance_state)}</Standing>
          </Fact>
        </FactRows>
        <p className={styles.note}>
          Proof of funds is reviewed by the desk from the documents you upload — nothing is paid through this room.
        </p>
      </Part>
    </>
  );
}
