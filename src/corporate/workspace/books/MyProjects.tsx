/*
 * Lists the member's projects and holds what the rows must share: which one is unfolded, which one
 * is asked about, and which one is being discarded. Each is a single id, so opening or asking in
 * one row closes it in another.
 */
import { useState } from "react";
import { BookRows } from "../../books/BookRows";
import { corporateBooks } from "../../books/corporateBooks";
import styles from "./books.module.css";
import { readMandate } from "./corporateBookRecords";
import { type ProjectActs, ProjectRow } from "./ProjectRow";

interface MyProjectsProps extends ProjectActs {
  /** Deletes a draft, and tells itself what failed. */
  onDiscard: (draftId: string) => Promise<unknown>;
}

/** Everything that the member has begun or submitted, one blueprint of it unfolded at a time. */
export function MyProjects({ onDiscard, ...acts }: MyProjectsProps) {
  const [unfolded, setUnfolded] = useState("");
  const [asked, setAsked] = useState("");
  const [discarding, setDiscarding] = useState("");

  const discard = async (id: string) => {
    setDiscarding(id);
    try {
      await onDiscard(id);
      // The question can have moved on meanwhile: if CP-1 is being discarded and CP-2 is asked
      // about by then, the question for CP-2 stays.
      setAsked((now) => (now === id ? "" : now));
    } catch {
      // It can be tried again.
    } finally {
      // This runs after a failure too, while the question stays open, so that the confirming
      // button can be pressed again.
      setDiscarding("");
    }
  };
  return (
    <div className={styles.view}>
      <BookRows
        records={corporateBooks.mandates}
        read={readMandate}
        what="your projects"
        empty="NO PROJECTS YET — BUILD ONE"
      >
        {(project) => (
          <ProjectRow
            {...acts}
            project={project}
            isUnfolded={unfolded === project.id}
            onFold={() => setUnfolded(unfolded === project.id ? "" : project.id)}
            discard={{
              isAsked: asked === project.id,
              isRunning: discarding === project.id,
              isAnyRunning: discarding !== "",
              ask: (asks) => setAsked(asks ? project.id : ""),
              confirm: () => void discard(project.id),
            }}
          />
        )}
      </BookRows>
    </div>
  );
}
