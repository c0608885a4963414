/*
 * Draws one record as a list item, with its answers as buttons or, once one was taken, a line that
 * names it. With onOpen the whole item opens and a button for the same is added; without it the
 * content stands bare. Answers go out through onAct, and their outcome comes back as a changed
 * record or as error.
 */
import type { ReplyRecord } from "../../session/requests/replyFields";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { Openable } from "../../ui/lists/Openable";
import { HiddenText } from "../../ui/primitives/HiddenText";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import styles from "./NotificationItem.module.css";
import { readNotification } from "./notificationRecords";

interface NotificationItemProps {
  record: ReplyRecord;
  /** Why the last answer wasn't taken. */
  error?: string;
  /**
   * Buttons are busy until it settles. The feed catches failures itself, so a refusal arrives
   * through error and not as a rejection.
   */
  onAct: (action: string) => Promise<void>;
  /** Absent where it leads nowhere. */
  onOpen?: () => void;
}

/** A record of the bell. It opens as a whole, although it may hold answers. */
export function NotificationItem({ record, error, onAct, onOpen }: NotificationItemProps) {
  const { title = "", body, label, time, unread, isCritical, action_taken, actions } = readNotification(record);
  // Shared by the item's buttons: while one answer is under way, each of them is marked busy.
  const [runOnce, busy] = useSingleAction();
  // Once an answer is taken the pressed button disappears. The list item remains and can hold the
  // focus through its tabIndex.
  const item = useFocusKept<HTMLLIElement>(action_taken);
  // Used in the heading and in the label of the whole, such as "Your terms are ready, unread".
  const heard = unread ? ", unread" : "";
  // A taken answer counts too, so the body keeps its own line when the buttons give way to the
  // completed line. Without answers it shares the row with the open button.
  const hasAnswers = Boolean(action_taken) || actions.length > 0;
  const content = (
    <>
      <p className={styles.line}>
        <span>{label.toUpperCase()}</span>
        <time>{time}</time>
      </p>
      <h3>
        {title}
        <HiddenText>{heard}</HiddenText>
      </h3>
      {body && hasAnswers ? <p>{body}</p> : null}
      {error ? (
        <p role="alert" className={styles.error} data-testid="notification-action-error">
          {error}
        </p>
      ) : null}
      <div className={styles.ways}>
        {body && !hasAnswers ? <p>{body}</p> : null}
        {action_taken ? (
          <span className={styles.done} data-testid="notification-action-taken">
            ✓ ACTION COMPLETED: {action_taken.toUpperCase()}
          </span>
        ) : (
          actions.map((action) => (
            <WordButton
              key={action.id}
              aria-busy={busy}
              data-testid={`notif-action-${action.id}`}
              onClick={() => void runOnce(() => onAct(action.id))}
            >
              {action.label.toUpperCase()}
            </WordButton>
          ))
        )}
        {onOpen ? (
          <WordButton quiet className={styles.open} data-testid="notification-open-splitview" onClick={onOpen}>
            OPEN IN SPLIT VIEW →
          </WordButton>
        ) : null}
      </div>
    </>
  );
  return (
    <li
      ref={item}
      tabIndex={-1}
      data-testid="notification-item"
      className={classNames(styles.item, unread && styles.unread, isCritical && styles.critical)}
    >
      {onOpen ? (
        <Openable label={title + heard} className={styles.openable} onOpen={onOpen}>
          {content}
        </Openable>
      ) : (
        content
      )}
    </li>
  );
}
