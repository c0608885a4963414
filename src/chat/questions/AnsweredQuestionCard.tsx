import { Card } from "../../ui/panels/Card";
import styles from "./QuestionCard.module.css";
import type { QuestionCardState } from "./questionHistory";
import type { QuestionAnswer, QuestionRequest } from "./questionRequest";

interface AnsweredQuestionCardProps {
  request: QuestionRequest;
  answers: readonly QuestionAnswer[] | null;
  status: QuestionCardState["status"];
}

/** What is left of a card once the conversation has gone on. */
export function AnsweredQuestionCard({ request, answers, status }: AnsweredQuestionCardProps) {
  const isAnswered = status === "answered";
  return (
    <Card
      title={isAnswered ? "Answered" : "Question"}
      aria-label="Answered clarification"
      data-question-card="answered"
    >
      <p dir="auto" className={styles.introduction}>
        {request.introduction}
      </p>
      {isAnswered && answers ? (
        <dl className={styles.answers}>
          {answers.map((answer) => (
            <div key={answer.question_id} dir="auto">
              <dt>
                {request.questions.find((question) => question.id === answer.question_id)?.prompt ?? answer.question_id}
              </dt>
              <dd>{[...answer.selected_options, answer.free_text].filter(Boolean).join("; ")}</dd>
            </div>
          ))}
        </dl>
      ) : (
        <p className={styles.hint}>Answered in the conversation.</p>
      )}
    </Card>
  );
}
