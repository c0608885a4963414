/*
 * Shows the client where a deposit is to be paid and takes the proof that it was.
 * EscrowInstructionCard chooses its notes by the instruction's `status`, and renders EvidenceForm
 * only while that is "issued" or "rejected" in a room that has not concluded. The form hands its
 * entry to submitEscrowEvidence and passes `onDone` along to read the room again; the new status
 * then comes back as a prop, and the card puts a note where the form was. Copying and sending each
 * have their own useAction, so their outcomes appear apart.
 */
import { Outcome } from "../../../session/actions/Outcome";
import { readAgainAfter } from "../../../session/actions/readAgainAfter";
import { useAction } from "../../../session/actions/useAction";
import { TextField } from "../../../ui/fields/Field";
import { FigureField } from "../../../ui/fields/FigureField";
import { FileBox } from "../../../ui/fields/FileBox";
import { whenReadable } from "../../../ui/fields/isReadable";
import { useEntry } from "../../../ui/fields/useEntry";
import { copyText } from "../../../ui/files/copyText";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { formatMinorAmount } from "../../../ui/formats/moneyText";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { WordButton } from "../../../ui/primitives/WordButton";
import { Fact, FactRows } from "../../../ui/records/Facts";
import { StateChip } from "../../../ui/records/StateChip";
import type { StatusLabels } from "../../../ui/records/statusLabels";
import { asWritten } from "../../../ui/styles/asWritten";
import { useBriefly } from "../../../ui/timing/useBriefly";
import { formatRecordDate } from "../../records/recordFormats";
import type { EscrowInstruction } from "../roomRecords";
import { ESCROW_HOLDER_KINDS } from "../roomStatuses";
import { type EscrowEvidence, RECEIPT_TYPES, submitEscrowEvidence } from "./escrowEvidence";
import styles from "./payments.module.css";

/**
 * Shared by two statuses, so the client sees no difference between evidence that has arrived and
 * evidence under review.
 */
const SUBMITTED = { label: "EVIDENCE SUBMITTED — PENDING FINANCE VERIFICATION", tone: "gold" };
/**
 * `awaited` also serves each status without a key here: "issued", for example, is turned into it
 * before it reaches StateChip, and so reads as AWAITING PAYMENT.
 */
const DEPOSIT_STATUSES: StatusLabels = {
  confirmed: { label: "DEPOSIT VERIFIED & CONFIRMED", tone: "green" },
  evidence_submitted: SUBMITTED,
  under_finance_review: SUBMITTED,
  rejected: { label: "EVIDENCE NOT ACCEPTED — RESUBMIT", tone: "red" },
  cancelled: { label: "CANCELLED", tone: "dim" },
  awaited: { label: "AWAITING PAYMENT", tone: "amber" },
};

interface EscrowInstructionCardProps {
  instruction: EscrowInstruction;
  /**
   * Needed only for sending evidence, where it forms the request's path together with the
   * instruction's id.
   */
  roomId: string;
  /** The room has concluded. */
  terminal: boolean;
  /** Reads the room again. */
  onDone: () => Promise<void>;
}

