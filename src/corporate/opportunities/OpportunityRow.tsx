import { type FormEvent, useState } from "react";
import { useKeptText } from "../../session/keptText/useKeptText";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { askHouse } from "../../session/requests/askHouse";
import { failureText } from "../../session/requests/replyFailure";
import { TextField } from "../../ui/fields/Field";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { ErrorStrip, NoticeStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { BookRow } from "../books/BookRows";
import { corporateBooks, dataRooms, OWN_OFFICE } from "../books/corporateBooks";
import { opportunityStatusTone } from "../workspace/books/statusTones";
import styles from "./opportunities.module.css";
import { type CorporateOpportunity, type DataRoomDocument, readRoomDocument } from "./opportunityRecords";

const AMOUNT = "Indication of amount (non-binding)";

interface DataRoomProps {
  opportunityId: string;
  onOpen: (document: DataRoomDocument) => void;
}

function DataRoom({ opportunityId, onOpen }: DataRoomProps) {
  const { answer, error, reload } = useHouseRecords(dataRooms, opportunityId);
  return (
    <>
      <ErrorStrip onRetry={() => void reload()}>{error && "The House could not read its data room."}</ErrorStrip>
      {answer?.map(readRoomDocument).map((document) => (
        <WordButton key={document.id} className={styles.document} onClick={() => onOpen(document)}>
          <DiamondGlyph size={5} />
          {document.name} · OPEN
        </WordButton>
      ))}
    </>
  );
}

interface OpportunityRowProps {
  opportunity: CorporateOpportunity;
  onOpen: DataRoomProps["onOpen"];
}

/** One investment: the way to its data room, what lies in there, and the member's interest in it. */
export function OpportunityRow({ opportunity, onOpen }: OpportunityRowProps) {
  const { id, title, teaser, status, my_access } = opportunity;
  const [amount, setAmount] = useKeptText(`opportunity amount ${id}`);
  const [error, setError] = useState("");
  const [done, setDone] = useState("");
  const row = useFocusKept<HTMLDivElement>(my_access);
  const standing = my_access || status;

  /** Whether the House has taken it. */
  const send = async (action: "access-request" | "eoi", body: object) => {
    setDone("");
    try {
      await askHouse(`/corporate/opportunities/${encodeURIComponent(id)}/${action}`, { body, mayBeEmpty: true });
    } catch (failure) {
      setError(failureText(failure, "Error"));
      return false;
    }
    void corporateBooks.opportunities.refresh(OWN_OFFICE);
    return true;
  };
  const submitInterest = async (event: FormEvent) => {
    event.preventDefault();
    if (!(await send("eoi", { amount_indication: amount }))) return;
    setAmount((now) => (now === amount ? "" : now));
    setDone("The House has your expression of interest.");
  };

  return (
    <BookRow ref={row} title={title} status={standing} tone={opportunityStatusTone(standing)}>
      {teaser ? <p>{teaser}</p> : null}
      <ErrorStrip>{error}</ErrorStrip>
      {status === "published" && !my_access ? (
        <PortalButton small className={styles.ask} onClick={() => void send("access-request", {})}>
          REQUEST DOSSIER ACCESS
        </PortalButton>
      ) : null}
      {my_access === "granted" ? (
        <>
          <DataRoom opportunityId={id} onOpen={onOpen} />
          <form className={styles.interest} onSubmit={(event) => void submitInterest(event)}>
            <TextField
              label={AMOUNT}
              labelHidden
              placeholder={AMOUNT}
              autoComplete="off"
              value={amount}
              onChange={({ target }) => setAmount(target.value)}
            />
            <PortalButton type="submit">SUBMIT EOI</PortalButton>
          </form>
          <NoticeStrip>{done}</NoticeStrip>
        </>
      ) : null}
    </BookRow>
  );
}
