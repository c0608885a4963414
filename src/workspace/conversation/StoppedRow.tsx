/*
 * Gives a stopped reply its two buttons, which differ only in the action that goOn is handed: one
 * puts the question back into the composer, the other sends it again.
 */
import { use } from "react";
import type { StreamContextPatch } from "../../chat/composer/contextChips";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { WordButton } from "../../ui/primitives/WordButton";
import styles from "./StoppedRow.module.css";
import { type ThreadActions, ThreadActionsContext } from "./threadActions";
import { isMember, type ThreadMessages } from "./threadMessages";

declare module "../../chat/memory/chatMessage" {
  interface ChatAnswerParts {
    /** The records that went along with the member's words. */
    references?: StreamContextPatch | null;
  }
}

interface StoppedRowProps {
  messages: ThreadMessages;
  localId: string;
}

/** Stands below a reply that was cut short, with two ways on from its question. */
export function StoppedRow({ messages, localId }: StoppedRowProps) {
  const { busy, onWrite, onAskAgain } = use(ThreadActionsContext);
  if (busy) return null;
  const goOn = (act: ThreadActions["onAskAgain"]) => () => {
    // Read at the click, not while drawing, since this row doesn't follow the list. For r1 in q1,
    // r1, q2, r2 the slice is q1 alone, so q2 isn't taken.
    const before = messages.all().slice(0, messages.ids().indexOf(localId));
    const question = before.findLast(isMember);
    // Blank words do nothing; others go on untrimmed, with their references.
    if (question?.text.trim()) act(question.text, question.references);
  };
  return (
    <div className={styles.stopped}>
      <SpacedLabel>STOPPED</SpacedLabel>
      <WordButton onClick={goOn(onWrite)}>Edit question</WordButton>
      <WordButton onClick={goOn(onAskAgain)}>Ask again</WordButton>
    </div>
  );
}
