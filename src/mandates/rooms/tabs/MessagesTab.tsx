/*
 * Shows a room's message line, with a composer while the room is open and a way to take the line
 * along as a copy or a file. The words being written and the id of the message they answer are
 * kept as text by room, so they outlast a reload; a chosen file lives only in the composer's
 * state. Pressing REPLY on a row stores its id, the tab finds that message in the record, and the
 * composer sends it along. Once the room is terminal, a closing note reads the same kept words and
 * tells what didn't go out.
 */
import { memo, useDeferredValue, useLayoutEffect, useRef, useState } from "react";
import { copyChat, normalizeChat } from "../../../chat/exports/chatTranscript";
import {
  exportChatServer,
  exportFailureText,
  type ServerExportFormat,
} from "../../../chat/exports/transcriptDownloads";
import { chatContent } from "../../../chat/exports/transcriptFiling";
import { useCountedComposer } from "../../../messaging/composer/openComposers";
import { HouseCorrespondence } from "../../../messaging/mail/HouseCorrespondence";
import { Outcome } from "../../../session/actions/Outcome";
import { useAction } from "../../../session/actions/useAction";
import { useKeptText } from "../../../session/keptText/useKeptText";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { TextField } from "../../../ui/fields/Field";
import { FileButton } from "../../../ui/fields/FileButton";
import { useFocusReturn } from "../../../ui/focus/useFocusReturn";
import { squeezeText } from "../../../ui/formats/cutText";
import { Part } from "../../../ui/panels/Part";
import { ErrorStrip } from "../../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { WordButton } from "../../../ui/primitives/WordButton";
import { classNames } from "../../../ui/styles/classNames";
import { useBriefly } from "../../../ui/timing/useBriefly";
import { SaveToVaultDialog } from "../../../vault/documents/SaveToVaultDialog";
import { formatRoomDateTime } from "../../records/recordFormats";
import type { RoomOpeners } from "../negotiation/TermsSection";
import type { DealRoomRecord, RoomMessage } from "../roomRecords";
import { roomWords, sendRoomMessage } from "../roomRequests";
import { CHECKLIST_ACCEPT_TYPES } from "../roomStatuses";
import { useRoomAction } from "../useDealRoom";
import styles from "./tabs.module.css";

/**
 * Anything that isn't the client's counts as the desk's in this file, including "system" messages
 * where they are quoted or exported.
 */
const isClients = ({ author_kind }: RoomMessage) => author_kind === "client";
const authorOf = (message: RoomMessage) => (isClients(message) ? "YOU" : "THE DESK");

/** A name that may be long, as it stands on a button. */
const shortName = (name: string) => (name.length > 18 ? `${name.slice(0, 15)}…` : name);

/**
 * Takes the whole line, not just the part that is drawn. Only the words are passed on; attachments
 * and times are left out.
 */
const privateLineTranscript = (messages: readonly RoomMessage[]) =>
  normalizeChat(
    messages.map((message) => ({ who: isClients(message) ? "user" : "desk", text: message.body })),
    { userLabel: "YOU", botLabel: "THE DESK" },
  );

const TITLE = "Private line";
/**
 * These are both the formats asked for and, in capitals, the words on the buttons.
 */
const FORMATS: readonly ServerExportFormat[] = ["pdf", "docx", "xlsx"];

/** Takes the private line along. */
function TakeAlong({ messages, run }: { messages: readonly RoomMessage[]; run: ReturnType<typeof useAction>["run"] }) {
  const [saving, setSaving] = useState(false);
  const [copied, tellCopied] = useBriefly();
  // A function, so the transcript is built when something is copied, saved or exported, not each
  // time the tab is drawn.
  const rows = () => privateLineTranscript(messages);
  const exportAs = (format: ServerExportFormat) =>
    run(async () => {
      // The token is read at the press, so an export uses the one that is stored then.
      await exportChatServer(API_BASE_URL, getStoredToken(), format, rows(), { title: TITLE });
      return undefined;
    }, exportFailureText);
  return (
    <>
      <WordButton quiet onClick={() => void copyChat(rows()).then(tellCopied, () => {})}>
        {copied ? "COPIED" : "COPY"}
      </WordButton>
      <WordButton quiet onClick={() => setSaving(true)}>
        SAVE
      </WordButton>
      {FORMATS.map((format) => (
        <WordButton key={format} quiet onClick={() => exportAs(format)}>
          {format.toUpperCase()}
        </WordButton>
      ))}
      <SaveToVaultDialog
        open={saving}
        onClose={() => setSaving(false)}
        defaultName={`${TITLE} ${new Date().toISOString().slice(0, 10)}`}
        title={TITLE}
        source={{ surface: "client-private-line" }}
        buildContent={(format) => chatContent(format, rows(), { title: TITLE })}
      />
    </>
  );
}

