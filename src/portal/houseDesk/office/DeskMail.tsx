/*
 * Shows the desk's incoming letters with a reply form for each, and the letters it has sent.
 * `DeskInbox` keeps the unfinished replies by letter id and gives `Letter` the one that belongs to
 * it, with a way to change it. `Letter` starts a blank reply or a drafted one, whose text streams
 * into the same record the fields edit. Sending passes the reply to the book and then closes it,
 * and `DeskOutbox` reads it from there. The draft run comes from the caller, so a draft running
 * elsewhere also disables the draft and send buttons here.
 */
import { useState } from "react";
import { TextAreaField, TextField } from "../../../ui/fields/Field";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { dateWriter } from "../../../ui/formats/houseTime";
import { Part } from "../../../ui/panels/Part";
import { factLine } from "../../../ui/primitives/FactLine";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import { isNarrowWindow } from "../../../ui/window/useNarrowWindow";
import { MasterDetailBookShell } from "../../../workspace/registerBook/MasterDetailBookShell";
import type { BookRecord } from "../bookRecords";
import type { DeskBook } from "../deskBook";
import { useBook, useWritten } from "../useBook";
import type { DraftRun } from "../useDraftRun";
import { draftMailReply } from "./copilotDrafts";
import styles from "./office.module.css";
import { markMailRead, sendMail } from "./officeActions";

const clock = dateWriter("en-GB", { hour: "2-digit", minute: "2-digit" });
const dayAndTime = dateWriter("en-GB", { dateStyle: "short", timeStyle: "medium" });
/**
 * A body of 220 characters is shown whole; one of 221 is cut to its first 220 and gets an
 * ellipsis.
 */
const LONGEST_EXCERPT = 220;

type Mail = BookRecord["mail"]["inbox"][number];

interface Reply {
  to: string;
  subject: string;
  body: string;
}

/** What has come in, and how the desk answers it. */
export function DeskInbox({ book, draft }: { book: DeskBook; draft: DraftRun }) {
  const inbox = useBook(book, ({ mail }) => mail.inbox);
  // On a phone a letter would hide all others.
  const [chosenId, choose] = useState<string | null>(() => (isNarrowWindow() ? null : (inbox[0]?.id ?? null)));
  // A reply belongs to its letter, and waits there.
  const [replies, setReplies] = useWritten<Readonly<Record<string, Reply | undefined>>>(book, "replies", {});
  // An id that is no longer in the inbox finds nothing, and the shell then gets no selection and
  // no letter.
  const mail = inbox.find(({ id }) => id === chosenId);
  return (
    <MasterDetailBookShell
      title="Correspondence in"
      items={inbox.map(({ id, from, subject, ts, dealRef, read }) => ({
        id,
        name: from,
        subtitle: subject,
        rightMeta: factLine([clock(new Date(ts)), dealRef]),
        badge: read ? undefined : "UNREAD",
      }))}
      selectedId={mail?.id ?? null}
      onSelectItem={(id) => {
        choose(id);
        // With no id the choice is just cleared and there is no letter to mark.
        if (id) markMailRead(book, id);
      }}
      backLabel="← Correspondence in"
      renderDossier={() =>
        mail && (
          <Letter
            key={mail.id}
            book={book}
            mail={mail}
            draft={draft}
            reply={replies[mail.id]}
            onReply={(change) => setReplies((now) => ({ ...now, [mail.id]: change(now[mail.id]) }))}
          />
        )
      }
    />
  );
}

interface LetterProps {
  book: DeskBook;
  mail: Mail;
  draft: DraftRun;
  reply: Reply | undefined;
  /**
   * Takes a function of the present reply, not a finished value, so that streamed text and typed
   * fields each build on the latest state. Returning undefined removes the reply.
   */
  onReply: (change: (now: Reply | undefined) => Reply | undefined) => void;
}

