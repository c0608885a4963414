/*
 * Shows one mandate and lets the client change its state, edit its terms and attach Vault
 * documents. MandateDossier loads the record and hands it to OpenedDossier, which holds the edits
 * and sends each change through one shared action that is followed by a fresh read. Edits are kept
 * apart from the loaded record, together with the record they were begun on, so a save can tell
 * whether someone else has changed the mandate since. Papers lists the documents and passes a
 * picked one back up to be attached.
 */
import { useState } from "react";
import { VaultPickerModal } from "../../chat/attachments/VaultPickerModal";
import { Outcome } from "../../session/actions/Outcome";
import { readAgainAfter } from "../../session/actions/readAgainAfter";
import { useAction } from "../../session/actions/useAction";
import { useLoaded } from "../../session/loading/useLoaded";
import { HouseRefusal } from "../../session/requests/askHouse";
import { firstId, type ReplyRecord } from "../../session/requests/replyFields";
import { ConfirmBox } from "../../ui/dialogs/ConfirmBox";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { Part, RecordHead } from "../../ui/panels/Part";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { WordButton } from "../../ui/primitives/WordButton";
import { Fact, Facts } from "../../ui/records/Facts";
import { RecordLine, RecordLines } from "../../ui/records/RecordLines";
import { Steps } from "../../ui/records/Steps";
import { humanizeStatus } from "../../ui/records/statusLabels";
import { DocumentViewer } from "../../vault/documents/DocumentViewer";
import type { MandateType } from "../records/mandateRecords";
import { formatRecordDate } from "../records/recordFormats";
import { MANDATE_WORDS, mandateLabel, mandateSummary, openSteps } from "../requirements/mandateRows";
import { changeMandateStatus, type MandateStep } from "../requirements/mandateStatusRequests";
import styles from "./dossier.module.css";
import { MandateDossierEditor } from "./MandateDossierEditor";
import {
  attachVaultDocToMandate,
  briefOf,
  detailCells,
  loadMandateDossier,
  type MandateDetail,
  type MandateEdits,
  saveMandateEdits,
} from "./mandateDetail";

/**
 * A state without an entry here gets a gold chip.
 */
const stateTones: Readonly<Record<string, string>> = { active: "green", paused: "amber", withdrawn: "dim" };
/**
 * Joined to the place of the stage in the list: a second stage that is current reads "02 · IN
 * PROGRESS".
 */
const progress = { done: "COMPLETE", current: "IN PROGRESS", upcoming: "PENDING" };

interface MandateDossierProps {
  mandateId: string;
  mandateType: MandateType;
  onBack: () => void;
  /** Reads the lists again that the mandate is in. */
  onUpdated: () => Promise<void>;
}

/** One mandate in full: its terms, how far it is, its papers and its history. */
export function MandateDossier({ mandateId, mandateType: type, onBack, onUpdated }: MandateDossierProps) {
  // The key holds the type as well as the id, so a change of either names another record to load.
  const loaded = useLoaded(`${type} ${mandateId}`, (signal) => loadMandateDossier(type, mandateId, signal), {
    onReturn: true,
  });
  // A detail that is there is shown whatever loading says. OpenedDossier thus stays mounted
  // through a fresh read that keeps the answer, and with it the edits. The waiting line needs
  // both: no detail, and a load under way.
  const { answer: detail, error, loading } = loaded;
  return (
    <article
      className={styles.dossier}
      data-testid="client-mandate-detail-view"
      data-mandate-id={mandateId}
      data-mandate-type={type}
    >
      <div className={styles.bar}>
        <WordButton sign="arrowLeft" onClick={onBack} data-testid="mandate-detail-back-btn">
          Back to My Requirements
        </WordButton>
      </div>
      <div className={styles.error}>
        <ErrorStrip onRetry={() => void loaded.reload()}>{error}</ErrorStrip>
      </div>
      {detail ? (
        <OpenedDossier
          type={type}
          detail={detail}
          reload={async () => {
            // The dossier and the lists are read side by side, and the change counts as read again
            // once both are done.
            await Promise.all([loaded.reload(), onUpdated()]);
          }}
        />
      ) : loading ? (
        <p role="status" className={styles.waiting}>
          Loading mandate dossier {mandateId}…
        </p>
      ) : null}
    </article>
  );
}

/**
 * Kept in one state so that the three change together. The edits hold just the fields that were
 * touched. Closing the editor flips isEditing alone, so opening it again brings the unsaved edits
 * back.
 */
interface Editing {
  isEditing: boolean;
  /** They stay until they are saved, whatever is read meanwhile. */
  edits: MandateEdits;
  /** The record as the client saw it when they began to edit. */
  begun?: ReplyRecord;
}

interface OpenedDossierProps {
  type: MandateType;
  detail: MandateDetail;
  reload: () => Promise<void>;
}

/**
 * Every request that changes the mandate goes out from here by way of act, so a status change, a
 * save and an attachment share busy and the outcome that is told.
 */
