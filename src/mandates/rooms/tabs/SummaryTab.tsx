/*
 * Builds the room's front page: what the client should do next, the state of the transaction and
 * of the House's review, the released media, and a way to withdraw. The rules on what waits live
 * in `whatWaits`; this code turns their results into steps, buttons and notes. Identity papers and
 * signatures load apart from the room, so `SummaryTab` keeps "not read" distinct from "nothing
 * outstanding" before it reassures anyone. The only state held here is that of the withdrawal box,
 * whose action ends in the caller's `reload`.
 */
import { type ReactNode, useState } from "react";
import { Outcome } from "../../../session/actions/Outcome";
import { useKeptText } from "../../../session/keptText/useKeptText";
import type { Loaded } from "../../../session/loading/useLoaded";
import { ConfirmBox } from "../../../ui/dialogs/ConfirmBox";
import { Part } from "../../../ui/panels/Part";
import { ErrorStrip } from "../../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { WordButton } from "../../../ui/primitives/WordButton";
import { Fact, FactRows } from "../../../ui/records/Facts";
import { MinorAmount } from "../../../ui/records/MinorAmount";
import { NextStep } from "../../../ui/records/NextStep";
import { humanizeStatus } from "../../../ui/records/statusLabels";
import type { KycDocumentFile } from "../../../vault/kyc/kycRecords";
import { openAccountKyc } from "../../../vault/kyc/kycRequests";
import { MediaGallery } from "../../../vault/media/MediaGallery";
import { docApi } from "../../../vault/sharedDocApi";
import { formatRecordDate } from "../../records/recordFormats";
import type { SignatureRequest } from "../../signatures/signatureRequests";
import type { RoomOpeners } from "../negotiation/TermsSection";
import { type DealRoomRecord, houseProposal, type RoomTerm } from "../roomRecords";
import { withdrawFromRoom } from "../roomRequests";
import { useRoomAction } from "../useDealRoom";
import { awaitsClient, hasLapsed, whatAwaitsClient, whatClientOwes } from "../whatWaits";
import { Standing } from "./Standing";
import styles from "./tabs.module.css";

const PREPARED = "Prepared by the ZORV QENT private desk. Original documents are never distributed.";

/** What the House has released of the home that a room is about. */
export function Opportunity({ assets, open }: { assets: readonly string[]; open: RoomOpeners }) {
  return (
    <>
      <MediaGallery api={docApi} media={assets.map((id) => ({ id }))} minTile={120} onOpen={open.document} />
      <p className={styles.note}>{PREPARED}</p>
    </>
  );
}

/** How the latest terms stand, in a line. */
function termsNote(terms: readonly RoomTerm[]): { text: string; waits: boolean } | undefined {
  // Checked first, so one stale term outranks the others: a list with one "stale" and one "issued"
  // yields the reissue text and no date.
  if (terms.some(({ status }) => status === "stale")) {
    return { text: "Terms are being reissued by the desk — the refreshed version arrives here.", waits: true };
  }
  // Takes the first match in the order the record gives. Nothing here sorts, so "latest" rests on
  // that order.
  const latest = terms.find(({ status }) => status === "issued" || status === "acknowledged");
  // Both texts below name a day, so without a matching term, or with one that has no expiry, there
  // is no note.
  if (!latest?.expiry) return undefined;
  const day = formatRecordDate(latest.expiry);
  // The comparison is strict: terms that expire at 12:00 still read as valid at exactly 12:00 and
  // as lapsed a millisecond later. `waits` only selects the style of the line in `SummaryTab`.
  return hasLapsed(latest)
    ? { text: `The issued terms lapsed ${day} — the desk will advise.`, waits: true }
    : { text: `Terms valid until ${day}.`, waits: false };
}

const amountOf = (amount: number | undefined, currency: string) => (
  <strong className={styles.amount}>
    <MinorAmount amount={amount} currency={currency} />
  </strong>
);

/** What the client decides or pays next, and where. */
function nextSteps(room: DealRoomRecord): { action: string; tab: "offer" | "terms" | "payments"; words: ReactNode }[] {
  // In a room that has ended these three are undefined, which leaves the desk's proposal as the
  // only step that can remain.
  const { deposit, terms, question } = whatAwaitsClient(room);
  // The desk's last word can be read in a room that has ended, too.
  const proposal = houseProposal(room);
  // The order is the priority, since `SummaryTab` gives the first entry the lead. A missing item
  // leaves undefined, which the filter removes: a deposit and a question alone give "Open
  // Payments", then "Open Offer". The `action` texts also serve as React keys there, so they must
  // differ from one another even where two steps lead to the same tab.
  return [
    deposit && {
      action: "Open Payments",
      tab: "payments" as const,
      words: <>Your deposit of {amountOf(deposit.amount_minor, deposit.currency)} is due</>,
    },
    proposal && {
      action: "Review the offer",
      tab: "offer" as const,
      words: <>The desk has replied to your offer with {amountOf(proposal.price_minor, proposal.currency)}.</>,
    },
    terms && {
      action: "Review the terms",
      tab: "terms" as const,
      words: "The desk has issued terms for you to acknowledge.",
    },
    question && { action: "Open Offer", tab: "offer" as const, words: "The desk has a question about your offer." },
  ].filter((step) => step !== undefined);
}

