import type { ReactNode } from "react";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import styles from "./LoadedView.module.css";
import type { Loaded } from "./useLoaded";

interface LoadedViewProps<Answer> {
  loaded: Loaded<Answer>;
  children: (answer: Answer) => ReactNode;
  /** Says that there is nothing, once that is known. */
  empty?: ReactNode;
  /** An empty list, unless the answer is something else. */
  isEmpty?: (answer: Answer) => boolean;
  /** What is being read, such as "Reading your notes…". */
  loadingText?: string;
  notAllowedText?: string;
}

/** Shows what `useLoaded` reads, or why it can't be shown yet; what was read before stays on screen meanwhile. */
export function LoadedView<Answer>({
  loaded: { answer, loading, error, notAllowed, reload },
  children,
  empty,
  isEmpty = (given) => Array.isArray(given) && given.length === 0,
  loadingText = "One moment…",
  notAllowedText = "This is not open to your account.",
}: LoadedViewProps<Answer>) {
  if (notAllowed) return <p className={styles.line}>{notAllowedText}</p>;
  return (
    <>
      <ErrorStrip onRetry={() => void reload()}>{error}</ErrorStrip>
      {answer === undefined && loading ? (
        <p className={styles.waiting} role="status">
          {loadingText}
        </p>
      ) : null}
      {answer === undefined ? null : empty && isEmpty(answer) ? (
        <p className={styles.line}>{empty}</p>
      ) : (
        children(answer)
      )}
    </>
  );
}
