import { use, useSyncExternalStore } from "react";
import { QuestionCard } from "../../chat/questions/QuestionCard";
import { questionCardState } from "../../chat/questions/questionHistory";
import type { AnswerPartProps } from "./answerPart";
import { ThreadActionsContext } from "./threadActions";
import { isMember } from "./threadMessages";

/** A reply's question card. Whether it still waits for its answer depends on what came after it. */
export function QuestionPart({ messages, message }: AnswerPartProps) {
  const { busy, allowUnsure, onAnswer } = use(ThreadActionsContext);
  useSyncExternalStore(messages.onList, messages.ids);
  const { ask } = message;
  if (!ask) return null;
  const thread = messages.all();
  const { status } = questionCardState(thread, thread.indexOf(message), isMember);
  return (
    <QuestionCard
      key={ask.rid}
      request={ask.request}
      status={status}
      // They stand below, as the member's own words.
      answers={null}
      disabled={busy}
      allowUnsure={allowUnsure}
      onAnswer={(given) => onAnswer(ask, given)}
    />
  );
}