interface MessagesTabProps {
  room: DealRoomRecord;
  terminal: boolean;
  open: RoomOpeners;
  reload: () => Promise<void>;
}

/**
 * How many messages the first drawing holds.
 */
const NEWEST = 20;
/**
 * How many places of the full line share one list.
 */
const GROUP = 50;

/**
 * Each is a list of its own, so that the browser has nothing to do with those that are out of sight. A message stays in
 * its group when those before it arrive.
 */
function inGroups(all: readonly RoomMessage[], shown: readonly RoomMessage[]) {
  const groups = new Map<number, RoomMessage[]>();
  // Where the shown part begins in the full line. Of 120 messages the last 20 begin at place 100.
  const before = all.findIndex(({ id }) => id === shown[0]?.id);
  shown.forEach((message, at) => {
    // The group follows from the place in the full line, not in the shown part. Places 100 to 119
    // give group 2, and they still do when the first hundred are drawn as well. The keys therefore
    // stay the same, and React keeps the rows that are already there.
    const key = Math.floor((before + at) / GROUP);
    const group = groups.get(key);
    if (group) group.push(message);
    else groups.set(key, [message]);
  });
  // A Map keeps the order in which its keys were added, so the groups come out in the order of the
  // messages.
  return [...groups];
}

/** The client's private line to the desk about this purchase. */
export function MessagesTab({ room, terminal, open, reload }: MessagesTabProps) {
  const { id, messages } = room;
  // Of a long line the end is there at once.
  const shown = useDeferredValue(messages, messages.slice(-NEWEST));
  // It belongs to the words that wait in the composer, also after a reload.
  const [answeredId, setAnsweredId, clearAnswered] = useKeptText(`room answer ${id}`);
  // For the exports only. The composer has its own action, so an export doesn't make it busy, and
  // a failed one is told above the messages.
  const { run, told } = useAction();
  const line = useRef<HTMLElement>(null);
  // Counts what is drawn. In a long line it first stands at 20 and then rises to the full number,
  // when the deferred list catches up.
  const count = shown.length;
  // Goes to the newest message before the browser paints, so the line isn't seen jumping. It runs
  // when the count changes: once earlier messages are added above, and for new ones. A reload that
  // brings nothing new leaves the reader's place alone.
  useLayoutEffect(() => {
    if (count && line.current) line.current.scrollTop = line.current.scrollHeight;
  }, [count]);
  // Built from all messages rather than the shown ones, so a quoted message is found even before
  // it is drawn.
  const byId = new Map(messages.map((message) => [message.id, message]));
  // A kept id that the room doesn't have gives null, and the composer then shows and sends no
  // reply.
  const answered = byId.get(answeredId) ?? null;
  // A concluded room loses the reply buttons and gets the closing note in place of the composer.
  // The composer's key is the room's id, so going to another room starts it afresh and a file
  // chosen for one can't go into the next.
  return (
    <>
      <Part title="The room · private line" actions={<TakeAlong messages={messages} run={run} />}>
        <ErrorStrip>{told.error}</ErrorStrip>
        {count === 0 ? (
          <p className={styles.note}>
            {terminal ? "No messages were written." : "The line is open — the desk reads every word."}
          </p>
        ) : (
          // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls and may hold no control
          <section ref={line} tabIndex={0} aria-label="Messages" className={styles.messages}>
            {inGroups(messages, shown).map(([key, group]) => (
              <ul key={key}>
                {group.map((message) => (
                  <RoomMessageRow
                    key={message.id}
                    message={message}
                    answers={message.reply_to ? byId.get(message.reply_to) : undefined}
                    onReply={terminal ? undefined : setAnsweredId}
                    onOpen={open.document}
                  />
                ))}
              </ul>
            ))}
          </section>
        )}
        {terminal ? (
          <ClosedComposer room={room} />
        ) : (
          <Composer key={id} room={room} answered={answered} onAnswered={clearAnswered} reload={reload} />
        )}
      </Part>
      <HouseCorrespondence refs={[id]} />
    </>
  );
}

/** The room may conclude while its client writes, or just as they send: they read what hasn't gone out. */
function ClosedComposer({ room: { id, messages } }: Pick<MessagesTabProps, "room">) {
  // The same key as the composer's, so it finds what was being written when the room closed.
  const [text] = useKeptText(roomWords(id));
  // Messages are trimmed before they are sent, so the kept words have to be trimmed too or the
  // comparison below would miss.
  const left = text.trim();
  // The words may have gone out although they are still kept, if the answer was lost. Finding them
  // among the client's messages keeps the note from calling them unsent.
  const hasIt = messages.some((message) => isClients(message) && message.body === left);
  return (
    <>
      <p className={styles.note}>This room no longer accepts new messages.</p>
      {left && !hasIt ? (
        <p className={styles.note}>
          What you wrote last was not sent: <q className={styles.words}>{left}</q>
        </p>
      ) : null}
    </>
  );
}

