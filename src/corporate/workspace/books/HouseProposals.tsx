/*
 * Lists the House's proposals and sends the member's answer to each. `BookRows` reads the records
 * and gives each one to a row, which offers its two buttons only while the status is “sent”. An
 * answer goes to the House first, and the corporate books are read again after it, so the row
 * changes by what the House then reports and not by a guess made here.
 */
import { useMemo } from "react";
import { Outcome } from "../../../session/actions/Outcome";
import { readAgainAfter } from "../../../session/actions/readAgainAfter";
import { useAction } from "../../../session/actions/useAction";
import { askHouse } from "../../../session/requests/askHouse";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { DiamondGlyph } from "../../../ui/primitives/DiamondGlyph";
import { FactLine, factLine } from "../../../ui/primitives/FactLine";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../../ui/primitives/SpacedLabel";
import { WordButton } from "../../../ui/primitives/WordButton";
import { ProjectPresentation } from "../../blueprint/ProjectPresentation";
import { BookRow, BookRows } from "../../books/BookRows";
import { corporateBooks, refreshCorporateBooks } from "../../books/corporateBooks";
import styles from "./books.module.css";
import { briefAsStored, type HouseProposal, readProposal } from "./corporateBookRecords";
import { corporateStatusTone } from "./statusTones";

function ProposalRow({ proposal }: { proposal: HouseProposal }) {
  const { id, title, body, status, fee, timeline, amendment } = proposal;
  // The answer buttons go when the status is no longer “sent”, and with them the one that was just
  // pressed and had the focus.
  const row = useFocusKept<HTMLDivElement>(status);
  // Read anew only when the amendment changes, not at each redraw, such as when `busy` turns.
  // Without a brief, the row has neither the diamond, nor the caption, nor the blueprint.
  const brief = useMemo(() => briefAsStored(amendment), [amendment]);
  // `busy` disables both buttons while an answer is under way, so that a member can't accept and
  // decline at once. What is told stands beside the buttons, and so goes with them.
  const { run, busy, told } = useAction();
  const answer = (given: "accepted" | "declined") =>
    run(async () => {
      // The encoding keeps the id one segment of the path: A/1 would go out as A%2F1.
      const path = `/corporate/proposals/${encodeURIComponent(id)}/respond`;
      // An accepted one has changed the project, too.
      await readAgainAfter(() => askHouse(path, { body: { status: given }, mayBeEmpty: true }), refreshCorporateBooks);
      return "";
    }, "Error");
  return (
    <BookRow
      ref={row}
      title={
        <span className={styles.marked}>
          {brief ? <DiamondGlyph /> : null}
          {title}
        </span>
      }
      status={status}
      tone={corporateStatusTone(status)}
    >
      {brief ? <SpacedLabel color="var(--zq-gold)">PROPOSED CHANGES BY THE HOUSE</SpacedLabel> : null}
      {body ? <p className={styles.words}>{body}</p> : null}
      {fee || timeline ? (
        <p>
          <FactLine>{factLine([fee && `Quote: ${fee}`, timeline && `Timeline: ${timeline}`])}</FactLine>
        </p>
      ) : null}
      {brief ? (
        <div className={styles.paper}>
          <ProjectPresentation layoutMode="flow" brief={brief} submitted={id} />
        </div>
      ) : null}
      {status === "sent" ? (
        <div className={styles.answers}>
          <Outcome told={told} />
          <PortalButton primary disabled={busy} onClick={() => answer("accepted")}>
            ACCEPT
          </PortalButton>
          <WordButton disabled={busy} onClick={() => answer("declined")}>
            DECLINE
          </WordButton>
        </div>
      ) : null}
    </BookRow>
  );
}

/** What the House proposes for the member's projects, to be accepted or declined. */
export function HouseProposals() {
  return (
    <div className={styles.view}>
      <BookRows
        records={corporateBooks.proposals}
        read={readProposal}
        what="the House’s proposals"
        empty="NO PROPOSALS FROM THE HOUSE YET"
      >
        {(proposal) => <ProposalRow proposal={proposal} />}
      </BookRows>
    </div>
  );
}
