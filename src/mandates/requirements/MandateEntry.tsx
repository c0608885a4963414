/*
 * Draws one mandate of the client's list and carries out the steps that change its status.
 * Activating runs at once, while pausing and withdrawing are first handed to the parent through
 * acts.ask and come back as the asked prop, which opens the confirmation. After a change the lists
 * are read again through acts.reload, so the new state arrives from the House and isn't set here.
 */
import { memo } from "react";
import { Outcome } from "../../session/actions/Outcome";
import { readAgainAfter } from "../../session/actions/readAgainAfter";
import { useAction } from "../../session/actions/useAction";
import { ConfirmBox } from "../../ui/dialogs/ConfirmBox";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { useDrawnInTime } from "../../ui/lists/useDrawnInTime";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { PORTAL_THEME } from "../../ui/styles/palette";
import type { MandateType } from "../records/mandateRecords";
import { formatRecordDate } from "../records/recordFormats";
import { lifecycleLabel, MANDATE_WORDS, type MandateListRow, openSteps, withdrawalQuestion } from "./mandateRows";
import { changeMandateStatus, type MandateStep } from "./mandateStatusRequests";
import styles from "./requirements.module.css";

/** What the member is asked to confirm, and of which mandate. */
export interface AskedStep {
  id: string;
  /**
   * Only a pause or a withdrawal is asked about from an entry; an activation skips the question.
   */
  step: MandateStep;
}

/** The same for every entry, so that a change of one draws that one alone. */
export interface MandateActs {
  open: (mandate: { id: string; type: MandateType }) => void;
  /**
   * Null takes the question back, both when the member cancels and when the change has succeeded.
   */
  ask: (asked: AskedStep | null) => void;
  /** Reads both lists again. */
  reload: () => Promise<void>;
}

interface MandateEntryProps extends MandateListRow {
  /** It is among the first, which are seen when the list opens. */
  first: boolean;
  /**
   * Null while nothing is asked about this mandate. The parent owns it; the entry can only request
   * a change through acts.ask.
   */
  asked: MandateStep | null;
  acts: MandateActs;
}

/**
 * Handed both to the request and to the action that runs it.
 */
const REFUSED = "The desk could not update the mandate status just now.";

/** A mandate as an entry of the client's list, with what can be done to it there. */
export const MandateEntry = memo(function MandateEntry({ first, asked, acts, ...row }: MandateEntryProps) {
  // The rest props make a new row object at each drawing. That doesn't defeat memo, which compares
  // the single props as the parent passes them.
  const { id, mandate_type: type, lifecycle_state: state } = row;
  const { run, busy, told } = useAction();
  const place = useFocusKept<HTMLLIElement>(state);
  // Only the row's content waits for this. The list item itself is always there, since the ref
  // needs an element to point to.
  const isDrawn = useDrawnInTime(place, first);

  // Serves the direct activation and the confirmed steps alike, so both share one busy flag and
  // one error.
  const change = (step: MandateStep) =>
    run(
      () =>
        readAgainAfter(async () => {
          await changeMandateStatus(type, id, step, REFUSED);
          // Comes after the request on purpose: if that throws, this isn't reached, and the
          // question stays open with the error below it for another try.
          acts.ask(null);
          return undefined;
        }, acts.reload),
      REFUSED,
    );

  // Only an error is told in words. A success shows in the entry itself, once the lists have been
  // read again.
  return (
    <li ref={place} tabIndex={-1} data-testid={`mandate-row-${id}`} data-mandate-type={type}>
      {isDrawn ? (
        <MandateRow
          row={row}
          busy={busy}
          onOpen={() => acts.open({ id, type })}
          onStep={(step) => (step === "activate" ? change(step) : acts.ask({ id, step }))}
        />
      ) : null}
      {asked ? (
        <ConfirmBox
          danger={asked === "withdraw"}
          confirmLabel={busy ? "Saving…" : "Confirm"}
          busy={busy}
          onCancel={() => acts.ask(null)}
          onConfirm={() => change(asked)}
          data-testid={`mandate-row-confirm-${id}`}
        >
          {asked === "withdraw" ? withdrawalQuestion(row.label) : `Pause ${row.label}?`}
        </ConfirmBox>
      ) : null}
      {told.error ? <Outcome told={told} /> : null}
    </li>
  );
});

interface MandateRowProps {
  row: MandateListRow;
  busy: boolean;
  onOpen: () => void;
  /**
   * Reports the pressed step and no more; the entry decides whether to run it or to ask first.
   */
  onStep: (step: MandateStep) => void;
}

/**
 * Draws the summary as one large button that opens the mandate, with its status and steps beside
 * it, outside that button, so that pressing a step doesn't open the mandate too. One document
 * reads "1 Vault doc", two read "2 Vault docs".
 */
function MandateRow({ row, busy, onOpen, onStep }: MandateRowProps) {
  const { mandate_type: type, lifecycle_state: state, summary, created, documents } = row;
  const { tag, tone } = MANDATE_WORDS[type];
  const { label, tone: chipTone } = lifecycleLabel(row);
  // The same step, activate, reads "Activate" for a draft and "Resume" for any other state.
  const labels = { activate: state === "draft" ? "Activate" : "Resume", pause: "Pause", withdraw: "Withdraw" };
  // The diamond's colour for every state but active, which is green for both types.
  const idle = type === "disposal" ? PORTAL_THEME.amber : PORTAL_THEME.goldDim;
  return (
    <div className={styles.row}>
      <button type="button" className={styles.opens} onClick={onOpen}>
        <DiamondGlyph size={6} color={state === "active" ? PORTAL_THEME.green : idle} />
        <span>
          <span className={styles.tag} data-tone={tone}>
            {tag}
          </span>
          <strong>{summary}</strong>
          <span className={styles.facts}>
            <FactLine>
              {factLine([
                row.label,
                `lodged ${formatRecordDate(created)}`,
                documents > 0 && `${documents} Vault doc${documents === 1 ? "" : "s"}`,
                "View dossier →",
              ])}
            </FactLine>
          </span>
        </span>
      </button>
      <div className={styles.steps}>
        <StatusChip plain tone={chipTone}>
          {label}
        </StatusChip>
        {openSteps(row).map((step) => (
          <PortalButton key={step} small danger={step === "withdraw"} disabled={busy} onClick={() => onStep(step)}>
            {labels[step]}
          </PortalButton>
        ))}
      </div>
    </div>
  );
}