function OpenedDossier({ type, detail, reload }: OpenedDossierProps) {
  const { id, state, stages, created } = detail;
  const [asked, setAsked] = useState<MandateStep | null>(null);
  const [{ isEditing, edits, begun }, setEditing] = useState<Editing>({ isEditing: false, edits: {} });
  // One change at a time: a document that is attached during a save would be lost with it.
  const { run, busy, told } = useAction();
  // The ref sits on the outer div, whose tabIndex of -1 lets code focus it although Tab skips it.
  // The buttons inside come and go with the state.
  const place = useFocusKept<HTMLDivElement>(state);
  const { tag, tone } = MANDATE_WORDS[type];
  // Once withdrawn, a mandate shows no action buttons and no editor, and takes no more documents.
  const isOpen = state !== "withdrawn";
  const steps = openSteps({ ...detail, mandate_type: type, lifecycle_state: state });

  // Does the work and has the mandate read again, all within the one action; otherwise holds the
  // words for a failure that has none of its own.
  const act = (work: () => Promise<void>, otherwise: string) =>
    run(
      () =>
        readAgainAfter(async () => {
          await work();
          return undefined;
        }, reload),
      otherwise,
    );
  // The question closes only after the change has gone through. When it fails, the box stays open
  // and can be confirmed again.
  const change = (step: MandateStep) => {
    const otherwise = "Mandate status could not be updated.";
    act(async () => {
      await changeMandateStatus(type, id, step, otherwise);
      setAsked(null);
    }, otherwise);
  };
  const save = () =>
    act(async () => {
      // The edits are those of the render in which Save was pressed, while begun is what the
      // client had before them when they started. Without begun the record now shown is the one
      // compared with.
      const saved = await saveMandateEdits(type, id, edits, begun ?? detail.record).catch((failure) => {
        // They are told to look. A save without an answer says nothing of what others have written.
        if (failure instanceof HouseRefusal && failure.status === 409) {
          // With begun dropped, the next save compares with the record shown by then, so a client
          // who has seen the other text can write over it. After any other failure begun stays,
          // and a change from elsewhere is still caught on the next try.
          setEditing((now) => ({ ...now, begun: undefined }));
        }
        // Thrown on so that the action tells of it and the clearing of edits below is skipped.
        throw failure;
      });
      // Here now.edits is the latest and edits is what was sent. If "Room for a piano." was sent
      // and the field has since become "Two pianos.", the two differ and the field stays as an
      // edit. The saved record becomes begun, or the next save would take the client's own last
      // change for someone else's. Lists are compared by identity, so one replaced meanwhile
      // stays, too.
      setEditing((now) => {
        // What was typed meanwhile stays open.
        const typed = Object.entries(now.edits).filter(([name, value]) => value !== edits[name]);
        // Dropping begun as well lets the next edit start from the record shown at that time.
        if (typed.length === 0) return { isEditing: false, edits: {} };
        return { ...now, edits: Object.fromEntries(typed), begun: saved };
      });
    }, "Mandate updates could not be saved.");
  const attach = (document: unknown) => {
    // The picked document may carry its id under either name; without one nothing is sent.
    const node = firstId(document as Record<string, unknown>, "id", "node_id");
    if (node) act(() => attachVaultDocToMandate(type, id, node), "Vault document could not be attached.");
  };

  // Activating is sent at once, while pausing and withdrawing first set asked, which opens the
  // confirm box. The editor's onChange sets begun only when there is none, so the first touched
  // field fixes the record to compare with and later reads don't move it. In the history, an actor
  // given as "you" or "client", in capitals or not, is shown as the client, and any other as the
  // desk.
  return (
    <div ref={place} tabIndex={-1} className={styles.opened}>
      <RecordHead
        title={mandateSummary(type, detail.record)}
        chip={
          <span className={styles.chips}>
            <StatusChip tone={tone}>{tag}</StatusChip>
            <StatusChip tone={stateTones[state] ?? "gold"}>{humanizeStatus(state)}</StatusChip>
          </span>
        }
      >
        Mandate Dossier · {id} · Lodged {formatRecordDate(created)}
      </RecordHead>
      {stages.length > 0 ? (
        <Steps
          label="How far it is"
          data-testid="mandate-detail-progress"
          steps={stages.map(({ key, label, state: stage }, at) => ({
            key,
            mark: `${String(at + 1).padStart(2, "0")} · ${progress[stage]}`,
            name: label,
            state: stage,
          }))}
        />
      ) : null}
      <Part>
        {detail.next_step ? <p>Next Step: {detail.next_step}</p> : null}
        {isOpen ? (
          <div className={styles.actions}>
            {steps.includes("activate") ? (
              <PortalButton
                primary
                small
                disabled={busy}
                onClick={() => change("activate")}
                data-testid="mandate-detail-activate-btn"
              >
                {busy ? "Updating…" : state === "draft" ? "Activate Mandate" : "Resume / Activate"}
              </PortalButton>
            ) : null}
            {steps.includes("pause") ? (
              <PortalButton
                small
                disabled={busy}
                onClick={() => setAsked("pause")}
                data-testid="mandate-detail-pause-btn"
              >
                Pause Mandate
              </PortalButton>
            ) : null}
            {steps.includes("withdraw") ? (
              <PortalButton
                danger
                small
                disabled={busy}
                onClick={() => setAsked("withdraw")}
                data-testid="mandate-detail-withdraw-btn"
              >
                Withdraw Mandate
              </PortalButton>
            ) : null}
            <PortalButton
              small
              aria-expanded={isEditing}
              onClick={() => setEditing((now) => ({ ...now, isEditing: !isEditing }))}
            >
              {isEditing ? "Cancel Edit" : "Edit Criteria & Terms"}
            </PortalButton>
          </div>
        ) : null}
        {asked ? (
          <ConfirmBox
            danger={asked === "withdraw"}
            confirmLabel={busy ? "Recording…" : asked === "withdraw" ? "Confirm Withdraw" : "Confirm Pause"}
            cancelLabel="Keep Current State"
            busy={busy}
            onCancel={() => setAsked(null)}
            onConfirm={() => change(asked)}
            data-testid="mandate-detail-confirm-box"
          >
            {asked === "withdraw"
              ? `Confirm permanent withdrawal of ${mandateLabel(detail.record)}? Active sourcing or marketing will halt immediately.`
              : `Pause ${mandateLabel(detail.record)}? You can resume this mandate at any time from My Requirements.`}
          </ConfirmBox>
        ) : null}
        <Outcome told={told} />
      </Part>
      {isEditing && isOpen ? (
        <MandateDossierEditor
          type={type}
          detail={detail}
          edits={edits}
          onChange={(changed) =>
            setEditing((now) => ({ ...now, begun: now.begun ?? detail.record, edits: { ...now.edits, ...changed } }))
          }
          onSave={save}
          busy={busy}
        />
      ) : null}
      <Part title="Original Instructions & Mandate Brief">
        <p className={styles.brief}>{briefOf(type, detail)}</p>
      </Part>
      <Part title="Asset Criteria & Financial Terms">
        <Facts className={styles.terms}>
          {detailCells(type, detail).map(({ label, value, leading, wide }) => (
            <Fact key={label} label={label} figure={leading} leading={leading} wide={wide}>
              {value}
            </Fact>
          ))}
        </Facts>
      </Part>
      <Papers detail={detail} busy={busy} onAttach={isOpen ? attach : undefined} />
      <Part title="Submission & Lifecycle History">
        {detail.events.length === 0 ? <p>Mandate lodged on {formatRecordDate(created)}.</p> : null}
        <RecordLines>
          {detail.events.map(({ action, note, actor, ts }, at) => (
            <RecordLine
              // biome-ignore lint/suspicious/noArrayIndexKey: an event has no other name than its place
              key={at}
              when={formatRecordDate(ts)}
              by={/^(you|client)$/i.test(actor.trim()) ? "YOU" : "ZORV QENT DESK"}
            >
              {humanizeStatus(action || "updated")}
              {note ? ` — ${note}` : ""}
            </RecordLine>
          ))}
        </RecordLines>
      </Part>
    </div>
  );
}