interface ComposerProps {
  room: DealRoomRecord;
  answered: RoomMessage | null;
  /** The answer has gone out, or the client answers nothing after all. */
  onAnswered: () => void;
  reload: () => Promise<void>;
}

function Composer({ room, answered, onAnswered, reload }: ComposerProps) {
  useCountedComposer();
  // `sendRoomMessage` goes by this same key to recognise a letter whose answer was lost.
  const [text, setText, clearText] = useKeptText(roomWords(room.id));
  // A file can't be kept as text, so a reload loses it while the words stay.
  const [file, setFile] = useState<File | null>(null);
  const { run, busy, told } = useRoomAction(reload);
  const focusReturn = useFocusReturn(busy);
  // A file may go without words, and words without a file. Blanks alone don't count.
  const canSend = Boolean(text.trim() || file);
  const send = () =>
    run(async () => {
      // Everything below waits for this. If it fails, the words, the file and the reply stay in
      // place for another try.
      await sendRoomMessage(room.id, { body: text, file: file ?? undefined, replyTo: answered?.id });
      clearText();
      setFile(null);
      // The kept id has to go as well, or the next message would be sent as an answer to the same
      // one.
      onAnswered();
      return undefined;
    }, "The desk could not record the message just now.");
  // While a message is on its way the text can't be edited and the file can't be removed, so what
  // is cleared afterwards is exactly what was sent.
  return (
    <form
      className={styles.composer}
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and leave the page.
        event.preventDefault();
        // Checked here too, since a submit need not come from the button.
        if (canSend) send();
      }}
    >
      {answered ? (
        <div className={styles.answered}>
          <span>
            ↳ REPLYING TO {authorOf(answered)} <q>{squeezeText(answered.body, 90)}</q>
          </span>
          <WordButton quiet onClick={onAnswered}>
            CANCEL
          </WordButton>
        </div>
      ) : null}
      <TextField
        label="Your message"
        labelHidden
        autoComplete="off"
        readOnly={busy}
        placeholder={answered ? "Your reply to the desk…" : "A word to the desk…"}
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      {file ? (
        <WordButton aria-label={`Remove ${file.name}`} disabled={busy} onClick={() => setFile(null)}>
          ✕ {shortName(file.name)}
        </WordButton>
      ) : (
        <FileButton busy={busy} accept={CHECKLIST_ACCEPT_TYPES} onFile={setFile}>
          Attach
        </FileButton>
      )}
      <PortalButton {...focusReturn} primary small type="submit" disabled={busy || !canSend}>
        {busy ? "Sending…" : answered ? "Reply" : "Send"}
      </PortalButton>
      <Outcome told={told} />
    </form>
  );
}

interface RoomMessageRowProps {
  message: RoomMessage;
  /** The message that it answers. */
  answers: RoomMessage | undefined;
  /**
   * Undefined in a concluded room, which removes the REPLY button.
   */
  onReply: ((id: string) => void) | undefined;
  /**
   * Takes the id of the attachment, not of the message.
   */
  onOpen: (nodeId: string) => void;
}

/**
 * `memo` skips a row whose props are all identical, which matters in a long line while the tab is
 * drawn again. That is why the handlers are passed as they are, and the row adds its own id,
 * rather than being wrapped anew for each message.
 */
const RoomMessageRow = memo(function RoomMessageRow({ message, answers, onReply, onOpen }: RoomMessageRowProps) {
  const { id, author_kind, kind, body, created, attachment_node: attachment } = message;
  const time = formatRoomDateTime(created);
  // A system message is a bare line with its time. It returns early, so it has no author, quote,
  // attachment or reply button.
  if (author_kind === "system") {
    return (
      <li className={styles.system}>
        {body}
        <small>{time}</small>
      </li>
    );
  }
  const asks = kind === "request";
  // The quote is cut shorter in the composer (90) than here (140). The words are left out when
  // empty, as with a file sent on its own, and the row of buttons appears only if there is
  // something to open or to answer.
  return (
    <li className={classNames(styles.message, isClients(message) && styles.own, asks && styles.asks)}>
      <p className={styles.author}>
        {authorOf(message)} · {time}
        {asks ? <strong>ACTION REQUESTED</strong> : null}
        {kind === "forward" || kind === "summary" ? <span>VIA THE DESK</span> : null}
      </p>
      {answers ? (
        <blockquote>
          ↳ REPLYING TO {authorOf(answers)} <q>{squeezeText(answers.body, 140)}</q>
        </blockquote>
      ) : null}
      {body ? <p className={styles.words}>{body}</p> : null}
      {attachment || onReply ? (
        <div className={styles.below}>
          {attachment ? <WordButton onClick={() => onOpen(attachment)}>View attachment</WordButton> : null}
          {onReply ? (
            <WordButton quiet onClick={() => onReply(id)}>
              REPLY
            </WordButton>
          ) : null}
        </div>
      ) : null}
    </li>
  );
});
