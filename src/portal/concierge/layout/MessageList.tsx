import { use, useCallback, useSyncExternalStore } from "react";
import { MessageThread } from "../../../chat/thread/MessageThread";
import { useKeptList } from "../../../session/keptList";
import { DiamondGlyph } from "../../../ui/primitives/DiamondGlyph";
import { SpacedLabel } from "../../../ui/primitives/SpacedLabel";
import { attachmentsOf } from "../../../workspace/composer/draftFiles";
import { MessageRow } from "../../../workspace/conversation/MessageRow";
import { ThreadActionsContext } from "../../../workspace/conversation/threadActions";
import { isMember, type ThreadMessages } from "../../../workspace/conversation/threadMessages";
import { CONCIERGE_DRAFT } from "../composer/conciergeDraft";
import { answerParts } from "../rows/answerParts";
import styles from "./MessageList.module.css";

/** The House is at work on a reply. */
function PendingReply() {
  const waiting = useKeptList(attachmentsOf, CONCIERGE_DRAFT).length > 0;
  return (
    <div className={styles.pending} role="status">
      <SpacedLabel color="var(--zq-gold-text)">ZORV QENT</SpacedLabel>
      <span>
        <DiamondGlyph size={5} />
        {waiting ? "Examining what you've shown…" : "The House is considering…"}
      </span>
    </div>
  );
}

interface MessageListProps {
  messages: ThreadMessages;
  busy: boolean;
}

/** The member's conversation with the House. */
export function MessageList({ messages, busy }: MessageListProps) {
  const ids = useSyncExternalStore(messages.onList, messages.ids);
  // Below it may stand the receipt of its files, the draft of a sale, and the reply.
  const newestOwn = ids.slice(-4).findLast((id) => {
    const message = messages.get(id);
    return message && isMember(message);
  });
  const newest = ids.at(-1) ?? "";
  const isArriving = useSyncExternalStore(
    useCallback((changed) => messages.onMessage(newest, changed), [messages, newest]),
    () => messages.get(newest)?.streaming === true,
  );
  const clientName = use(ThreadActionsContext).client.name;
  const row = useCallback(
    (localId: string) => (
      <MessageRow parts={answerParts} messages={messages} localId={localId} clientName={clientName} />
    ),
    [messages, clientName],
  );
  return (
    <MessageThread
      ids={ids}
      newestOwn={newestOwn}
      arriving={isArriving ? newest : undefined}
      row={row}
      foot={busy ? <PendingReply /> : null}
    />
  );
}
