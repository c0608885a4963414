/*
 * Lists the projects that members have submitted and opens a form above the list to amend or price
 * one of them. Rows come from the corporate mandates, read through `readSubmitted` so that each
 * carries its member's name. Pressing a row's button hands an `Opened` entry to `useOpenedRecord`,
 * and `Task` turns that entry into the matching composer. Sending leaves a notice over the list
 * and goes back; cancelling just goes back.
 */
import { useState } from "react";
import { BookRow, BookRows } from "../../corporate/books/BookRows";
import { corporateBooks } from "../../corporate/books/corporateBooks";
import { formatCorporateServiceLabel } from "../../corporate/brief/corporateServices";
import { CorporateAmendComposer } from "../../corporate/officer/CorporateAmendComposer";
import { CorporateQuoteComposer } from "../../corporate/officer/CorporateQuoteComposer";
import {
  briefAsStored,
  type CorporateMandate,
  readMandate,
} from "../../corporate/workspace/books/corporateBookRecords";
import { corporateStatusTone } from "../../corporate/workspace/books/statusTones";
import { asText, type ReplyRecord } from "../../session/requests/replyFields";
import { useOpenedRecord } from "../../ui/lists/useOpenedRecord";
import { PanelHead } from "../../ui/panels/PanelHead";
import { NoticeStrip } from "../../ui/primitives/ErrorStrip";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { WordButton } from "../../ui/primitives/WordButton";
import styles from "./HouseDesk.module.css";

/** A project with the member who has submitted it. */
type SubmittedProject = CorporateMandate & { memberName: string };

/**
 * Both halves come from the same reply record: `readMandate` supplies the project's own fields,
 * and the name is added after the spread, so it wins should the mandate ever bring a `memberName`
 * of its own.
 */
const readSubmitted = (given: ReplyRecord): SubmittedProject => ({
  ...readMandate(given),
  memberName: asText(given.member_name),
});

interface Opened {
  /**
   * Made of the task and the project's id, such as `amend 7` or `price 7`. It is also the React
   * key of `Task`, so going from one task or project to another mounts a fresh composer and
   * carries over nothing typed in the last one.
   */
  id: string;
  project: SubmittedProject;
  task: "amend" | "price";
}

/** What members have submitted to the Private Office, and how the House answers it. */
export function ProjectsDesk() {
  const { opened, open, back, list, record } = useOpenedRecord<Opened>();
  const [notice, setNotice] = useState("");
  // Builds the whole sentence from the opening words that `Task` passes in. "The quotation for"
  // with a project titled Atrium and an empty member name reads: The quotation for “Atrium” is
  // with the member.
  const onSent = (what: string, { memberName, title }: SubmittedProject) => {
    setNotice(`${what} “${title}” is with ${memberName || "the member"}.`);
    back();
  };
  return (
    <>
      <div ref={record} className={styles.task}>
        {opened ? <Task key={opened.id} {...opened} onSent={onSent} onCancel={back} /> : null}
      </div>
      <div ref={list} className={styles.land}>
        <PanelHead title="Private Office projects" />
        <div className={styles.projects}>
          <NoticeStrip onDismiss={() => setNotice("")}>{notice}</NoticeStrip>
          <BookRows
            records={corporateBooks.mandates}
            read={readSubmitted}
            what="the members' projects"
            empty="No member has submitted a project yet."
          >
            {(project) => (
              <BookRow
                key={project.id}
                title={project.title}
                status={project.status}
                tone={corporateStatusTone(project.status)}
                actions={
                  project.status === "declined" ? null : (
                    <>
                      <WordButton onClick={() => open({ id: `amend ${project.id}`, project, task: "amend" })}>
                        AMEND
                      </WordButton>
                      <WordButton onClick={() => open({ id: `price ${project.id}`, project, task: "price" })}>
                        PRICE
                      </WordButton>
                    </>
                  )
                }
              >
                <FactLine>
                  {factLine([project.memberName, project.id, formatCorporateServiceLabel(project.category)])}
                </FactLine>
                {project.objective ? <p>{project.objective}</p> : null}
              </BookRow>
            )}
          </BookRows>
        </div>
      </div>
    </>
  );
}

/**
 * Takes over the fields of `Opened` because the opened entry is spread into `Task` as it stands.
 */
interface TaskProps extends Opened {
  onSent: (what: string, project: SubmittedProject) => void;
  onCancel: () => void;
}

function Task({ project, task, onSent, onCancel }: TaskProps) {
  // Whatever is not "amend" gets the quotation form, so a third kind of task would need a branch
  // of its own here. Only pricing needs the stored brief, which `briefAsStored` reads from the
  // project's blueprint.
  return task === "amend" ? (
    <CorporateAmendComposer
      mandate={project}
      memberLabel={project.memberName}
      onSent={() => onSent("The proposal for", project)}
      onCancel={onCancel}
    />
  ) : (
    <CorporateQuoteComposer
      project={project}
      blueprint={briefAsStored(project.blueprint)}
      onSent={() => onSent("The quotation for", project)}
      onCancel={onCancel}
    />
  );
}
