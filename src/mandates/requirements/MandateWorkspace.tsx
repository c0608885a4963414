/*
 * Puts a client's mandates on one page: the opened dossier, the choice between buying and selling,
 * the answer to the last submission, the composer and the list. The chosen mode and whether the
 * composer is open are kept here, while the writing and submitting are left to
 * `useMandateWorkspace`. A new `seq` applies the props to the page again. The dossier and the list
 * get the same `reload`, so a change made in either goes through one path.
 */
import { useState } from "react";
import type { ClientProfile } from "../../session/clientProfile";
import { useAnswerInSight } from "../../ui/focus/useAnswerInSight";
import { useOpenedRecord } from "../../ui/lists/useOpenedRecord";
import { PanelHead } from "../../ui/panels/PanelHead";
import { Part } from "../../ui/panels/Part";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { MandateDossier } from "../dossier/MandateDossier";
import type { MandateType } from "../records/mandateRecords";
import { useWithdrawn } from "../records/recordedMandates";
import { MandateComposer } from "./MandateComposer";
import { MandateListSection } from "./MandateListSection";
import { mandateTypeOf } from "./mandateRows";
import styles from "./requirements.module.css";
import { type SubmittedMandate, useMandateWorkspace } from "./useMandateWorkspace";

/**
 * `as const` keeps each key a literal; as a plain string it couldn't be passed to `setMode`.
 */
const modes = [
  [
    "purchase",
    "PURCHASE MANDATE (ACQUIRE AN ASSET)",
    "Instruct Zorv Qent to source and acquire a ready property, off-plan allocation, or land parcel.",
  ],
  [
    "disposal",
    "DISPOSAL MANDATE (SELL / DISPOSE OF AN ASSET)",
    "Instruct Zorv Qent to verify title, value, market, and sell an existing property or asset you hold.",
  ],
] as const;

interface MandateWorkspaceProps {
  client: Pick<ClientProfile, "id">;
  /**
   * Read at the first render and again when `seq` changes. A change of this prop alone leaves the
   * mode as it is.
   */
  initialMode?: MandateType;
  /** It was opened to write a mandate. */
  opensComposer?: boolean;
  /** The member's words that ask for it, which may name what they want to buy. */
  words?: string;
  /** The mandate to open, asked for anew with each `seq`. */
  initialId?: string;
  /**
   * Any other value counts as a new request, not just a higher one. With the same value, a render
   * leaves the mode that the member has chosen alone.
   */
  seq?: number;
  /** The conversation beside it, whose card and draft it shares; and the House's id of it, once there is one. */
  thread?: string;
  conversationId?: string;
}

/** All that a client has asked the House to buy and to sell, and where they ask for more. */
export function MandateWorkspace({
  client,
  initialMode = "purchase",
  opensComposer = false,
  words = "",
  initialId,
  seq = 0,
  thread = "",
  conversationId = "",
}: MandateWorkspaceProps) {
  const [mode, setMode] = useState<MandateType>(initialMode);
  const [writes, setWrites] = useState(opensComposer);
  const [heard, setHeard] = useState(seq);
  // State is set during rendering, which React answers by rendering again before the children, so
  // the old mode isn't drawn first. When `seq` goes from 1 to 2, `heard` is still 1 and the block
  // runs; `setHeard` must be part of it, or it would run without end.
  if (heard !== seq) {
    setHeard(seq);
    setMode(initialMode);
    // A new request can open the composer but doesn't close one that is already open.
    if (opensComposer) setWrites(true);
  }
  // The type comes from the id alone: whatever doesn't begin with `dp-`, in small or capital
  // letters, opens as a purchase.
  const asked = initialId ? { id: initialId, type: mandateTypeOf(initialId) } : null;
  const { opened, open, close, list, record } = useOpenedRecord<{ id: string; type: MandateType }>({ asked, seq });
  const state = useMandateWorkspace({ clientId: client.id, thread, conversationId, mode, words, seq });
  const { submitted, reload } = state;
  // Once a mandate is submitted or done, the button offers a new one, even though `writes` is
  // still true.
  const canHide = writes && !submitted && !state.isDone;

  // Both lines go by the `canHide` of this render, which is what the button said when it was
  // pressed. After a submission `writes` stays true and `begin` alone makes the difference.
  const toggle = () => {
    if (!canHide) state.begin();
    setWrites(!canHide);
  };

  return (
    <section aria-label="Mandates" className={styles.workspace} data-testid="client-mandate-workspace">
      <div ref={record}>
        {opened ? (
          <MandateDossier
            key={opened.id}
            mandateId={opened.id}
            mandateType={opened.type}
            onBack={close}
            onUpdated={reload}
          />
        ) : null}
      </div>
      <div ref={list}>
        <PanelHead title="Mandates & My Requirements" note="purchase acquisitions & asset disposals">
          <PortalButton
            small
            primary={!writes || submitted !== null}
            onClick={toggle}
            data-testid="toggle-mandate-composer-btn"
          >
            {canHide ? "Hide Mandate Composer ▴" : "+ New Mandate"}
          </PortalButton>
        </PanelHead>
        <Part>
          <div className={styles.modes}>
            {modes.map(([key, title, note]) => (
              <button
                key={key}
                type="button"
                aria-pressed={mode === key}
                className={styles.mode}
                data-tone={key}
                data-testid={`mandate-mode-${key}`}
                onClick={() => {
                  // The composer has the mode as its key, so another mode mounts another composer.
                  // Pressing the mode that is already chosen still opens the composer and clears
                  // the errors.
                  setMode(key);
                  setWrites(true);
                  state.clearErrors();
                }}
              >
                <strong>{title}</strong>
                <span>{note}</span>
              </button>
            ))}
          </div>
          {submitted ? (
            <Submitted
              clientId={client.id}
              mandate={submitted}
              onOpen={() => open({ id: submitted.id, type: submitted.type })}
            />
          ) : null}
        </Part>
        {writes && !(submitted?.type === mode && state.isRecorded) ? (
          <MandateComposer key={mode} mode={mode} state={state} />
        ) : null}
        <MandateListSection clientId={client.id} open={open} reload={reload} />
      </div>
    </section>
  );
}

interface SubmittedProps {
  clientId: string;
  mandate: SubmittedMandate;
  onOpen: () => void;
}

/**
 * Tells the outcome of the last submission and follows the mandate afterwards: once it is
 * withdrawn, the title changes and the paragraph goes, while the button to the dossier stays.
 */
function Submitted({ clientId, mandate, onOpen }: SubmittedProps) {
  const { id, type, matches } = mandate;
  const answer = useAnswerInSight<HTMLDivElement>(mandate);
  const isOver = useWithdrawn(type, clientId, id);
  // Used unless the mandate is over. Only a purchase tells its `matches`: 1 reads "1 candidate
  // match", while 0 and 2 read "matches".
  const title = type === "disposal" ? "Disposal Mandate Submitted" : "Purchase Mandate Active";
  return (
    <div ref={answer} role="status" tabIndex={-1} className={styles.submitted}>
      <strong>{`${isOver ? "Mandate Withdrawn" : title} · ${id}`}</strong>
      {isOver ? null : (
        <p>
          {type === "disposal"
            ? `Reference ${id} has been logged with the House Deal & Disposals Desk. Title verification and DLD valuation review are underway.`
            : `Reference ${id} is active (${matches} candidate match${matches === 1 ? "" : "es"} identified). Qualified matches arrive as private invitations.`}
        </p>
      )}
      <PortalButton small onClick={onOpen} data-testid="open-submitted-mandate-detail">
        Open Mandate Dossier →
      </PortalButton>
    </div>
  );
}
