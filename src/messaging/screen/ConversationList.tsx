import { memo, type ReactNode, useMemo, useSyncExternalStore } from "react";
import { useHouseRecords } from "../../session/houseRecords";
import { ErrorStrip } from "../../ui/ErrorStrip";
import { HiddenText } from "../../ui/primitives/HiddenText";
import { conversationTitle } from "../conversations/conversationLabels";
import { memberConversations, OWN } from "../conversations/conversationList";
import { isOnline } from "../live/liveLink";
import styles from "./ConversationList.module.css";
import { InitialsAvatar } from "./InitialsAvatar";
import type { MessagingCore } from "./messagingCore";

interface ConversationRowProps {
  id: string;
  title: string;
  preview: string;
  unread: number;
  isThere: boolean;
  isOpen: boolean;
  onOpen: (cid: string) => void;
}

/** Gets only what it shows: a new message in one conversation draws one row. */
const ConversationRow = memo(function ConversationRow(props: ConversationRowProps) {
  const { id, title, preview, unread, isThere, isOpen, onOpen } = props;
  return (
    <button
      type="button"
      className={styles.row}
      aria-current={isOpen || undefined}
      data-unread={unread > 0 || undefined}
      onClick={() => onOpen(id)}
    >
      <InitialsAvatar name={title} isOnline={isThere} />
      <span className={styles.title}>
        {title}
        {isThere ? <HiddenText>, online</HiddenText> : null}
      </span>
      {unread > 0 ? (
        <span className={styles.unread}>
          {unread}
          <HiddenText> unread</HiddenText>
        </span>
      ) : null}
      <span className={styles.preview}>{preview || "…"}</span>
    </button>
  );
});

interface ConversationListProps {
  core: MessagingCore;
  openedId: string;
  onOpen: (cid: string) => void;
  /** In place of an empty list. */
  none: ReactNode;
}

/** The member's conversations, in the House's order. */
export function ConversationList({ core, openedId, onOpen, none }: ConversationListProps) {
  const conversations = useSyncExternalStore(core.conversations.subscribe, core.conversations.get);
  const { presence } = useSyncExternalStore(core.state.subscribe, core.state.get);
  const { error, reload } = useHouseRecords(memberConversations, OWN);
  const titles = useMemo(() => conversations?.map(conversationTitle) ?? [], [conversations]);
  if (!conversations) return <ErrorStrip onRetry={() => void reload()}>{error}</ErrorStrip>;
  if (conversations.length === 0) return <p className={styles.none}>{none}</p>;
  return conversations.map(({ id, preview, unread, participants }, at) => (
    <ConversationRow
      key={id}
      id={id}
      title={titles[at] ?? ""}
      preview={preview}
      unread={unread}
      isThere={participants.some((each) => isOnline(presence, each.id))}
      isOpen={id === openedId}
      onOpen={onOpen}
    />
  ));
}
