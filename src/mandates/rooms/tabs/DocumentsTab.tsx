/*
 * Shows the papers of one room and lets the client send theirs. A file goes either into the room
 * at large or against one checklist entry, each through its own `useRoomAction`, which is given
 * `reload`. What is shown comes from the room record in the props, so an entry changes its state
 * only once a newer record is handed down. The terms are passed in as children and stand below the
 * released material.
 */
import type { ReactNode } from "react";
import { Outcome } from "../../../session/actions/Outcome";
import { FileButton } from "../../../ui/fields/FileButton";
import { Part } from "../../../ui/panels/Part";
import { DiamondGlyph } from "../../../ui/primitives/DiamondGlyph";
import { WordButton } from "../../../ui/primitives/WordButton";
import { StateChip } from "../../../ui/records/StateChip";
import { humanizeStatus } from "../../../ui/records/statusLabels";
import { PORTAL_THEME } from "../../../ui/styles/palette";
import { openAccountKyc } from "../../../vault/kyc/kycRequests";
import type { RoomOpeners } from "../negotiation/TermsSection";
import type { ChecklistItem, DealRoomRecord } from "../roomRecords";
import { uploadChecklistDocument, uploadRoomDocument } from "../roomRequests";
import { CHECKLIST_ACCEPT_TYPES, CHECKLIST_STATE_LABELS } from "../roomStatuses";
import { useRoomAction } from "../useDealRoom";
import { Opportunity } from "./SummaryTab";
import styles from "./tabs.module.css";

/**
 * Colours of the small diamond beside an entry. States that aren't here, such as "received" or
 * "under_review", get the dim gold.
 */
const signs: Readonly<Record<string, string>> = {
  accepted: PORTAL_THEME.green,
  requested: PORTAL_THEME.amber,
  rejected: PORTAL_THEME.red,
};
/**
 * Goes to `run` with both kinds of upload, and matches the sentence that the upload requests
 * themselves fall back on.
 */
const NOT_RECEIVED = "The desk could not receive the document just now.";

interface DocumentsTabProps {
  room: DealRoomRecord;
  /**
   * The room has ended: its papers stay readable, but every upload button goes.
   */
  terminal: boolean;
  open: RoomOpeners;
  reload: () => Promise<void>;
  /** The identity papers that the client owes, which are filed elsewhere; undefined until they are read. */
  gaps: readonly string[] | undefined;
  /** The room's terms. */
  children: ReactNode;
}

/** The papers of a room: what the desk asks for, and what it has released. */
export function DocumentsTab({ room, terminal, open, reload, gaps, children }: DocumentsTabProps) {
  // This state belongs to the general upload alone. Each checklist row has its own, so one paper
  // on its way doesn't make the other buttons busy.
  const { run, busy, told } = useRoomAction(reload);
  const { checklist, dossier_assets: assets } = room;
  // Identity papers that are owed come first. "Nothing is needed from you" appears only when
  // `gaps` has been read and is empty and the checklist has no entries at all. While `gaps` is
  // undefined neither is shown, so the client isn't told that nothing is owed before that is
  // known.
  return (
    <>
      <Part
        title="What the desk needs from you"
        actions={
          terminal ? null : (
            <FileButton
              busy={busy}
              accept={CHECKLIST_ACCEPT_TYPES}
              onFile={(file) =>
                run(async () => {
                  // Sent without a checklist id. If the answer is lost, a second try looks for the
                  // file among the room's messages, not among the checklist entries.
                  await uploadRoomDocument(room.id, file);
                  return undefined;
                }, NOT_RECEIVED)
              }
            >
              {busy ? "Uploading…" : "Upload a document"}
            </FileButton>
          )
        }
      >
        {gaps?.length ? (
          <>
            {gaps.map((gap) => (
              <p key={gap}>{gap}</p>
            ))}
            <WordButton className={styles.first} onClick={openAccountKyc}>
              Upload KYC documents
            </WordButton>
          </>
        ) : gaps && checklist.length === 0 ? (
          <p>Nothing is needed from you.</p>
        ) : null}
        <ul className={styles.papers}>
          {checklist.map((item) => (
            <ChecklistItemRow key={item.id} item={item} room={room} terminal={terminal} reload={reload} />
          ))}
        </ul>
        <Outcome told={told} />
        <p className={styles.note}>
          Documents go to the desk's private line and are held in your Vault. Originals are never distributed.
        </p>
      </Part>
      <Part title="The opportunity">
        {assets.length > 0 ? (
          <Opportunity assets={assets} open={open} />
        ) : (
          <p className={styles.note}>No private preview has been released to this room yet.</p>
        )}
      </Part>
      {children}
    </>
  );
}

/**
 * The row takes the tab's own types for these props, so the two can't drift apart.
 */
interface ChecklistItemRowProps extends Pick<DocumentsTabProps, "room" | "terminal" | "reload"> {
  item: ChecklistItem;
}

/**
 * One entry of the checklist, with its own upload, progress and outcome.
 */
function ChecklistItemRow({ item, room, terminal, reload }: ChecklistItemRowProps) {
  const { run, busy, told } = useRoomAction(reload);
  // `client_note` is shown only for a rejected entry, as the reason; with any other state it stays
  // hidden.
  const { id, label, category, state, client_note: note } = item;
  // The button is there only while the entry is "requested" and the room is open. After a
  // successful upload it goes when the reloaded room gives the entry another state. The colour
  // lookup asks for own keys first, so an unexpected state can't reach the object's prototype.
  return (
    <li className={styles.paper}>
      <DiamondGlyph size={5} color={(Object.hasOwn(signs, state) && signs[state]) || PORTAL_THEME.goldDim} />
      <div>
        {label}
        {category ? <p className={styles.label}>{humanizeStatus(category)}</p> : null}
        {state === "rejected" && note ? <p className={styles.refused}>{note}</p> : null}
        <Outcome told={told} />
      </div>
      <StateChip plain labels={CHECKLIST_STATE_LABELS} status={state} />
      {state === "requested" && !terminal ? (
        <FileButton
          busy={busy}
          accept={CHECKLIST_ACCEPT_TYPES}
          aria-label={`Upload ${label}`}
          onFile={(file) =>
            run(async () => {
              // The id ties the file to this entry. After a lost answer, a second try first asks
              // whether the entry has left "requested", and posts again only if it hasn't.
              await uploadChecklistDocument(room.id, id, file);
              return undefined;
            }, NOT_RECEIVED)
          }
        >
          {busy ? "Uploading…" : "Upload"}
        </FileButton>
      ) : null}
    </li>
  );
}
