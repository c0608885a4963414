/*
 * Shows a conversation by handing its messages to `MessageRows`, together with the concierge's own
 * answer parts and the client's name. While a reply is awaited, a status line stands at the foot,
 * worded by what is attached to the concierge's draft.
 */
import { use } from "react";
import { useKeptList } from "../../../session/keptText/keptList";
import { DiamondGlyph } from "../../../ui/primitives/DiamondGlyph";
import { SpacedLabel } from "../../../ui/primitives/SpacedLabel";
import { attachmentsOf } from "../../../workspace/composer/draftFiles";
import { MessageRows } from "../../../workspace/conversation/MessageRows";
import { ThreadActionsContext } from "../../../workspace/conversation/threadActions";
import type { ThreadMessages } from "../../../workspace/conversation/threadMessages";
import { CONCIERGE_DRAFT } from "../composer/conciergeDraft";
import { answerParts } from "../rows/answerParts";
import styles from "./MessageList.module.css";

/** The House is at work on a reply. */
function PendingReply() {
  // Looks at the draft's attachments, not at the messages: one or more gives "Examining what
  // you've shown…", none gives the other line.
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
  /**
   * Only adds the pending line at the foot; the messages are passed on the same either way.
   */
  busy: boolean;
}

/** The member's conversation with the House. */
export function MessageList({ messages, busy }: MessageListProps) {
  // The name comes from the context and not from a prop, so wherever this list is mounted the
  // context's value must hold a `client`.
  const clientName = use(ThreadActionsContext).client.name;
  return (
    <MessageRows
      parts={answerParts}
      messages={messages}
      clientName={clientName}
      foot={busy ? <PendingReply /> : null}
    />
  );
}
