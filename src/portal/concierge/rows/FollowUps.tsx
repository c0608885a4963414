/*
 * Offers a reply's follow-up questions as buttons and hands the chosen one to onFollowUp.
 */
import { use, useSyncExternalStore } from "react";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import type { AnswerPartProps } from "./answerParts";
import styles from "./FollowUps.module.css";
import { ThreadActions } from "./threadActions";

/** Questions that the member can go on with; they stand below the newest reply alone. */
export function FollowUps({ messages, message }: AnswerPartProps) {
  const { busy, onFollowUp } = use(ThreadActions);
  // A row follows its own message only, so the list is watched here: otherwise the questions could
  // stay when a newer message is appended.
  const ids = useSyncExternalStore(messages.onList, messages.ids);
  if (busy || ids.at(-1) !== message.localId) return null;
  return (
    <div className={styles.followUps}>
      {message.followups?.map((question) => (
        <PortalButton key={question} small dir="auto" className={styles.followUp} onClick={() => onFollowUp(question)}>
          {question}
        </PortalButton>
      ))}
    </div>
  );
}
