/*
 * Shows one letter and lets the member answer, forward, mark, move or delete it and save its
 * attachments. The letter is loaded under its id and the handlers work on that loaded answer:
 * marking patches it in place, a sent reply has it read again, and moving or deleting is reported
 * to the parent through onMoved. Those requests share one busy state and one outcome line, while
 * the attachments have their own. Whatever is being written lives in a draft kept under the
 * letter's id, and a draft kind other than "" is what brings up the compose form.
 */
import { useId, useState } from "react";
import { Outcome } from "../../../session/actions/Outcome";
import { useAction } from "../../../session/actions/useAction";
import { LoadedView } from "../../../session/loading/LoadedView";
import { useLoaded } from "../../../session/loading/useLoaded";
import { ConfirmBox } from "../../../ui/dialogs/ConfirmBox";
import { Menu, MenuItem } from "../../../ui/dialogs/Menu";
import { saveFile } from "../../../ui/files/saveFile";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { formatFileSize } from "../../../ui/formats/fileSize";
import { PanelHead } from "../../../ui/panels/PanelHead";
import { Part } from "../../../ui/panels/Part";
import { ExternalLink } from "../../../ui/primitives/ExternalLink";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import { WordButton } from "../../../ui/primitives/WordButton";
import { Fact, FactRows } from "../../../ui/records/Facts";
import { tellVaultFiled } from "../../../vault/vaultNews";
import { MailBody } from "../MailBody";
import mail from "../mail.module.css";
import { safeMailLink } from "../mailLinks";
import { BusinessCompose } from "./BusinessCompose";
import styles from "./BusinessInbox.module.css";
import { useMailDraft } from "./businessDrafts";
import { type BusinessFolders, type BusinessMessage, businessInboxApi, type MailAttachment } from "./businessInboxApi";
import {
  buildReplyRecipients,
  COMPOSE_TITLES,
  formatInboxTime,
  savedName,
  senderLabel,
  webMailOf,
} from "./businessMail";

/**
 * Keys are matched exactly as the mailbox sends them. A status that isn't listed gets amber, and a
 * letter without a status gets no chip at all.
 */
const DELIVERY_TONES = new Map([
  ["bounced", "red"],
  ["complained", "red"],
  ["delivered", "gold"],
]);

/**
 * One useAction serves the whole list, so while one file is being fetched or filed the buttons of
 * the others are disabled too, and the single Outcome tells of the latest action.
 */
function Attachments({ id, attachments }: { id: string; attachments: readonly MailAttachment[] }) {
  const { run, busy, told } = useAction();
  // The file is fetched as a blob first and handed to saveFile only once it is there, so a failed
  // request saves nothing. A successful download returns undefined, as it has no sentence to tell.
  const download = ({ id: file, name }: MailAttachment) =>
    run(async () => {
      // The name comes from the letter, so it goes through savedName: "a/b.pdf" is saved as
      // "a_b.pdf", and an empty name as "attachment".
      saveFile(await businessInboxApi.attachmentBlob(id, file), savedName(name));
      return undefined;
    }, "The attachment could not be downloaded.");
  // Only the two ids are sent; the file's content doesn't pass through the browser here.
  const keep = ({ id: file, name }: MailAttachment) =>
    run(async () => {
      await businessInboxApi.saveToVault(id, file);
      // Comes after the await, so that a refused request doesn't announce a file that was never
      // filed.
      tellVaultFiled();
      return `Saved ${name} to your Vault.`;
    }, "Your mailbox refused that action.");
  return (
    <Part title="Attachments" className={styles.part} data-testid="business-inbox-attachments">
      <ul className={styles.files}>
        {attachments.map((file) => (
          <li key={file.id}>
            {file.downloadable ? (
              <>
                <WordButton sign="arrowDown" disabled={busy} onClick={() => download(file)}>
                  {file.name} {formatFileSize(file.size)}
                </WordButton>
                <WordButton quiet disabled={busy} onClick={() => keep(file)}>
                  SAVE {file.name} TO VAULT
                </WordButton>
              </>
            ) : (
              <span title="Open it in your mailbox">{file.name} · open in your mailbox</span>
            )}
          </li>
        ))}
      </ul>
      <Outcome told={told} />
    </Part>
  );
}