interface SummaryTabProps {
  room: DealRoomRecord;
  unit: string;
  stage: string;
  terminal: boolean;
  kyc: Loaded<KycDocumentFile>;
  /**
   * Only the presence of an answer or an error matters here, so the content stays unknown. The
   * request to be signed comes separately, as `pending`.
   */
  signatures: Pick<Loaded<unknown>, "answer" | "error" | "reload">;
  /**
   * Undefined when nothing is to be signed, but also while signatures are unread; `signatures`
   * tells the two apart.
   */
  pending: SignatureRequest | undefined;
  open: RoomOpeners;
  goTo: (tab: "offer" | "terms" | "documents" | "payments") => void;
  reload: () => Promise<void>;
}

/** A room at a glance, and what it waits for. */
export function SummaryTab({ room, unit, stage, terminal, open, goTo, reload, ...papers }: SummaryTabProps) {
  const { kyc, signatures, pending } = papers;
  const { status, summary, dossier_assets: assets } = room;
  const note = terminal ? undefined : termsNote(room.terms);
  const steps = nextSteps(room);
  // `outstanding` counts checklist entries that are "requested" or "rejected": one of each plus a
  // third in another state makes 2. It comes from the room itself, so it is known even while the
  // identity papers are unread. A room that has ended yields no gaps and 0.
  const { gaps, papers: outstanding } = whatClientOwes(room, kyc.answer);
  // A pending request alone isn't enough; the room must also have reached "signing". This flag
  // also takes the emphasis away from the other buttons on the page.
  const canSign = status === "signing" && pending !== undefined;
  // What couldn't be read is not the same as nothing.
  const failed = terminal ? undefined : [kyc, signatures].find(({ error }) => error);
  // True while either answer is still loading, and also after an error even if an earlier answer
  // is at hand. If both reads failed, `failed` is the identity papers, being first in the list, so
  // the error text and the retry concern those alone until they are read.
  const isUnread = !terminal && Boolean(failed || !kyc.answer || !signatures.answer);

  // The review section goes from certain to uncertain. Known gaps or requested papers come first,
  // then "Checking" while a read is under way, then silence beside the error strip if one failed.
  // "Nothing is required of you" needs both answers, no error, and `awaitsClient` being false, so
  // a due deposit or a pending signature suppresses it too.
  return (
    <>
      {note || status === "signed" || canSign || steps.length > 0 ? (
        <Part>
          {note ? <p className={note.waits ? styles.waits : styles.note}>{note.text}</p> : null}
          {status === "signed" ? (
            <p className={styles.good}>
              Signed. The executed document and its certificate sit in your Signatures section. Signing is not the end:
              the House now issues escrow instructions for your deposit (see Payments), then closing and transfer
              follow.
            </p>
          ) : null}
          {canSign ? (
            <NextStep
              action={
                <PortalButton primary onClick={() => open.signature(pending.id)}>
                  Sign now
                </PortalButton>
              }
            >
              A signature has been requested on your terms. Sign here or from the Signatures section — the same sealed
              ceremony.
            </NextStep>
          ) : null}
          {steps.map(({ action, tab, words }, at) => {
            // Signing outranks the steps, so with `canSign` even the step at 0 is secondary. In an
            // ended room no step leads.
            const isFirst = at === 0 && !canSign && !terminal;
            // Keeps one primary button among signing, KYC upload and these steps. With two
            // identity gaps and nothing to sign, the first step keeps its leading place but the
            // upload button is the primary one; with no gaps, the first step's button is.
            return (
              <NextStep
                key={action}
                second={!isFirst}
                action={
                  <PortalButton primary={isFirst && gaps.length === 0} onClick={() => goTo(tab)}>
                    {action}
                  </PortalButton>
                }
              >
                {words}
              </NextStep>
            );
          })}
        </Part>
      ) : null}

      <Part className={styles.two}>
        <section>
          <h3>The transaction</h3>
          <FactRows>
            <Fact label="Unit">{unit}</Fact>
            <Fact label="Stage">{stage}</Fact>
            {summary.next_deadline && !terminal ? (
              <Fact label="Next deadline" leading>
                {formatRecordDate(summary.next_deadline)}
                {summary.next_deadline_label ? ` · ${summary.next_deadline_label}` : ""}
              </Fact>
            ) : null}
            <Fact label="Coordinated by">{summary.coordinator ?? "Zorv Qent"}</Fact>
          </FactRows>
          <p className={styles.note}>
            Zorv Qent is your single counterparty for this transaction — every question goes to the desk.
          </p>
        </section>
        <section>
          <h3>House review</h3>
          <FactRows>
            {room.ready === undefined ? null : (
              <Fact label="Readiness">
                <Standing tone={room.ready ? "green" : undefined}>{room.ready ? "READY" : "IN PROGRESS"}</Standing>
              </Fact>
            )}
            <Fact label="Compliance">
              <Standing>{humanizeStatus(room.compliance_state)}</Standing>
            </Fact>
            <Fact label="Funding">
              <Standing>{humanizeStatus(room.funding_state)}</Standing>
            </Fact>
            <Fact label="Documents">
              {outstanding > 0 ? (
                <Standing tone="amber">{outstanding} REQUESTED</Standing>
              ) : gaps.length > 0 ? (
                <Standing tone="amber">IDENTITY PAPERS MISSING</Standing>
              ) : isUnread ? (
                "—"
              ) : (
                <Standing>NOTHING OUTSTANDING</Standing>
              )}
            </Fact>
          </FactRows>
          {gaps.length > 0 || outstanding > 0 ? (
            <NextStep
              second
              action={
                <>
                  {gaps.length > 0 ? (
                    <PortalButton primary={!canSign} small onClick={openAccountKyc}>
                      Upload KYC documents
                    </PortalButton>
                  ) : null}
                  {outstanding > 0 ? <WordButton onClick={() => goTo("documents")}>Open Documents</WordButton> : null}
                </>
              }
            >
              Action needed from you
              <ul className={styles.gaps}>
                {gaps.map((gap) => (
                  <li key={gap}>{gap}</li>
                ))}
                {outstanding > 0 ? (
                  <li>
                    {outstanding} document{outstanding === 1 ? "" : "s"} requested by the desk
                  </li>
                ) : null}
              </ul>
            </NextStep>
          ) : isUnread && !failed ? (
            <p className={styles.note}>Checking what is outstanding…</p>
          ) : isUnread || awaitsClient(room, pending) ? null : (
            <p className={styles.note}>Handled by the desk — nothing is required of you here.</p>
          )}
          <ErrorStrip onRetry={() => void failed?.reload()}>
            {failed &&
              (failed === kyc
                ? "How your identity papers stand could not be read."
                : "What you are asked to sign could not be read.")}
          </ErrorStrip>
        </section>
      </Part>

      {assets.length > 0 ? (
        <Part title="The opportunity">
          <Opportunity assets={assets} open={open} />
        </Part>
      ) : null}
      {terminal ? null : <WithdrawInterest roomId={room.id} reload={reload} />}
    </>
  );
}

