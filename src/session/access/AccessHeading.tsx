import styles from "./access.module.css";

/** The House's name, and what stands below it. */
export function AccessHeading({ part }: { part: string }) {
  return (
    <h1 className={styles.heading}>
      <span>
        ZORV <em>QENT</em>
      </span>{" "}
      <small>· {part}</small>
    </h1>
  );
}
