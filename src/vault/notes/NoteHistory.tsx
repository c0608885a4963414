/*
 * Lists a note's versions in the order they are handed in and passes the chosen number up; the
 * restoring, and the question before it, are left to the owner.
 */
import { cutText } from "../../ui/formats/cutText";
import { formatIsoMinute } from "../../ui/formats/houseTime";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { WordButton } from "../../ui/primitives/WordButton";
import styles from "./NoteHistory.module.css";
import { wordsWithoutMarks } from "./noteMarkup";
import type { NoteVersion } from "./noteRequests";

/**
 * Counted after the marks are taken out, so markup uses up none of the 60.
 */
const EXCERPT_LETTERS = 60;

interface NoteHistoryProps {
  versions: readonly NoteVersion[];
  onRestore: (version: number) => void;
}

/** What a note said after each of its saves. */
export function NoteHistory({ versions, onRestore }: NoteHistoryProps) {
  // version_no is both the row's key and what RESTORE hands up, so it must be unique in the list.
  // It is in the spoken label too, since the buttons look alike.
  return (
    <section>
      <SpacedLabel>VERSION HISTORY</SpacedLabel>
      <ul className={styles.versions}>
        {versions.map(({ version_no, title, body, ts, edited_by }) => (
          <li key={version_no}>
            <span className={styles.number}>v{version_no}</span>
            <span>
              {title} — {cutText(wordsWithoutMarks(body), EXCERPT_LETTERS)}
            </span>
            <small>
              {formatIsoMinute(ts)} · {edited_by}
            </small>
            <WordButton aria-label={`RESTORE v${version_no}`} onClick={() => onRestore(version_no)}>
              RESTORE
            </WordButton>
          </li>
        ))}
      </ul>
    </section>
  );
}