interface BusinessMessageReaderProps {
  /**
   * Keys both the loaded letter and its draft, and goes into each request made here. It must name
   * the same letter that read fetches.
   */
  id: string;
  /**
   * Its address is left out of a reply to all, its folders fill the move menu, and its provider
   * goes to the compose form.
   */
  mailbox: BusinessFolders;
  /** The folder that the letter is listed in. */
  folder: string;
  /**
   * Takes no id, so the parent has to bind it to the letter that id names.
   */
  read: () => Promise<BusinessMessage>;
  onBack: () => void;
  /**
   * Given the new state, after the mailbox has accepted it.
   */
  onMarked: (isRead: boolean) => void;
  /** The letter has left its folder; the sentence says where to. */
  onMoved: (note: string) => void;
  onSent: () => void;
}

/** One letter of the member's own mailbox, and all that can be done with it. */
export function BusinessMessageReader({
  id,
  mailbox,
  folder,
  read,
  onBack,
  onMarked,
  onMoved,
  onSent,
}: BusinessMessageReaderProps) {
  const message = useLoaded(id, read, { otherwise: "The message could not be read." });
  // Each letter has its own draft, so one begun on another letter doesn't show up here.
  const draft = useMailDraft(id);
  const { run, busy, told } = useAction();
  const [isAsking, setAsking] = useState(false);
  // Ties the MOVE TO… button to its menu: popoverTarget must equal the menu's id, and useId keeps
  // that unique on the page.
  const folders = useId();
  const act = (action: () => Promise<string | undefined>) => run(action, "Your mailbox refused that action.");

  // Flips the state the letter had when the button was drawn. For an unread letter it sends read:
  // true, sets unread to false, calls onMarked(true) and tells "Marked as read."
  const mark = (letter: BusinessMessage) =>
    act(async () => {
      // The old unread is also the wanted read, which is why it is passed without a negation.
      await businessInboxApi.mark(id, letter.unread);
      // Patched only after the request succeeds, so a refusal leaves the letter and the button's
      // label as they were.
      message.setAnswer({ ...letter, unread: !letter.unread });
      onMarked(letter.unread);
      return letter.unread ? "Marked as read." : "Marked as unread.";
    });
  // The sentence goes to the parent through onMoved rather than to the Outcome here, since the
  // letter is no longer in the folder it was opened from.
  const move = (to: string) =>
    act(async () => {
      await businessInboxApi.move(id, to);
      onMoved("Moved.");
      return undefined;
    });
  const remove = () =>
    act(async () => {
      await businessInboxApi.remove(id);
      // Reached only on success. When the request fails the question stays open, and the member
      // can confirm again or keep the letter.
      setAsking(false);
      onMoved("Moved to Deleted Items — nothing is deleted permanently.");
      return undefined;
    });
  const begin = (letter: BusinessMessage, kind: "reply" | "reply_all" | "forward") => {
    const { to, cc, subject } = buildReplyRecipients(kind, letter, mailbox.address);
    // The draft holds recipients as typed text, so the lists are joined here and split again by
    // useMailDraft.
    draft.edit({ kind, to: to.join(", "), cc: cc.join(", "), subject });
  };

  const isWriting = draft.entry.kind !== "";
  // The reply buttons are disabled as soon as writing begins, including the one just pressed. The
  // row they sit in has tabIndex -1, so that it can take the focus by script.
  const actions = useFocusKept<HTMLDivElement>(isWriting);
  return (
    <article className={mail.thread} data-testid="business-inbox-reader">
      <PanelHead title={message.answer?.subject || "Letter"} back={{ label: "BACK", onClick: onBack }} />
      <LoadedView loaded={message} loadingText="OPENING…">
        {(letter) => {
          const { from, to, cc, date, deliveryStatus, unread, bodyHtml, body, attachments, thread } = letter;
          const link = safeMailLink(letter.webLink);
          // Falls back from the name to the address and then to a fixed text. The From row adds
          // the address only when there is a name as well, so that an address isn't shown twice.
          const sender = senderLabel(from);
          return (
            <>
              <FactRows>
                <Fact label="From">{from.name && from.address ? `${sender} · ${from.address}` : sender}</Fact>
                {to.length > 0 ? <Fact label="To">{to.join(", ")}</Fact> : null}
                {cc.length > 0 ? <Fact label="Cc">{cc.join(", ")}</Fact> : null}
                <Fact label="Date">
                  {formatInboxTime(date)}
                  {deliveryStatus ? (
                    <span data-testid="business-inbox-delivery-status">
                      {" · "}
                      <StatusChip plain tone={DELIVERY_TONES.get(deliveryStatus) ?? "amber"}>
                        {deliveryStatus.toUpperCase()}
                      </StatusChip>
                    </span>
                  ) : null}
                </Fact>
              </FactRows>
              <div ref={actions} tabIndex={-1} className={styles.actions} data-testid="business-inbox-actions">
                {(["reply", "reply_all", "forward"] as const).map((kind) => (
                  <WordButton key={kind} disabled={isWriting} onClick={() => begin(letter, kind)}>
                    {COMPOSE_TITLES[kind]}
                  </WordButton>
                ))}
                <WordButton disabled={busy} onClick={() => mark(letter)}>
                  {unread ? "MARK READ" : "MARK UNREAD"}
                </WordButton>
                <WordButton disabled={busy} onClick={() => setAsking(true)}>
                  DELETE
                </WordButton>
                <WordButton disabled={busy} popoverTarget={folders} aria-haspopup="menu">
                  MOVE TO…
                </WordButton>
                <Menu id={folders} aria-label="Move to" className={styles.menu}>
                  {mailbox.folders
                    .filter((each) => each.id !== folder)
                    .map((each) => (
                      <MenuItem key={each.id} onChoose={() => move(each.id)}>
                        {each.name}
                      </MenuItem>
                    ))}
                </Menu>
              </div>
              {isAsking ? (
                <ConfirmBox
                  confirmLabel="CONFIRM"
                  cancelLabel="KEEP"
                  busy={busy}
                  onConfirm={remove}
                  onCancel={() => setAsking(false)}
                  data-testid="business-inbox-confirm-delete"
                >
                  Move to Deleted Items?
                </ConfirmBox>
              ) : null}
              <Outcome told={told} />
              {isWriting ? (
                <BusinessCompose
                  draft={draft}
                  provider={mailbox.provider}
                  onSent={() => {
                    onSent();
                    // Nothing here adds the sent reply to the shown conversation, so the letter is
                    // asked for again. The promise isn't awaited.
                    void message.reload();
                  }}
                />
              ) : null}
              <div className={styles.body}>
                <MailBody title={`Letter from ${sender}`} html={bodyHtml} text={body} />
              </div>
              {attachments.length > 0 ? <Attachments id={id} attachments={attachments} /> : null}
              {thread.length > 1 ? (
                <Part
                  title={`CONVERSATION HISTORY · ${thread.length} MESSAGES`}
                  className={styles.part}
                  data-testid="business-inbox-thread"
                >
                  <ol className={mail.letters}>
                    {thread.map((each) => (
                      <li key={each.id} className={mail.letter} aria-current={each.id === id || undefined}>
                        <header>
                          <b>{senderLabel(each.from)}</b>
                          <time dateTime={each.date}>{formatInboxTime(each.date)}</time>
                        </header>
                        <p className={mail.text}>{each.body}</p>
                      </li>
                    ))}
                  </ol>
                </Part>
              ) : null}
              {link ? (
                <ExternalLink href={link}>
                  OPEN THIS MESSAGE IN {webMailOf(mailbox)?.service ?? "YOUR MAILBOX"}
                </ExternalLink>
              ) : null}
            </>
          );
        }}
      </LoadedView>
    </article>
  );
}
