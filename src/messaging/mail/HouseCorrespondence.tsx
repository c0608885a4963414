/*
 * Shows a member's mail with the House about one matter and lets them write from their own
 * mailbox. Three readings follow one another: the mailbox's status, then the threads of the given
 * refs, then the letters of the thread that is open. That open thread is shared state: it picks
 * the letters to read and the thread that a letter from the form belongs to. A sending first notes
 * how the threads stand, so that a lost answer can be settled by looking for the letter, and the
 * lists are read again afterwards.
 */
import { useState } from "react";
import { Outcome } from "../../session/actions/Outcome";
import { maybeSent, sendOnce } from "../../session/actions/sendOnce";
import { useAction } from "../../session/actions/useAction";
import { LETTERS, useKeptText } from "../../session/keptText/useKeptText";
import { LoadedView } from "../../session/loading/LoadedView";
import { useLoaded } from "../../session/loading/useLoaded";
import { HouseRefusal, unlessRefused } from "../../session/requests/askHouse";
import { holdsAll } from "../../session/requests/sameFields";
import { TextAreaField, TextField } from "../../ui/fields/Field";
import { formatIsoMinute } from "../../ui/formats/houseTime";
import { Part } from "../../ui/panels/Part";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { ExternalLink } from "../../ui/primitives/ExternalLink";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { MailBody } from "./MailBody";
import styles from "./mail.module.css";
import { safeMailLink } from "./mailLinks";
import { type MatterLetter, type MatterMailSend, type MatterThread, memberMailApi } from "./member/memberMailApi";

/**
 * Applied after empty refs are dropped: of 60 refs with two empty ones, 58 remain and the first 50
 * are asked about.
 */
const MOST_REFS = 50;

interface LetterProps {
  letter: MatterLetter;
  provider: string;
}

function Letter({ letter: { direction, from, ts, bodyHtml, body, attachments, webLink }, provider }: LetterProps) {
  const link = safeMailLink(webLink);
  return (
    <li className={styles.letter}>
      <header>
        <b>{direction === "outbound" ? "YOU" : "THE HOUSE"}</b>
        <span>{from}</span>
        <time dateTime={ts}>{formatIsoMinute(ts)}</time>
      </header>
      <MailBody title={`Letter from ${from}`} html={bodyHtml} text={body} />
      {attachments.length > 0 ? (
        <p className={styles.about}>
          ATTACHMENTS: {attachments.map(({ name }) => name).join(", ")} (open in your mailbox)
        </p>
      ) : null}
      {link ? (
        <ExternalLink href={link}>{provider === "microsoft" ? "OPEN IN OUTLOOK →" : "OPEN IN GMAIL →"}</ExternalLink>
      ) : null}
    </li>
  );
}

/** Where there is no mailbox, or it isn't let in, there are no letters. */
const noneWhere =
  (...statuses: number[]) =>
  (failure: unknown) => {
    // A refusal without a status counts as 0, which is not among the statuses asked for below, so
    // it is thrown on instead of passing for an empty mailbox.
    if (failure instanceof HouseRefusal && statuses.includes(failure.status ?? 0)) return [];
    throw failure;
  };

const threadsOf = (matters: readonly string[], signal?: AbortSignal) =>
  memberMailApi.threads(matters, signal).catch(noneWhere(404, 409));

/** A mailbox may have made HTML of a letter. */
const wordsOf = ({ bodyHtml, body }: MatterLetter) =>
  bodyHtml ? new DOMParser().parseFromString(bodyHtml, "text/html").body.textContent : body;

/** Sends a letter. After a lost answer it counts as sent once a new one of the member's with its words is there. */
const sendLetter = (place: string, letter: MatterMailSend) =>
  sendOnce<unknown, readonly MatterThread[] | undefined>(place, letter, {
    // Notes each thread's `lastTs` before the letter leaves. Read any later, the list could
    // already hold the new letter, and nothing would look new.
    before: () => unlessRefused(threadsOf([letter.ref])),
    send: () => memberMailApi.send(letter),
    arrived: async (before) => {
      // Without that earlier list, an older letter with the same words could not be told from this
      // one, so the outcome stays open.
      if (!before) throw maybeSent();
      for (const { threadId, lastTs } of await threadsOf([letter.ref])) {
        // A thread that wasn't there before gets the empty string, which sorts before any
        // timestamp, so all its letters count as new.
        const last = before.find((thread) => thread.threadId === threadId)?.lastTs ?? "";
        // Timestamps are compared as text, which follows time while they share one ISO form. A
        // thread that stood at 08:00 and still does is passed over without fetching its letters;
        // at 08:05 it is read. An answer is looked for in its own thread alone.
        if (lastTs <= last || (letter.threadId && letter.threadId !== threadId)) continue;
        // The member wrote it, it is later than the noted time, and its words match. Without the
        // time, a second "Thank you" in a thread would be confirmed by the first.
        const isIt = (found: MatterLetter) =>
          found.direction === "outbound" &&
          found.ts > last &&
          holdsAll({ body: wordsOf(found) }, { body: letter.body });
        if ((await memberMailApi.messages(threadId)).some(isIt)) return true;
      }
      return undefined;
    },
  });

interface WriteProps {
  matter: string;
  threadId?: string;
  address: string;
  onSent: () => Promise<unknown>;
}