function Letter({ book, mail, draft, reply, onReply }: LetterProps) {
  const { id, from, subject, body, ts, dealRef } = mail;
  // The run is shared and named after the letter it writes for. This tells a draft for this letter
  // from one for another letter or a note, which must not be stopped from here.
  const isDrafting = draft.running === id;
  // False when a letter is opened, so a reply that was already waiting doesn't ask for the focus;
  // true once a reply is begun here.
  const [isBegun, setBegun] = useState(false);
  const ways = useFocusKept<HTMLDivElement>(reply === undefined);
  const begin = () => {
    setBegun(true);
    onReply(() => ({ to: from, subject: `Re: ${subject}`, body: "" }));
  };
  // A change to any of the three fields stops the draft, the address and subject included. The
  // text drafted so far stays and can be edited.
  const write = (changes: Partial<Reply>) => {
    // Whoever writes themselves needs no draft.
    if (isDrafting) draft.stop();
    // `now &&` leaves a discarded reply discarded: a change that comes late finds undefined and
    // doesn't bring back half a reply.
    onReply((now) => now && { ...now, ...changes });
  };
  const draftReply = () => {
    // The reply must exist before the draft starts, because the streamed text only goes into a
    // reply that is there.
    begin();
    // The run carries the letter's id, which is what `isDrafting` compares. The book is read when
    // the run begins.
    draft.start(id, (signal) =>
      draftMailReply(book.get(), mail, { signal, onText: (text) => onReply((now) => now && { ...now, body: text }) }),
    );
  };
  const close = () => {
    // Without this the run would go on for a reply nobody sees, and keep the other draft buttons
    // disabled meanwhile.
    if (isDrafting) draft.stop();
    onReply(() => undefined);
  };
  return (
    <Part title={subject || "Message"} actions={dealRef ? <StatusChip tone="dim">{dealRef}</StatusChip> : null}>
      <p className={styles.who}>
        FROM {from} · {dayAndTime(new Date(ts))}
      </p>
      <p className={styles.words}>{body}</p>
      {reply ? (
        <>
          <TextField label="To" value={reply.to} onChange={({ target }) => write({ to: target.value })} />
          <TextField
            label="Subject"
            value={reply.subject}
            onChange={({ target }) => write({ subject: target.value })}
          />
          <TextAreaField
            label="Body"
            rows={8}
            focusOnOpen={isBegun}
            value={reply.body}
            placeholder={isDrafting ? "The House is drafting…" : "Body"}
            onChange={({ target }) => write({ body: target.value })}
          />
          <div className={styles.acts}>
            <PortalButton
              primary
              disabled={!reply.body.trim() || draft.running !== ""}
              onClick={() => {
                // The deal comes from the letter being answered, not from the form, so the answer
                // stays with the same deal.
                sendMail(book, { ...reply, dealRef });
                close();
              }}
            >
              Send · on the record
            </PortalButton>
            <PortalButton onClick={close}>Discard</PortalButton>
          </div>
        </>
      ) : (
        <div ref={ways} tabIndex={-1} className={styles.acts}>
          <PortalButton primary disabled={draft.running !== ""} onClick={draftReply}>
            Draft reply with the House
          </PortalButton>
          <PortalButton onClick={begin}>Reply blank</PortalButton>
        </div>
      )}
    </Part>
  );
}

/** What the desk has written, the latest first. */
export function DeskOutbox({ book }: { book: DeskBook }) {
  // Sorted below with `toSorted`, which makes a new array; the book's own list keeps its order.
  const outbox = useBook(book, ({ mail }) => mail.outbox);
  return (
    <Part title="Correspondence out · on the record">
      {outbox
        .toSorted((one, other) => other.ts - one.ts)
        .map(({ id, to, subject, body, ts }) => (
          <article key={id} className={styles.entry}>
            <p className={styles.who}>
              → {to} · {dayAndTime(new Date(ts))}
            </p>
            <h4>{subject}</h4>
            <p className={styles.words}>
              {body.length > LONGEST_EXCERPT ? `${body.slice(0, LONGEST_EXCERPT)}…` : body}
            </p>
          </article>
        ))}
    </Part>
  );
}
