/*
 * Lists the projects that the House is working on, each with its milestones. The projects come
 * from one book, but the milestones are asked for row by row, once a row is near the view. A
 * failed reading shows its error in that row alone, with a way to try again.
 */
import { useRef } from "react";
import { useHouseRecords } from "../../../session/loading/houseRecords";
import { useNearView } from "../../../ui/lazy/useNearView";
import { ErrorStrip } from "../../../ui/primitives/ErrorStrip";
import { FactLine, factLine } from "../../../ui/primitives/FactLine";
import { humanizeStatus } from "../../../ui/records/statusLabels";
import { BookRow, BookRows } from "../../books/BookRows";
import { corporateBooks, projectMilestones } from "../../books/corporateBooks";
import styles from "./books.module.css";
import { type CorporateProject, readMilestone, readProject } from "./corporateBookRecords";
import { corporateStatusTone } from "./statusTones";

function ProjectRow({ id, title, status }: CorporateProject) {
  const row = useRef<HTMLDivElement>(null);
  // Of a long list only what is near is asked for.
  const isNear = useNearView(row);
  // The key is null while the row is far off, and becomes the project's id when it comes near,
  // which is what starts the reading.
  const { answer, error, reload } = useHouseRecords(projectMilestones, (isNear && id) || null);
  // No answer yet and an answer without milestones both give an empty list, so the row then shows
  // no steps. Only a failure is told.
  const milestones = answer?.map(readMilestone) ?? [];
  return (
    <BookRow ref={row} title={title} status={status} tone={corporateStatusTone(status)}>
      <ErrorStrip onRetry={() => void reload()}>{error && "The House could not read its milestones."}</ErrorStrip>
      {milestones.length > 0 ? (
        <ol className={styles.steps}>
          {milestones.map(({ id, title, due, status }) => (
            <li key={id} className={status === "done" ? styles.done : undefined}>
              <FactLine>{factLine([title, due && `due ${due}`, humanizeStatus(status)])}</FactLine>
            </li>
          ))}
        </ol>
      ) : null}
    </BookRow>
  );
}

/** What the House has in hand for the member, and how far each project is. */
export function ProjectsInMotion() {
  return (
    <div className={styles.view}>
      <BookRows
        records={corporateBooks.projects}
        read={readProject}
        what="your projects"
        empty="NO PROJECTS IN MOTION YET"
      >
        {(project) => <ProjectRow {...project} />}
      </BookRows>
    </div>
  );
}