/** A letter to the House from the member's own address. Its words stay with their matter and correspondence. */
function WriteToHouse({ matter, threadId, address, onSent }: WriteProps) {
  // Each thread has its own place, and so has a letter outside any thread: matter M-7 with thread
  // T-2 ends in `M-7:T-2`, without one in `M-7:`. Half-written words therefore don't turn up under
  // another thread.
  const place = `${LETTERS.mail}${matter}:${threadId ?? ""}`;
  const [subject, setSubject, clearSubject] = useKeptText(`${place}:subject`);
  const [text, setText, clearText] = useKeptText(place);
  const { run, busy, told } = useAction();
  const send = () =>
    run(async () => {
      // A subject of mere spaces becomes undefined. The trimmed text is also what a letter found
      // after a lost answer is compared with.
      const letter = { ref: matter, threadId, subject: subject.trim() || undefined, body: text.trim() };
      await sendLetter(place, letter);
      // Reached once `sendLetter` has resolved. If it throws, subject and message stay in the
      // fields for another try.
      clearSubject();
      clearText();
      await onSent();
      return "Sent from your mailbox to the House.";
    }, "The message was not sent.");
  return (
    <div className={styles.reply}>
      <h3>WRITE TO THE HOUSE · FROM {address}</h3>
      <TextField
        label="Subject"
        labelHidden
        placeholder="Subject (optional)"
        value={subject}
        onChange={({ target }) => setSubject(target.value)}
      />
      <TextAreaField
        label="Your message"
        labelHidden
        rows={3}
        placeholder="Your message to the desk"
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <Outcome told={told} />
      <PortalButton disabled={busy || !text.trim()} onClick={send}>
        SEND TO THE HOUSE
      </PortalButton>
    </div>
  );
}

interface HouseCorrespondenceProps {
  /** What the letters are about, such as a transaction room's id. */
  refs: readonly string[];
  title?: string;
}

/** The member's mail with the House about one matter, through their own mailbox. */
export function HouseCorrespondence({ refs, title = "HOUSE CORRESPONDENCE" }: HouseCorrespondenceProps) {
  const matters = refs.filter(Boolean).slice(0, MOST_REFS);
  // Letters are read for all the refs kept above, but written under the first. With no ref left,
  // neither the threads nor the form have anything to work on.
  const [matter] = matters;
  const status = useLoaded("mailbox", memberMailApi.status, { onReturn: true });
  const mailbox = status.answer?.enabled ? status.answer.mailbox : undefined;
  // Null stands for nothing to read yet. The refs are joined into the key, so a fresh array with
  // the same refs a and b still gives `a,b`.
  const threads = useLoaded(mailbox && matter ? matters.join(",") : null, (signal) => threadsOf(matters, signal), {
    otherwise: "House correspondence could not be read.",
    onReturn: true,
  });
  // Empty while no thread is open. A click on the open thread empties it again, which folds its
  // letters away and turns the form back to a letter outside any thread.
  const [chosen, setChosen] = useState("");
  const letters = useLoaded(chosen || null, (signal) => memberMailApi.messages(chosen, signal), {
    otherwise: "That thread could not be read.",
    onReturn: true,
  });
  // Reading anew what is already shown doesn't bring the waiting line back.
  const isWaiting = [status, threads].some(({ loading, answer }) => loading && !answer);
  // A mailbox that isn't connected still has its threads listed; the form alone is withheld.
  const sender = mailbox?.status === "connected" && matter ? mailbox : undefined;

  return (
    <Part title={title} data-testid="house-correspondence">
      {status.answer?.enabled === false ? (
        <p className={styles.about}>NOT AVAILABLE YET — THE HOUSE HAS NOT SWITCHED MEMBER MAILBOXES ON</p>
      ) : null}
      {status.answer?.enabled && !mailbox ? (
        <p className={styles.about}>
          Connect your mailbox in Account / Organisation / House Desk to write to the House from your own address and
          see this matter's correspondence here.
        </p>
      ) : null}
      <ErrorStrip onRetry={() => void status.reload()}>{status.error}</ErrorStrip>
      <ErrorStrip onRetry={() => void threads.reload()}>{threads.error}</ErrorStrip>
      {isWaiting ? (
        <p role="status" className={styles.about}>
          Reading your letters…
        </p>
      ) : null}
      {mailbox && threads.answer?.length === 0 ? (
        <p className={styles.about}>
          NO HOUSE CORRESPONDENCE FOR THIS MATTER YET{sender ? " — WRITE TO THE HOUSE BELOW" : ""}.
        </p>
      ) : null}
      {threads.answer && threads.answer.length > 0 ? (
        <div className={styles.list}>
          <ul>
            {threads.answer.map(({ threadId, subject, count, lastTs }) => (
              <li key={threadId}>
                <button
                  type="button"
                  aria-expanded={threadId === chosen}
                  aria-current={threadId === chosen || undefined}
                  onClick={() => setChosen(threadId === chosen ? "" : threadId)}
                >
                  <b>{subject || "No subject"}</b>
                  <small>
                    {count} · {formatIsoMinute(lastTs)}
                  </small>
                </button>
                {threadId === chosen ? (
                  <LoadedView loaded={letters} loadingText="Opening the letters…">
                    {(shown) => (
                      <ol className={styles.letters}>
                        {shown.map((letter) => (
                          <Letter key={letter.id} letter={letter} provider={mailbox?.provider ?? ""} />
                        ))}
                      </ol>
                    )}
                  </LoadedView>
                ) : null}
              </li>
            ))}
          </ul>
        </div>
      ) : null}
      {sender && matter ? (
        <WriteToHouse
          key={chosen}
          matter={matter}
          threadId={chosen || undefined}
          address={sender.address}
          onSent={() => Promise.all([threads.reload(), letters.reload()])}
        />
      ) : null}
    </Part>
  );
}
