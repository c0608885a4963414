/*
 * Draws one proposed action inside a conversation, from its facts and inputs down to its buttons
 * or closing line. The status, the field values and the functions that act on them come from
 * `useActionCard`; only the open note form and the pressed lead stage are kept here. Status steers
 * the drawing: "confirmed" and "cancelled" swap the inputs and buttons for a closing line, while
 * "processing" keeps them but disables them. Clicks go out through `choose`, `logNote` and
 * `moveLead`, and their outcome comes back as a new status, error or reference.
 */
import { type FormEvent, useState } from "react";
import { asList, asText } from "../../session/requests/replyFields";
import { TextField } from "../../ui/fields/Field";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { Card } from "../../ui/panels/Card";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { ImportingListingIndicator } from "../../ui/primitives/ImportingListingIndicator";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import styles from "./ActionCard.module.css";
import { CardFields } from "./CardFields";
import { actionsOf, isImport, isLeadCard, LEAD_STAGES, operationOf } from "./cardActions";
import { fieldLabel, shownCardFields, stripCardMarkers } from "./cardText";
import { type ActionCardHost, useActionCard } from "./useActionCard";

interface ActionCardProps extends ActionCardHost {
  /** The newest of its conversation, whose main action stands out. */
  newest?: boolean;
}

/** What the House proposes inside a conversation, for the member to complete and to confirm. */
export function ActionCard({ newest = false, ...host }: ActionCardProps) {
  const { card } = host;
  const { state, fields, add, choose, logNote, moveLead } = useActionCard(host);
  const { status, error, done, doneAt, reference, targetDesk } = state;
  // A change of status can take away the button that had focus. The wrapper's `tabIndex` of -1
  // lets it receive focus from script without becoming a Tab stop.
  const place = useFocusKept<HTMLDivElement>(status);
  const [noteOpen, setNoteOpen] = useState(false);
  // Read on the first render only, so later changes to `fields` don't move the pressed stage.
  // `lead_status` wins over `status`, and "New" stands in when both are empty. The match with
  // LEAD_STAGES is exact: any other text leaves every stage unpressed.
  const [stage, setStage] = useState(asText(fields.lead_status) || asText(fields.status) || LEAD_STAGES[0]);

  // "error" counts as open, so that the inputs and buttons stay for another try.
  const isOpen = status !== "confirmed" && status !== "cancelled";
  const busy = status === "processing";
  const asked = isOpen ? asList(card.missing_fields).map(asText).filter(Boolean) : [];
  // Judged on the stripped text: a value that is nothing but a marker block still counts as
  // lacking, while 0 becomes "0" and counts as given.
  const lacks = (name: string) => stripCardMarkers(fields[name]) === "";
  // Only decides whether the leading button stands out. A lacking field doesn't disable anything,
  // and a card that asks for nothing is complete.
  const isComplete = !asked.some(lacks);

  const onNote = async (event: FormEvent<HTMLFormElement>) => {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    // The form is read before the `await`, since `currentTarget` is cleared once the event has
    // been dispatched. A note of blanks alone is not sent.
    const note = asText(new FormData(event.currentTarget).get("note")).trim();
    if (note) await logNote(note);
  };

  return (
    <div ref={place} tabIndex={-1} className={styles.place}>
      <Card
        as="article"
        title={stripCardMarkers(card.title) || "Zorv Qent Action"}
        subtitle={stripCardMarkers(card.subtitle)}
        edge={status === "confirmed" ? "green" : status === "error" ? "red" : "gold"}
        state={<span role="status">{badgeOf(status, card.card_type, reference)}</span>}
        stateTone={status === "confirmed" ? "green" : status === "error" ? "red" : "dim"}
      >
        {targetDesk ? <p className={styles.routing}>ROUTING: {fieldLabel(targetDesk)}</p> : null}
        <CardFields fields={shownCardFields(fields).map(([name, text]) => [name, fieldLabel(name), text])} />
        {asked.map((name) => (
          <TextField
            key={name}
            dir="auto"
            label={
              <span className={lacks(name) ? styles.lacking : undefined}>
                {fieldLabel(name)} {lacks(name) ? "(OPTIONAL / ADD)" : "(ADDED)"}
              </span>
            }
            value={state.added[name] ?? ""}
            disabled={busy}
            placeholder={`Enter ${fieldLabel(name)}…`}
            onChange={({ target }) => add(name, target.value)}
          />
        ))}
        {isLeadCard(card) ? (
          <fieldset className={styles.stages}>
            <legend>LEAD PIPELINE STAGE</legend>
            {LEAD_STAGES.map((each) => (
              <WordButton
                key={each}
                aria-pressed={each === stage}
                onClick={async () => {
                  // The pressed stage follows the answer, not the click: when `moveLead` yields a
                  // falsy result, the former stage stays pressed.
                  if (await moveLead(each)) setStage(each);
                }}
              >
                {each.toUpperCase()}
              </WordButton>
            ))}
          </fieldset>
        ) : null}
        {noteOpen && isOpen ? (
          <form className={styles.note} onSubmit={onNote}>
            <TextField
              name="note"
              label="Note"
              labelHidden
              focusOnOpen
              placeholder="Log call outcome or follow-up note…"
            />
            <PortalButton small type="submit" disabled={busy}>
              SAVE
            </PortalButton>
          </form>
        ) : null}
        {busy && isImport(operationOf(card)) ? (
          <ImportingListingIndicator detail="Submitting inventory pack & property media to the House Desk" />
        ) : null}
        <ErrorStrip>{error}</ErrorStrip>
        {isOpen ? (
          <footer className={styles.actions}>
            {actionsOf(card).map((action) => {
              // "log_note" just opens or closes the form and never reaches `choose`; the note
              // itself goes out on submit, through `onNote`.
              const button =
                action.id === "log_note"
                  ? { "aria-expanded": noteOpen, onClick: () => setNoteOpen(!noteOpen) }
                  : { onClick: () => choose(action) };
              const label = action.label.toUpperCase();
              return action.leads ? (
                <PortalButton key={action.id} small primary={newest && isComplete} disabled={busy} {...button}>
                  {label}
                </PortalButton>
              ) : (
                <WordButton key={action.id} quiet disabled={busy} {...button}>
                  {label}
                </WordButton>
              );
            })}
          </footer>
        ) : (
          <footer className={styles.done}>
            {status === "confirmed" ? `Action recorded: ${done}` : "Cancelled — no record was modified."}
            {doneAt ? <time>{doneAt}</time> : null}
          </footer>
        )}
      </Card>
    </div>
  );
}

/**
 * The reference shows only once confirmed. "pending_confirmation" falls to the default, where the
 * card's type names the badge: "lead_triage" reads "LEAD TRIAGE".
 */
function badgeOf(status: string, type: string, reference: string): string {
  switch (status) {
    case "processing":
      return "PROCESSING…";
    case "confirmed":
      return reference ? `CONFIRMED · ${reference}` : "CONFIRMED";
    case "cancelled":
      return "CANCELLED";
    case "error":
      return "RETRY READY";
    default:
      return type === "confirmation" || type === "operation_confirmation"
        ? "PENDING CONFIRMATION"
        : fieldLabel(type).toUpperCase();
  }
}