function WithdrawInterest({ roomId, reload }: { roomId: string; reload: () => Promise<void> }) {
  const [asks, setAsks] = useState(false);
  // The room id is part of the key, so words begun for two rooms are not kept under the same name.
  const [word, setWord, clearWord] = useKeptText(`room withdrawal ${roomId}`);
  const { run, busy, told } = useRoomAction(reload);
  // The order matters: the word is cleared and the box closed only once the request has succeeded.
  // If `withdrawFromRoom` throws, both lines are skipped, so the client's text and the open box
  // remain for another try.
  const withdraw = () =>
    run(async () => {
      await withdrawFromRoom(roomId, word);
      clearWord();
      setAsks(false);
      return undefined;
    }, "The desk could not record the withdrawal just now.");
  // `Outcome` stands outside the choice between box and button, so what it tells doesn't depend on
  // the box being open.
  return (
    <Part className={styles.end}>
      {asks ? (
        <ConfirmBox
          danger
          confirmLabel={busy ? "Recording…" : "Confirm withdrawal"}
          cancelLabel="Keep it open"
          busy={busy}
          word={{ placeholder: "A word to the desk, if you wish", value: word, onChange: setWord }}
          onCancel={() => setAsks(false)}
          onConfirm={withdraw}
        >
          Withdraw your interest in this opportunity? The desk will be informed and the room concludes.
        </ConfirmBox>
      ) : (
        <WordButton quiet onClick={() => setAsks(true)}>
          WITHDRAW INTEREST
        </WordButton>
      )}
      <Outcome told={told} />
    </Part>
  );
}
