/*
 * Shows a mandate as a card in the conversation: a form with a submit button while it is open, and
 * a short record with its reference once it is confirmed or withdrawn. The card calls
 * useMandateCard once and hands the same state to whichever of the two views is shown, so the
 * draft, the documents and the problem text come from one place. A press on submit first checks
 * that the fields are readable, then notes the press for scrolling, then sends. Success reaches
 * the host through onConfirmed, while a failure comes back as state.problem and leaves the form
 * open.
 */
import { useRef, useState } from "react";
import { isReadable } from "../../ui/fields/isReadable";
import { groupedFigure } from "../../ui/formats/moneyText";
import { Card } from "../../ui/panels/Card";
import { ErrorStrip, NoticeStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { pageHasPanel } from "../../workspace/panels/pageViews";
import { MandateDocuments } from "../records/MandateDocuments";
import type { MandateType } from "../records/mandateRecords";
import styles from "./InteractiveMandateCard.module.css";
import { MandateCardFields } from "./MandateCardFields";
import { useCardInSight } from "./useCardInSight";
import { type MandateCardHost, type MandateCardState, useMandateCard } from "./useMandateCard";

/**
 * The two callbacks below are taken off in the component and the rest goes whole to
 * useMandateCard, so a field added to MandateCardHost reaches the hook without a change here.
 */
interface InteractiveMandateCardProps extends MandateCardHost {
  /** Leads to a recorded mandate, or to the panel where one is drafted when there is no reference. */
  onOpenPanel: (type: MandateType, reference: string | null) => void;
  /**
   * Without it the card has no Dismiss button. The button is disabled during a submission and goes
   * with the form once the mandate is over. The card itself changes nothing in the draft on a
   * dismissal.
   */
  onDismiss?: () => void;
}

/**
 * Keyed by the mandate's type. `panel` is the name that pageHasPanel is asked for before the link
 * to the mandate panel is shown, and `as const` keeps it and `tone` as literal types.
 */
const texts = {
  purchase: {
    title: "PURCHASE MANDATE",
    subtitle: "SOURCE & ACQUIRE AN ASSET",
    tone: "gold",
    asked: "Instruct Zorv Qent to source, underwrite, and present matching ready, off-plan, or land assets.",
    done: "Your Purchase Mandate is active with the House Sourcing & Match Desk.",
    submit: "Confirm & Submit Purchase Mandate",
    panel: "purchase_mandate",
  },
  disposal: {
    title: "DISPOSAL MANDATE",
    subtitle: "SELL / DISPOSE OF AN ASSET",
    tone: "amber",
    asked: "Instruct Zorv Qent to verify title, value, and market or privately place your asset.",
    done: "Your Disposal Mandate is registered with the House Deal & Disposals Desk.",
    submit: "Confirm & Submit Disposal Mandate",
    panel: "disposal_mandate",
  },
} as const;

/** A mandate that the member reviews, completes and gives to the House inside the conversation. */
export function InteractiveMandateCard({ onOpenPanel, onDismiss, ...host }: InteractiveMandateCardProps) {
  const state = useMandateCard(host);
  const { type, status, reference, problem, dedupKey } = state;
  const text = texts[type];
  const isConfirmed = status === "confirmed";
  // Withdrawn wins over confirmed in the hook, so a mandate withdrawn after its confirmation has
  // isConfirmed false here: it keeps the reference but loses the green edge and the sentence about
  // the desk.
  const isOver = isConfirmed || status === "withdrawn";
  // The step is a string so that it compares by value between renders. It changes when the form
  // gives way to the record or the number of documents changes: removing one of two turns "false
  // 2" into "false 1". Submitting isn't part of it.
  const place = useCardInSight(`${isOver} ${state.docs.length}`, isConfirmed);
  // All four texts are built on each render and one is picked, so the confirmed text may be built
  // with an empty reference while another is shown. A new status needs an entry here.
  const badge = {
    pending: "INTERACTIVE MANDATE",
    submitting: "PERSISTING…",
    confirmed: `CONFIRMED · ${reference}`,
    withdrawn: "WITHDRAWN",
  }[status];
  // The tabIndex of -1 lets a script focus the card without making it a stop for the Tab key. The
  // edge is chosen in order: confirmed, then withdrawn, then a problem, so a leftover problem
  // can't colour a finished card red.
  return (
    <div ref={place.ref} tabIndex={-1} className={styles.place}>
      <Card
        as="article"
        title={text.title}
        subtitle={text.subtitle}
        tone={text.tone}
        edge={isConfirmed ? "green" : isOver ? "dim" : problem.text ? "red" : "gold"}
        state={
          <span role="status" data-testid="mandate-card-status">
            {badge}
          </span>
        }
        stateTone={isConfirmed ? "green" : "dim"}
        data-testid="client-interactive-mandate-card"
        data-mandate-type={type}
        data-dedup-key={dedupKey}
      >
        {isOver ? (
          <RecordedMandate state={state} onInspect={() => onOpenPanel(type, reference)} />
        ) : (
          <>
            <p className={styles.note}>{text.asked}</p>
            <MandateForm state={state} />
            <footer className={styles.actions}>
              <PortalButton
                full
                // A document on its way belongs to the mandate.
                disabled={status === "submitting" || state.uploading}
                onClick={() => {
                  // Submission reads the draft store, not the inputs, so a field whose text can't
                  // be read has to stop the press before anything is noted or sent.
                  if (!place.card.current || !isReadable(place.card.current)) return;
                  // Each press is stored as a new object, which makes a second attempt distinct
                  // from the first. The hook passes it on only once the mandate is confirmed, so a
                  // failed attempt doesn't move the view.
                  place.sent();
                  void state.submit();
                }}
                data-testid="mandate-card-submit-btn"
              >
                {status === "submitting" ? "PERSISTING MANDATE…" : text.submit}
              </PortalButton>
              {pageHasPanel(text.panel) ? (
                <WordButton
                  onClick={() => {
                    // The panel is opened with a null reference and can't tell from it which
                    // mandate is meant, so this one is marked as the one to go on with first.
                    state.goOn();
                    onOpenPanel(type, null);
                  }}
                  data-testid="mandate-card-open-panel-btn"
                >
                  Open Mandate Panel ↗
                </WordButton>
              ) : null}
              {onDismiss ? (
                <WordButton quiet disabled={status === "submitting"} onClick={onDismiss}>
                  Dismiss
                </WordButton>
              ) : null}
            </footer>
          </>
        )}
      </Card>
    </div>
  );
}

/**
 * Folding the fields unmounts them without losing what was typed, for that lies in the draft
 * store. The documents, the notice and the error stand outside the fold, so a failed submission is
 * told even when the fields are collapsed.
 */
function MandateForm({ state }: { state: MandateCardState }) {
  const [isOpen, setIsOpen] = useState(true);
  const fields = useRef<HTMLDivElement>(null);
  // While the fields are folded the ref is null, so opening is never refused; only closing depends
  // on the check.
  const toggle = () => {
    // Out of sight, a field would lose what it can't read.
    if (!fields.current || isReadable(fields.current)) setIsOpen(!isOpen);
  };
  return (
    <>
      <div className={styles.split}>
        <span className={styles.note}>Synchronized with Mandate Panel · Edit & submit directly in chat</span>
        <WordButton aria-expanded={isOpen} onClick={toggle}>
          {isOpen ? "COLLAPSE FIELDS ▴" : "EDIT ALL FIELDS ▾"}
        </WordButton>
      </div>
      {isOpen ? (
        <div ref={fields}>
          <MandateCardFields state={state} />
        </div>
      ) : null}
      <MandateDocuments state={state} testId="mandate-card" />
      <NoticeStrip>{state.problem.text ? "" : state.known}</NoticeStrip>
      <ErrorStrip data-testid="mandate-card-error">{state.problem.text}</ErrorStrip>
    </>
  );
}

/**
 * Serves both ends of a mandate. A withdrawn one shows just its reference and the link, since the
 * summary and the note on differing terms speak of a standing mandate.
 */
function RecordedMandate({ state, onInspect }: { state: MandateCardState; onInspect: () => void }) {
  const isConfirmed = state.status === "confirmed";
  return (
    <>
      {isConfirmed ? <p className={styles.lead}>{texts[state.type].done}</p> : null}
      <p className={styles.note}>
        Mandate Reference:{" "}
        <strong className={styles.reference} data-testid="mandate-card-confirmed-ref">
          {state.reference}
        </strong>
      </p>
      {isConfirmed ? <p className={styles.note}>{confirmedSummary(state)}</p> : null}
      {isConfirmed && state.otherTerms ? (
        <p className={styles.lead}>
          These are the terms that the House has on record. They differ from what you typed last: ask The Qent to change
          them.
        </p>
      ) : null}
      {pageHasPanel("requirements") ? (
        <div>
          <WordButton onClick={onInspect} data-testid="mandate-card-open-dossier-btn">
            Inspect in My Requirements →
          </WordButton>
        </div>
      ) : null}
    </>
  );
}

/** What was given to the House, in a line, and what the member can expect of it. */
function confirmedSummary(state: MandateCardState): string {
  // Null, "", 0 and text that isn't a number all give an empty part, so the sentence closes up
  // without it. A purchase brings numbers and a disposal strings of digits, hence the conversion:
  // "2500000" is shown, but "2,500,000" would become NaN and be left out.
  const amount = (words: string, aed: string | number | null) =>
    Number(aed) ? ` · ${words} AED ${groupedFigure(Number(aed))}` : "";
  if (state.type === "disposal") {
    // The draft is taken apart after the check on the type, because only then does the compiler
    // know which of the two drafts it is.
    const { community, asking_price_aed } = state.draft;
    return `Asset in ${community || "UAE"}${amount("Asking", asking_price_aed)}. Track verification and House valuation in My Requirements, and buyer offers in your Portfolio.`;
  }
  const { property_type, budget_max } = state.draft;
  // With no places this is "" and the sentence runs on without " in ". A villa with "Palm
  // Jumeirah" reads "villa acquisition in Palm Jumeirah", followed by the budget if there is one.
  const place = state.locationText && ` in ${state.locationText}`;
  return `${property_type || "Property"} acquisition${place}${amount("Up to", budget_max)}. Track Desk matches and private invitations in My Requirements.`;
}
