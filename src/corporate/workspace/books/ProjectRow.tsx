/*
 * Shows one project as a row, with its blueprint to unfold and, for a draft, the ways to open or
 * discard it. The list above it owns the folding and the question about discarding; the row only
 * reports what was pressed. It draws from the fields that were read out of the record, but hands
 * `whole` to the workspace when the project is opened or edited.
 */
import { useMemo, useState } from "react";
import type { ReplyRecord } from "../../../session/requests/replyFields";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { SignGlyph } from "../../../ui/primitives/SignGlyph";
import { WordButton } from "../../../ui/primitives/WordButton";
import { ProjectPresentation } from "../../blueprint/ProjectPresentation";
import { BookRow } from "../../books/BookRows";
import { formatCorporateServiceLabel } from "../../brief/corporateServices";
import type { BlueprintEdit } from "../../drafts/blueprintEdit";
import styles from "./books.module.css";
import { briefAsStored, type CorporateMandate } from "./corporateBookRecords";
import { corporateStatusTone } from "./statusTones";

/** What the workspace does with a project of the list; each gets it as the House sent it. */
export interface ProjectActs {
  onOpen: (project: ReplyRecord) => unknown;
  /** Fails with what the member is told, when a correction isn't saved. */
  onEdit: (project: ReplyRecord, ...edit: BlueprintEdit) => unknown;
}

interface ProjectRowProps extends ProjectActs {
  project: CorporateMandate;
  isUnfolded: boolean;
  onFold: () => void;
  /** The way to discard it, while it is a draft. */
  discard: {
    /**
     * The question comes before the deletion: only when this is true does the row offer the button
     * that calls `confirm`.
     */
    isAsked: boolean;
    isRunning: boolean;
    /** This one's, or another's. */
    isAnyRunning: boolean;
    /**
     * True asks about this row. False clears the one question that all rows share, whichever row
     * it belongs to.
     */
    ask: (asks: boolean) => void;
    confirm: () => void;
  };
}

/** One of the member's projects, with its blueprint to unfold. */
export function ProjectRow({ project, isUnfolded, onFold, onOpen, onEdit, discard }: ProjectRowProps) {
  const { id, title, category, status, objective, blueprint, whole } = project;
  // Besides the buttons, this decides what the blueprint is told: a draft passes null as
  // `submitted`, any other status passes the project's id.
  const isDraft = status === "draft";
  // Asking and cancelling swap the buttons, so the one that was pressed is gone after the redraw.
  const row = useFocusKept<HTMLDivElement>(discard.isAsked);
  // It stays when it is folded again, with what can be taken back.
  const [wasUnfolded, setWasUnfolded] = useState(isUnfolded);
  // Setting state while rendering makes React draw the row again at once. The condition ends that
  // after one round, and nothing sets it back to false.
  if (isUnfolded && !wasUnfolded) setWasUnfolded(true);
  // A row that was never unfolded doesn't read its blueprint, which spares work in a long list.
  // After that, folding only hides the presentation and doesn't unmount it.
  const brief = useMemo(() => (wasUnfolded ? briefAsStored(blueprint) : null), [wasUnfolded, blueprint]);
  // An empty part is dropped together with its dot: “Fleet ERP” without a label for its category
  // stays “Fleet ERP”.
  const name = [title, formatCorporateServiceLabel(category)].filter(Boolean).join(" · ");

  return (
    <BookRow
      ref={row}
      title={
        blueprint ? (
          <button type="button" aria-expanded={isUnfolded} className={styles.fold} onClick={onFold}>
            <SignGlyph sign="play" size={10} />
            {name}
          </button>
        ) : (
          name
        )
      }
      status={status}
      tone={corporateStatusTone(status)}
      actions={
        isDraft ? (
          <>
            <WordButton
              onClick={() => {
                // Whoever opens the draft wants to keep it, so the question doesn't wait here for
                // their return.
                discard.ask(false);
                onOpen(whole);
              }}
            >
              OPEN IN WORKSPACE
            </WordButton>
            {discard.isAsked ? (
              <>
                <WordButton className={styles.amber} disabled={discard.isAnyRunning} onClick={discard.confirm}>
                  {discard.isRunning ? "DISCARDING…" : "CONFIRM DISCARD"}
                </WordButton>
                <WordButton quiet disabled={discard.isAnyRunning} onClick={() => discard.ask(false)}>
                  CANCEL
                </WordButton>
              </>
            ) : (
              <WordButton className={styles.amber} onClick={() => discard.ask(true)}>
                DISCARD DRAFT
              </WordButton>
            )}
          </>
        ) : null
      }
    >
      {objective ? <p>{objective}</p> : null}
      {brief ? (
        <div hidden={!isUnfolded} className={styles.paper}>
          <ProjectPresentation
            layoutMode="flow"
            brief={brief}
            draftId={id}
            submitted={isDraft ? null : id}
            onEdit={(...edit) => onEdit(whole, ...edit)}
          />
        </div>
      ) : null}
    </BookRow>
  );
}
