/*
 * Draws one message of an open conversation and follows that message's record by its id. The
 * bubble works out whose message it is and which notes stand around it, then leaves the inside to
 * Content, which chooses between a deletion notice, a shared card, a file and plain words. Files
 * branch once more by kind, and the code for voice notes and cards is imported apart from the
 * rest. A failed download is told below the file, while a failed save to the Vault leaves its
 * button ready for another press.
 */
import { memo, useCallback, useState, useSyncExternalStore } from "react";
import { LinkifiedText } from "../../chat/markdown/LinkifiedText";

import { useAction } from "../../session/actions/useAction";
import { asFileName } from "../../session/requests/replyRecords";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { ModuleErrorBoundary } from "../../ui/lazy/ModuleErrorBoundary";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { HiddenText } from "../../ui/primitives/HiddenText";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { tellVaultFiled } from "../../vault/vaultNews";
import { formatMessageTime } from "../conversations/conversationLabels";
import type { ConversationMessage } from "../conversations/conversationRecords";
import { AuthedImage, downloadMessageAttachment } from "../conversations/messageAttachments";
import { conversationPath, messagingFetch } from "../conversations/messagingRequests";
import { readSharedCard } from "../groups/sharedCard";
import { isReadBySomebody, type OpenedConversation } from "../live/openConversation";
import styles from "./MessageBubble.module.css";
import { ReceiptTicks } from "./ReceiptTicks";

const VoiceNotePlayer = lazyView(async () => (await import("./VoiceNotePlayer")).VoiceNotePlayer);
const MessageCard = lazyView(async () => (await import("../groups/MessageCard")).MessageCard);

interface FileProps {
  cid: string;
  message: ConversationMessage;
}

function SaveToVault({ cid, message }: FileProps) {
  // Set only after the House has answered without an error, and from then on the button stays
  // disabled. It isn't read from the message, so a newly mounted button starts as not filed.
  const [isFiled, setFiled] = useState(false);
  const [run, busy] = useSingleAction();
  const save = async () => {
    try {
      // A failure here jumps over both lines below: the button keeps its first label, and the
      // Vault isn't told of a file that it didn't get.
      await messagingFetch(conversationPath(cid, "attachments", message.id, "save-to-vault"), { body: {} });
      setFiled(true);
      tellVaultFiled();
    } catch {
      // The button is there for another try.
    }
  };
  return (
    <WordButton
      quiet
      sign={isFiled ? "check" : "vault"}
      disabled={busy || isFiled}
      className={styles.save}
      onClick={() => void run(save)}
    >
      {isFiled ? "Filed to Vault" : "Save to Vault"}
    </WordButton>
  );
}

/** What was sent besides words. */
function MessageFile({ cid, message }: FileProps) {
  // The body is drawn below the file only when it says more than the file's name: with the name
  // "plan.pdf", a body that asFileName also turns into "plan.pdf" is left out.
  const { kind, body, meta, id } = message;
  // Empty when the message names no file; each kind then puts its own words in place of the name,
  // such as "A picture" or "file".
  const name = meta?.name ?? "";
  const { run, told } = useAction();
  const download = () =>
    run(async () => {
      await downloadMessageAttachment(cid, id, name);
      return undefined;
    }, "This file could not be saved.");
  // An `ext` of "pdf" with extracted text gives "PDF · TEXT EXTRACTED". With neither, the string
  // is empty and no small line is drawn.
  const notes = [meta?.ext?.toUpperCase(), meta?.has_text && "TEXT EXTRACTED"].filter(Boolean).join(" · ");
  return (
    <>
      {kind === "image" ? (
        <>
          <HiddenText>{name || "A picture"}</HiddenText>
          <AuthedImage cid={cid} mid={id} name={name || "the picture"} onClick={download} />
        </>
      ) : kind === "voice" ? (
        <LazyPart>
          <VoiceNotePlayer cid={cid} mid={id} transcript={meta?.transcript} />
        </LazyPart>
      ) : (
        <WordButton sign="paper" className={styles.file} onClick={download}>
          <span>
            {name || "file"}
            {notes ? <small>{notes}</small> : null}
          </span>
        </WordButton>
      )}
      {body && asFileName(body) !== name ? <Words text={body} /> : null}
      <ErrorStrip>{told.error}</ErrorStrip>
    </>
  );
}

const Words = ({ text }: { text: string }) => (
  <p dir="auto" className={styles.words}>
    <LinkifiedText text={text} />
  </p>
);

