import styles from "./access.module.css";

/** The House's name and what the screen is for, in one line. */
export function EntryHeading({ part }: { part: string }) {
  return (
    <h1 className={styles.heading}>
      <span>
        ZORV <em>QENT</em>
      </span>{" "}
      <small>· {part}</small>
    </h1>
  );
}
