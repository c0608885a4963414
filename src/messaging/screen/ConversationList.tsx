/*
 * Lists the member's conversations as rows that open them. The list and the presence come from the
 * core's stores, while useHouseRecords supplies the error and the retry shown as long as there is
 * no list. The parent draws again on each change of either store, but a row is memoised and gets
 * plain values worked out here, so only rows whose values changed are drawn. Mouse and wheel
 * movements over the list go to core.keepPlaces, and a row asks core.aimedAt which conversation a
 * click was meant for.
 */
import { memo, useMemo, useState, useSyncExternalStore } from "react";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { HiddenText } from "../../ui/primitives/HiddenText";
import { conversationAvatarUrl, conversationTitle } from "../conversations/conversationLabels";
import { memberConversations, OWN } from "../conversations/conversationList";
import { isOnline } from "../live/liveLink";
import styles from "./ConversationList.module.css";
import type { MessagingCore } from "./messagingCore";
import type { ScreenSettings } from "./screenSettings";

/**
 * The memo compares each of these by identity. An object or an inline function made anew in the
 * parent would draw every row each time, which is why the callbacks are handed on as they are and
 * the row adds its own id.
 */
interface ConversationRowProps {
  id: string;
  title: string;
  photo: string;
  Avatar: ScreenSettings["Avatar"];
  preview: string;
  unread: number;
  isThere: boolean;
  isOpen: boolean;
  /** The Tab key stops at one row of all; the arrow keys lead to the others. */
  isStop: boolean;
  onOpen: (cid: string) => void;
  /**
   * Asked only for clicks with a detail above 0, those of a pointer. Enter or Space on the button
   * gives a detail of 0 and opens the row's own id.
   */
  aimedAt: MessagingCore["aimedAt"];
  onFocused: (cid: string) => void;
}

/** Gets only what it shows: a new message in one conversation draws one row. */
const ConversationRow = memo(function ConversationRow(props: ConversationRowProps) {
  const { id, title, photo, Avatar, preview, unread, isThere, isOpen, isStop, onOpen, aimedAt, onFocused } = props;
  return (
    <button
      type="button"
      className={styles.row}
      aria-current={isOpen || undefined}
      data-unread={unread > 0 || undefined}
      tabIndex={isStop ? 0 : -1}
      onFocus={() => onFocused(id)}
      // The focus of a keyboard moves along with its row.
      onClick={({ detail, nativeEvent }) => onOpen(detail > 0 ? aimedAt(id, nativeEvent) : id)}
    >
      <Avatar name={title} photo={photo} isOnline={isThere} />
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
  settings: ScreenSettings;
}

/** The member's conversations, in the House's order but for those that are aimed at. */
export function ConversationList({ core, openedId, onOpen, settings }: ConversationListProps) {
  const conversations = useSyncExternalStore(core.conversations.subscribe, core.conversations.get);
  const { presence } = useSyncExternalStore(core.state.subscribe, core.state.get);
  const { error, reload } = useHouseRecords(memberConversations, OWN);
  // Matched to the rows by index, so it must be made from the very array that is mapped below.
  const titles = useMemo(() => conversations?.map(conversationTitle) ?? [], [conversations]);
  const [focused, setFocused] = useState("");
  // No list yet differs from an empty one: here the member may try again, while an empty list gets
  // the settings' own words.
  if (!conversations) return <ErrorStrip onRetry={() => void reload()}>{error}</ErrorStrip>;
  if (conversations.length === 0) return <p className={styles.none}>{settings.noConversations}</p>;
  // The first of the two ids that is still in the list wins. If the focused C-9 has gone and C-2
  // is open, C-2 is the stop; if neither is listed, the first row is, so the Tab key can always
  // get into the list.
  const stop = [focused, openedId].find((cid) => conversations.some(({ id }) => id === cid)) ?? conversations[0]?.id;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: hears the mouse, below which the wheel moves its rows, too
    <div onMouseMove={core.keepPlaces} onWheel={core.keepPlaces}>
      {conversations.map((conversation, at) => (
        <ConversationRow
          key={conversation.id}
          id={conversation.id}
          title={titles[at] ?? ""}
          photo={conversationAvatarUrl(conversation)}
          Avatar={settings.Avatar}
          preview={conversation.preview}
          unread={conversation.unread}
          isThere={conversation.participants.some((each) => isOnline(presence, each.id))}
          isOpen={conversation.id === openedId}
          isStop={conversation.id === stop}
          onOpen={onOpen}
          aimedAt={core.aimedAt}
          onFocused={setFocused}
        />
      ))}
    </div>
  );
}
