/*
 * Renders the form with which a client offers a property for sale, either in a dialog or as a
 * section of its host's page. Entry, uploads, deed readings and submission come from
 * `useDisposalForm`. `DisposalForm` calls it once and hands the one state object down through
 * `FormBody` to `Papers` and `DeedStatus`, so they agree on what is written and attached. Kept
 * here is only whether the question before leaving is open. Once a sale is `known` to be on
 * record, the submit button gives way to one that opens it.
 */
import { type ReactNode, useState } from "react";
import type { ClientProfile } from "../../session/clientProfile";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { ConfirmBox } from "../../ui/dialogs/ConfirmBox";
import { Dialog } from "../../ui/dialogs/Dialog";
import { FieldGroup, TextAreaField } from "../../ui/fields/Field";
import { FileBox } from "../../ui/fields/FileBox";
import { whenReadable } from "../../ui/fields/isReadable";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { useIntoView } from "../../ui/focus/useIntoView";
import { cutText } from "../../ui/formats/cutText";
import { PanelHead } from "../../ui/panels/PanelHead";
import { Part } from "../../ui/panels/Part";
import { ErrorStrip, NoticeStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import documents from "../records/MandateDocuments.module.css";
import { likelyOnSale } from "../sales/salesOnRecord";
import { DisposalFieldSets } from "./DisposalFieldSets";
import styles from "./DisposalForm.module.css";
import {
  DISPOSAL_ACCEPT_TYPES,
  DISPOSAL_DOCUMENT_LIMIT,
  DISPOSAL_FORM_ASSET_CLASSES,
  fieldSetOf,
  type SellDraft,
} from "./disposalIntake";
import { type DisposalFormState, useDisposalForm } from "./useDisposalForm";

interface DisposalFormProps {
  client: Pick<ClientProfile, "id">;
  /**
   * `DisposalFormPanel` puts the draft into the form's key, so another draft there mounts a new
   * form and doesn't alter the one being written.
   */
  prefill?: SellDraft;
  onClose: () => void;
  /** The House has recorded the sale, now or before. */
  onSubmitted: (recorded: ReplyRecord) => void;
  /** Shows a sale that was on record before; as a new one without it. */
  onOpen?: (sale: ReplyRecord) => void;
  /** Stands in its host's page, not above it. */
  embedded?: boolean;
}

const TITLE = "SELL THROUGH THE HOUSE";

/** Where a client describes a home in full for the House to sell. */
export function DisposalForm(props: DisposalFormProps) {
  // A host that passes no `onOpen` gets a sale that was on record before through `onSubmitted`,
  // just like a new one.
  const { client, prefill, onClose, onSubmitted, onOpen = onSubmitted, embedded = false } = props;
  const state = useDisposalForm({ clientId: client.id, prefill, onSubmitted });
  const [isLeaving, setIsLeaving] = useState(false);
  // Cancel and both ways to close go through here. The question comes up only when something has
  // changed and no sale is known; otherwise the form closes at once. "Discard" calls `onClose`
  // directly, as asking again would never let the member out.
  const leave = () => (state.isChanged && !state.known ? setIsLeaving(true) : onClose());
  // Built once and set into either frame below, so the dialog and the embedded section can't
  // differ in their content.
  const form = (
    <FormBody
      state={state}
      onCancel={leave}
      onOpen={onOpen}
      question={
        isLeaving ? (
          <ConfirmBox
            cancelLabel="Keep writing"
            confirmLabel="Discard"
            onCancel={() => setIsLeaving(false)}
            onConfirm={onClose}
          >
            What you have written here isn't saved.
          </ConfirmBox>
        ) : null
      }
    />
  );
  // The dialog brings its own close control, while the embedded section needs one in its head.
  // Both lead to `leave`.
  if (!embedded) {
    return (
      <Dialog label={TITLE} width={620} closeLabel="CLOSE" flush holds onClose={leave}>
        {form}
      </Dialog>
    );
  }
  return (
    <section aria-label={TITLE} className={styles.panel}>
      <PanelHead title={TITLE}>
        <WordButton quiet onClick={leave}>
          CLOSE
        </WordButton>
      </PanelHead>
      {form}
    </section>
  );
}

interface FormBodyProps {
  state: DisposalFormState;
  onCancel: () => void;
  onOpen: (sale: ReplyRecord) => void;
  /** Asked before it closes. */
  question?: ReactNode;
}

function FormBody({ state, onCancel, onOpen, question }: FormBodyProps) {
  const { entry, field, change, busy, uploading, error, known } = state;
  // The ref goes on the block round the error strip, near the end of a long form, where a message
  // could appear out of sight. The flag says only whether there is an error, so one message
  // replacing another doesn't change it.
  const fault = useIntoView<HTMLDivElement>(Boolean(error));
  // Shown in the notice at the top and, for a known sale, again above the buttons, unless the
  // error strip there already says the same.
  const knownWords = known ? likelyOnSale(known) : state.knownThere;
  // An entry can have a finer class than the buttons offer. "retail_shop" isn't a key of the map,
  // so `fieldSetOf` turns it into "commercial" and that button is pressed. The three results of
  // `fieldSetOf` are keys of the map themselves.
  const chosen = entry.asset_class in DISPOSAL_FORM_ASSET_CLASSES ? entry.asset_class : fieldSetOf(entry.asset_class);
  // `noValidate` keeps the browser's own checks from stopping a submission. Below, Cancel stays
  // usable during an upload and is disabled while the form is busy otherwise; submitting is
  // disabled whenever it is busy.
  return (
    <form className={styles.form} noValidate onSubmit={whenReadable(state.submit)}>
      <Part>
        <p className={styles.note}>
          Name the asset as it appears on the title deed. The House verifies the title, issues its figure from
          registered trades and sends you a disposal mandate to sign. Only a signed mandate puts the asset on the House
          book — Zorv Qent is the sole point of contact for buyers.
        </p>
        <NoticeStrip>{knownWords}</NoticeStrip>
      </Part>
      <Part className={styles.home}>
        <FieldGroup label="Asset class">
          <div className={styles.classes} data-testid="disposal-asset-class">
            {Object.entries(DISPOSAL_FORM_ASSET_CLASSES).map(([key, label]) => (
              <PortalButton
                key={key}
                small
                aria-pressed={key === chosen}
                data-testid={`disposal-asset-class-${key}`}
                onClick={() => state.chooseClass(key)}
              >
                {label}
              </PortalButton>
            ))}
          </div>
        </FieldGroup>
        <DisposalFieldSets entry={entry} field={field} onChange={change} />
        <TextAreaField label="Notes for the Desk (optional)" rows={3} {...field("notes")} />
      </Part>
      <Part>
        <Papers state={state} />
      </Part>
      <Part>
        {uploading ? <p role="status">Uploading to your Vault…</p> : null}
        <div ref={fault}>
          <ErrorStrip data-testid="disposal-submit-error">{error}</ErrorStrip>
        </div>
        {known && error !== knownWords ? <p className={styles.note}>{knownWords}</p> : null}
        {question}
        <div className={styles.actions}>
          <WordButton quiet disabled={busy && !uploading} onClick={onCancel}>
            Cancel
          </WordButton>
          {known ? (
            <PortalButton primary onClick={() => onOpen(known.record)}>
              Open {known.id}
            </PortalButton>
          ) : (
            <PortalButton primary type="submit" disabled={busy}>
              {busy && !uploading ? "Submitting…" : "Submit to the House"}
            </PortalButton>
          )}
        </div>
      </Part>
    </form>
  );
}

function Papers({ state }: { state: DisposalFormState }) {
  const { docs, read, uploading, busy } = state;
  // Looks the document up among the readings by its id. One that hasn't been read yet has no mark,
  // and several can have it at once, as with the deeds of two homes.
  const isDeed = (id: string) => read.some(({ node_id, recognized_as_deed }) => node_id === id && recognized_as_deed);
  // Removing a paper takes the focused button out of the page with it. The count of papers changes
  // then, and `tabIndex={-1}` lets the block itself take the focus without becoming a tab stop.
  const place = useFocusKept<HTMLDivElement>(String(docs.length));
  return (
    <div ref={place} tabIndex={-1} className={styles.papers}>
      <FileBox
        label="Attach the title deed and documents"
        multiple
        accept={DISPOSAL_ACCEPT_TYPES}
        disabled={busy}
        onFiles={state.upload}
      >
        {uploading ? "Uploading…" : docs.length > 0 ? "Attach more" : "Attach the title deed"}
      </FileBox>
      <p className={styles.note}>PDF or images (incl. HEIC / AVIF) · filed in your Vault</p>
      {docs.length > 0 ? (
        <ul className={documents.chips}>
          {docs.map(({ id, title }) => (
            <li key={id}>
              <span title={title}>{cutText(title, 28)}</span>
              {isDeed(id) ? <span className={styles.deed}>✓ DEED</span> : null}
              <SignButton
                sign="close"
                size={10}
                label={`Remove ${title} from this disposal`}
                onClick={() => state.removeDocument(id)}
              />
            </li>
          ))}
        </ul>
      ) : null}
      {docs.length >= DISPOSAL_DOCUMENT_LIMIT ? (
        <p className={styles.note}>A disposal carries at most 20 documents; the rest stay in your Vault.</p>
      ) : null}
      {docs.length > 0 ? <DeedStatus state={state} /> : null}
    </div>
  );
}

function DeedStatus({ state: { entry, docs, read, deed, facts, takeFacts } }: { state: DisposalFormState }) {
  // Goes by the counts: with three papers and two readings it is still reading. So each paper
  // needs its own entry in `read`, or this never ends.
  const isReading = read.length < docs.length;
  // The deed comes first: the tone is green as soon as one is settled on, even while other papers
  // are being read. Amber waits until all are read. The words below follow the same order.
  const tone = deed ? "green" : isReading ? undefined : "amber";
  // Among several papers each remark says which one it is about.
  const about = (id: string, remark: string) => {
    // False with a single paper and undefined for an id that is no longer attached; in both cases
    // the remark stands without a name.
    const name = docs.length > 1 && docs.find((each) => each.id === id)?.title;
    return name ? `${name}: ${remark}` : remark;
  };
  const words = deed
    ? about(
        deed,
        "Document Recognized as a title deed — Pending House Verification. The House confirms every detail before anything is listed.",
      )
    : isReading
      ? "Reading your document…"
      : "Document attached — not recognised automatically as a title deed. The House will review it; Pending House Verification.";
  // The limit is three in all, not three for each paper. If the first has two warnings and the
  // second has two, the last one is dropped.
  const warnings = read.flatMap(({ node_id, warnings }) => warnings.map((each) => about(node_id, each))).slice(0, 3);
  // Facts are shown under their field names with spaces for underscores, such as "unit no 1807". A
  // deed reference made only of spaces counts as not given, so the last note still appears.
  return (
    <div data-testid="disposal-deed-status" data-tone={tone} className={styles.reading}>
      <p role="status">{words}</p>
      {facts.length > 0 ? (
        <>
          <p>
            Read from the document: {facts.map(([name, value]) => `${name.replaceAll("_", " ")} ${value}`).join(" · ")}
          </p>
          <WordButton onClick={takeFacts}>Use these details</WordButton>
        </>
      ) : null}
      {warnings.length > 0 ? <p className={styles.note}>{warnings.join(" · ")}</p> : null}
      {entry.title_deed_ref.trim() ? null : (
        <p className={styles.note}>
          You can submit without typing the deed reference — the House reads it from the attached document (Pending
          Verification).
        </p>
      )}
    </div>
  );
}
