import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import styles from "./BookStanding.module.css";

interface BookStandingProps {
  /** How many records are listed below. They stay while they are loaded again or that has failed. */
  count: number;
  loading: boolean;
  error: string;
  onRetry?: () => void;
  emptyMessage: string;
  placeholders: number;
  /** Begins the identifiers of its parts. */
  testId: string;
}

/** What a book says of its records, or in their place. */
export function BookStanding(props: BookStandingProps) {
  const { count, loading, error, onRetry, emptyMessage, placeholders, testId } = props;
  return (
    <>
      <ErrorStrip onRetry={onRetry} data-testid={`${testId}-error`}>
        {error}
      </ErrorStrip>
      {loading && count === 0 ? (
        <div role="status" aria-label="Loading" data-testid={`${testId}-loading`}>
          {Array.from({ length: placeholders }, (_, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: they are all alike
            <div key={place} className={styles.placeholder} />
          ))}
        </div>
      ) : null}
      {!loading && !error && count === 0 ? (
        <p className={styles.empty} data-testid={`${testId}-empty`}>
          {emptyMessage}
        </p>
      ) : null}
    </>
  );
}
