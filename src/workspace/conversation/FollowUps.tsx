/*
 * Offers the questions that a member can go on with as buttons: followUpChips picks them, and a
 * click hands the words to onFollowUp.
 */
import { use } from "react";
import { PortalButton } from "../../ui/primitives/PortalButton";
import styles from "./FollowUps.module.css";
import { followUpChips } from "./followUpChips";
import { ThreadActionsContext } from "./threadActions";

/** Questions that the member can go on with. */
export function FollowUps({ followups }: { followups?: readonly string[] }) {
  const { busy, panelKind, onFollowUp } = use(ThreadActionsContext);
  // Nothing is offered while a reply is on its way. The chips hold no duplicates, so a question
  // can be its own key.
  const chips = busy ? [] : followUpChips(followups, panelKind);
  if (chips.length === 0) return null;
  return (
    <div className={styles.followUps}>
      {chips.map((question) => (
        <PortalButton key={question} small dir="auto" className={styles.followUp} onClick={() => onFollowUp(question)}>
          {question}
        </PortalButton>
      ))}
    </div>
  );
}