/** Where a deposit is to be paid, and how its payment is proved. */
export function EscrowInstructionCard({ instruction, roomId, terminal, onDone }: EscrowInstructionCardProps) {
  // `share` may be undefined, and the header tests for exactly that, so a share of 0 would still
  // be shown as "0% DEPOSIT".
  const { status, currency, deposit_pct: share, due_date: due, iban } = instruction;
  const [copied, tellCopied] = useBriefly();
  const copying = useAction();
  const kind = instruction.escrow_holder_kind;
  // `Object.hasOwn` keeps a kind such as "toString" from finding an inherited member. A kind that
  // is not listed is shown as it came, and an empty one ends up as a dash.
  const holder = (Object.hasOwn(ESCROW_HOLDER_KINDS, kind) && ESCROW_HOLDER_KINDS[kind]) || kind;
  const copy = () =>
    copying.run(
      async () => {
        await copyText(iban);
        // Comes after the await so that the button says "Copied" only when the copy worked; a
        // failure skips this and leads to the advice to copy by hand.
        tellCopied();
        return undefined;
      },
      () => "Copy is not available here — select the IBAN and copy it manually.",
    );
  // These are the two statuses that share SUBMITTED. Neither of them shows the form, so evidence
  // cannot be sent again from here unless the status becomes "rejected" or "issued".
  const isWithFinance = status === "evidence_submitted" || status === "under_finance_review";
  // Its form goes with the receipt that it has sent: who only hears the page hears that this has arrived.
  const received = useFocusKept<HTMLParagraphElement>(isWithFinance);
  return (
    <article className={styles.instruction} aria-label={`Payment ${instruction.payment_reference}`}>
      <header className={styles.line}>
        <StateChip labels={DEPOSIT_STATUSES} status={Object.hasOwn(DEPOSIT_STATUSES, status) ? status : "awaited"} />
        <strong className={styles.amount}>{formatMinorAmount(instruction.amount_minor, currency)}</strong>
        {share === undefined ? null : <span className={styles.label}>{share}% DEPOSIT</span>}
        {due && status !== "confirmed" && status !== "cancelled" ? (
          <span className={styles.due}>DUE {due.slice(0, 10)}</span>
        ) : null}
      </header>
      <FactRows>
        <Fact label="Authorized beneficiary" exact>
          {instruction.beneficiary_name || "—"}
        </Fact>
        <Fact label="Account type">{holder || "—"}</Fact>
        <Fact label="Bank" exact>
          {instruction.bank_name || "—"}
        </Fact>
        <Fact label="IBAN" figure>
          <span {...asWritten(styles.iban)}>{iban}</span>
          <WordButton onClick={copy}>{copied ? "Copied" : "Copy"}</WordButton>
          <Outcome told={copying.told} />
        </Fact>
        {instruction.swift_bic ? (
          <Fact label="SWIFT / BIC" figure exact>
            {instruction.swift_bic}
          </Fact>
        ) : null}
        {instruction.escrow_account_number ? (
          <Fact label="Escrow account no." figure exact>
            {instruction.escrow_account_number}
          </Fact>
        ) : null}
        <Fact label="Payment reference" figure exact>
          {instruction.payment_reference || "—"}
        </Fact>
      </FactRows>
      {instruction.notes ? <p>{instruction.notes}</p> : null}
      {instruction.rejection_reason ? (
        <p className={styles.refused}>The House could not accept the evidence: {instruction.rejection_reason}</p>
      ) : null}
      {isWithFinance ? (
        <p ref={received} tabIndex={-1} className={styles.note}>
          Your receipt{instruction.client_transfer_ref ? ` (ref. ${instruction.client_transfer_ref})` : ""} was received
          {instruction.client_submitted_at ? ` ${formatRecordDate(instruction.client_submitted_at)}` : ""}. Finance
          confirms the funds against the bank statement — this is not confirmed until then.
        </p>
      ) : null}
      {status === "confirmed" ? (
        <p className={styles.confirmed}>
          Funds verified by Finance
          {instruction.finance_verified_at ? ` ${formatRecordDate(instruction.finance_verified_at)}` : ""}.
        </p>
      ) : null}
      {!terminal && (status === "issued" || status === "rejected") ? (
        <EvidenceForm roomId={roomId} instruction={instruction} onDone={onDone} />
      ) : null}
    </article>
  );
}

/**
 * Serves both as the form's starting value and as what it returns to after sending, so a field
 * added to EscrowEvidence needs its blank value here.
 */
const NOTHING: EscrowEvidence = { receipt: null, reference: "", amount: "" };

function EvidenceForm({
  roomId,
  instruction: { id, currency },
  onDone,
}: Pick<EscrowInstructionCardProps, "roomId" | "instruction" | "onDone">) {
  const { entry, field, change } = useEntry(NOTHING);
  const { run, busy, told } = useAction();
  // Rereading the room is part of the same run as sending, with `onDone` handed to readAgainAfter
  // beside the work itself. The sentence at the end is the general one for a failure.
  const submit = () =>
    run(
      () =>
        readAgainAfter(async () => {
          // Checks the entry before anything is uploaded: a missing receipt, a blank reference or
          // an amount that is not above zero throws with its own message. The amount may stay
          // blank; "1250.50" is sent as 125050 hundredths.
          await submitEscrowEvidence(roomId, id, entry);
          // Reached only when the evidence has been recorded, so a failed attempt keeps the chosen
          // file, the reference and the amount.
          change(NOTHING);
          return undefined;
        }, onDone),
      "The House could not record your payment evidence just now.",
    );
  // While `busy`, the file box and the button are disabled and both text fields are read-only, so
  // what is shown stays the entry that is being sent.
  return (
    <form className={styles.form} onSubmit={whenReadable(submit)}>
      <h4>Submit wire receipt / payment evidence</h4>
      <FileBox
        label="Wire receipt file"
        accept={RECEIPT_TYPES}
        disabled={busy}
        onFiles={([receipt = null]) => change({ receipt })}
      >
        {entry.receipt?.name}
      </FileBox>
      <TextField
        label="Transfer reference"
        labelHidden
        placeholder="Transfer reference"
        autoComplete="off"
        readOnly={busy}
        {...field("reference")}
      />
      <FigureField
        label="Amount sent"
        labelHidden
        placeholder={`Amount sent (${currency}, optional)`}
        fils
        currency={currency}
        readOnly={busy}
        {...field("amount")}
      />
      <PortalButton primary small type="submit" disabled={busy}>
        {busy ? "Submitting…" : "Submit payment evidence"}
      </PortalButton>
      <Outcome told={told} />
    </form>
  );
}