function Content({ cid, message }: FileProps) {
  // The order matters: a deleted message shows nothing of its card, file or words even if its
  // record still has them, and a card goes before a path.
  const { deleted, meta, body } = message;
  if (deleted) return <p className={styles.deleted}>message deleted</p>;
  if (meta?.card) {
    return (
      <LazyPart>
        <MessageCard card={readSharedCard(meta.card)} />
      </LazyPart>
    );
  }
  if (meta?.path) return <MessageFile cid={cid} message={message} />;
  return <Words text={body} />;
}

/**
 * The bubble is memoised, and memo compares props by identity: a `senderOf` or `conversation` made
 * anew at each render of the parent would draw all bubbles again.
 */
interface MessageBubbleProps {
  conversation: OpenedConversation;
  id: string;
  /** The member's own account: their messages stand at the right. */
  ownId: string;
  /** As `toDateString` writes it: a message of another day says its own. */
  today: string;
  /** Who writes, and whether their name stands above their words. It is read aloud in any case. */
  senderOf: (account: string) => { name: string; isShown: boolean };
}

/** Follows the read marks only for whether they reach this message. */
function OwnTicks({ conversation, message }: { conversation: OpenedConversation; message: ConversationMessage }) {
  const { readMarks } = conversation;
  // The snapshot is a plain boolean, so read marks that move without changing the answer for this
  // message don't draw the ticks again.
  const isRead = useSyncExternalStore(readMarks.subscribe, () => isReadBySomebody(message, readMarks.get()));
  return <ReceiptTicks isRead={isRead} whatsApp={message.wa_delivery} />;
}

/** One message. It follows its own record alone, so a new one leaves the others untouched. */
export const MessageBubble = memo(function MessageBubble(props: MessageBubbleProps) {
  const { conversation, id, ownId, today, senderOf } = props;
  const { cid, messages } = conversation;
  // useCallback keeps the subscribing function the same between renders; with a new one each time
  // React would unsubscribe and subscribe again. `messages.get` has to return the same object
  // until the record changes, for React compares snapshots by identity.
  const message = useSyncExternalStore(
    useCallback((changed) => messages.onMessage(id, changed), [messages, id]),
    () => messages.get(id),
  );
  // Stands below the hooks, which must run in the same order at every render, even while there is
  // no record for this id.
  if (!message) return null;
  const { kind, body, sender_id, created, edited, deleted, meta } = message;
  // A system message is a bare line: it has no sender, time, ticks or save button.
  if (kind === "system") {
    return (
      <p className={styles.system} data-message={id}>
        {body}
      </p>
    );
  }
  // Without a known account no message counts as the member's own; otherwise an empty `ownId`
  // would match an empty `sender_id`.
  const isOwn = Boolean(ownId) && sender_id === ownId;
  // "You" is never shown, only put into the hidden text for those who listen.
  const sender = isOwn ? { name: "You", isShown: false } : senderOf(sender_id);
  // Drawn in one of two places: beside the sender's name if that is shown, otherwise below the
  // bubble next to the time.
  const channel =
    meta?.channel === "whatsapp" ? (
      <span className={styles.channel}>WHATSAPP{meta.wa_forwarded ? " · FORWARDED" : null}</span>
    ) : null;
  const hasCard = !deleted && meta?.card !== undefined;
  // Tells whether saving to the Vault is offered, not whether it has been done. It takes a stored
  // file or picture; a voice note, a card or a deleted message gets no button.
  const isSaved = !deleted && !meta?.card && meta?.path && (kind === "file" || kind === "image");
  return (
    // Messages are kept: one that can't be shown would break the screen again at every start.
    <ModuleErrorBoundary part>
      <article
        className={classNames(styles.message, isOwn && styles.mine)}
        data-message={id}
        data-mine={isOwn || undefined}
      >
        {sender.isShown ? (
          <p className={styles.sender}>
            {sender.name} {channel}
          </p>
        ) : (
          <HiddenText>{sender.name}: </HiddenText>
        )}
        <div className={classNames(styles.bubble, kind === "image" && styles.picture, hasCard && styles.card)}>
          <Content cid={cid} message={message} />
        </div>
        <div className={styles.under}>
          <span>
            {formatMessageTime(created, new Date(today))}
            {edited && !deleted ? " · edited" : null}
          </span>
          {sender.isShown ? null : channel}
          {isOwn && !deleted ? <OwnTicks conversation={conversation} message={message} /> : null}
          {isSaved ? <SaveToVault cid={cid} message={message} /> : null}
        </div>
      </article>
    </ModuleErrorBoundary>
  );
});
