import { type FormEvent, useState } from "react";
import { useAction } from "../../session/actions/useAction";
import { failureText } from "../../session/requests/replyFailure";
import { Card } from "../../ui/panels/Card";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { AnsweredQuestionCard } from "./AnsweredQuestionCard";
import styles from "./QuestionCard.module.css";
import { QuestionGroup } from "./QuestionGroup";
import { draftAnswer, EMPTY_DRAFT, type QuestionDraft } from "./questionDraft";
import type { QuestionCardState } from "./questionHistory";
import { type QuestionAnswer, type QuestionRequest, validateAnswers } from "./questionRequest";

interface QuestionCardProps {
  request: QuestionRequest | null | undefined;
  status?: QuestionCardState["status"];
  /** The answers of an answered card. */
  answers?: readonly QuestionAnswer[] | null;
  /** Completes when the answers are on their way; what it fails with is shown on the card. */
  onAnswer: (answers: QuestionAnswer[]) => Promise<void> | void;
  /** A reply is still coming in. */
  disabled?: boolean;
  /** Lets the member leave a choice to the House. */
  allowUnsure?: boolean;
}

/** A question of the House, to be answered by choosing or in the member's own words. */
export function QuestionCard({ request, status = "open", answers = null, ...form }: QuestionCardProps) {
  const [sent, setSent] = useState<QuestionAnswer[] | null>(null);
  if (!Array.isArray(request?.questions)) return null;
  if (sent) return <AnsweredQuestionCard request={request} answers={sent} status="answered" />;
  if (status !== "open") return <AnsweredQuestionCard request={request} answers={answers} status={status} />;
  return <QuestionForm {...form} request={request} onSent={setSent} />;
}

function checkAnswers(request: QuestionRequest, answers: QuestionAnswer[]): QuestionAnswer[] {
  try {
    return validateAnswers(request, answers);
  } catch (failure) {
    const reason = failureText(failure, "Please check your answers.");
    throw new Error(
      reason === "Invalid or missing answer" ? "Choose an option or write an answer for each question." : reason,
    );
  }
}

interface QuestionFormProps extends Pick<QuestionCardProps, "onAnswer" | "disabled" | "allowUnsure"> {
  request: QuestionRequest;
  onSent: (answers: QuestionAnswer[]) => void;
}

function QuestionForm({ request, onAnswer, onSent, disabled = false, allowUnsure = false }: QuestionFormProps) {
  // The model names the questions, and may call one "constructor": a plain record has that already.
  const [drafts, setDrafts] = useState<ReadonlyMap<string, QuestionDraft>>(new Map());
  const { run, busy: sending, told } = useAction();
  const draftOf = (id: string) => drafts.get(id) ?? EMPTY_DRAFT;

  const onSubmit = (event: FormEvent) => {
    event.preventDefault();
    if (disabled) return;
    run(async () => {
      const answers = checkAnswers(
        request,
        request.questions.map((question) => draftAnswer(question, draftOf(question.id))),
      );
      await onAnswer(answers);
      onSent(answers);
    }, "Could not send your answer. Please retry.");
  };

  return (
    <Card
      as="form"
      title="A question from the House"
      edge="gold"
      aria-label="Clarification question"
      aria-busy={sending}
      data-question-card="open"
      onSubmit={onSubmit}
    >
      <p dir="auto" className={styles.introduction}>
        {request.introduction}
      </p>
      {request.questions.map((question) => (
        <QuestionGroup
          key={question.id}
          question={question}
          draft={draftOf(question.id)}
          onDraft={(draft) => setDrafts((all) => new Map(all).set(question.id, draft))}
          disabled={sending || disabled}
          allowUnsure={allowUnsure}
        />
      ))}
      <ErrorStrip>{told.error}</ErrorStrip>
      <footer className={styles.foot}>
        <PortalButton primary type="submit" disabled={sending || disabled}>
          {sending ? "Sending…" : "Continue"}
        </PortalButton>
        <span className={styles.hint}>
          {disabled && !sending
            ? "Available when the current reply finishes."
            : "Your answer is sent as your next message."}
        </span>
      </footer>
    </Card>
  );
}