interface PapersProps {
  detail: MandateDetail;
  busy: boolean;
  /**
   * Left out when the mandate is withdrawn, which also takes away the button for attaching.
   */
  onAttach?: (document: unknown) => void;
}

function Papers({ detail: { documents }, busy, onAttach }: PapersProps) {
  // The id of the document being viewed; an empty string means that no viewer is open.
  const [opened, setOpened] = useState("");
  const [isPicking, setIsPicking] = useState(false);
  return (
    <Part
      title={`Supporting Vault Documents (${documents.length})`}
      actions={
        onAttach ? (
          <WordButton disabled={busy} onClick={() => setIsPicking(true)} data-testid="mandate-detail-attach-vault">
            + Attach Vault Document
          </WordButton>
        ) : null
      }
    >
      {documents.length === 0 ? <p>No Vault documents linked to this mandate yet.</p> : null}
      <ul className={styles.papers}>
        {documents.map(({ id, name }) => (
          <li key={id}>
            <span>{name || id}</span>
            <WordButton onClick={() => setOpened(id)}>Open Document</WordButton>
          </li>
        ))}
      </ul>
      <VaultPickerModal
        open={isPicking}
        onClose={() => setIsPicking(false)}
        onSelect={(document) => {
          // The picker closes first and doesn't wait for the request. How that went is told
          // further up, by the dossier's own outcome.
          setIsPicking(false);
          onAttach?.(document);
        }}
      />
      {opened ? <DocumentViewer nodeId={opened} onClose={() => setOpened("")} /> : null}
    </Part>
  );
}
