/*
 * Shows one investment and lets the member ask for access or state an amount. What is offered
 * follows from the record: a request while it is "published" and `my_access` is empty, the data
 * room and the amount once access is "granted". Both actions go through `act`, which reads the
 * list of opportunities again, so the row changes by what the House says and not by a guess made
 * here. The typed amount is kept under a key of its own and cleared after a successful sending.
 */
import type { FormEvent } from "react";
import { Outcome } from "../../session/actions/Outcome";
import { readAgainAfter } from "../../session/actions/readAgainAfter";
import { sendOnce } from "../../session/actions/sendOnce";
import { useAction } from "../../session/actions/useAction";
import { useKeptText } from "../../session/keptText/useKeptText";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { askHouse } from "../../session/requests/askHouse";
import { TextField } from "../../ui/fields/Field";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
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

/**
 * The row mounts this once access is "granted", so the documents of other opportunities are never
 * requested from here. Until there is an answer no document is listed; a failed read gets a strip
 * with a retry of its own, apart from the list's.
 */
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
  // The id keeps the amounts of several rows apart. The same key names the sending in `sendOnce`,
  // so an uncertain try for one opportunity doesn't hold back another's.
  const amountKey = `opportunity amount ${id}`;
  const [amount, setAmount, clearAmount] = useKeptText(amountKey);
  const { run, busy, told } = useAction();
  // A change of access takes the pressed button away; tied to `my_access`, the row keeps the focus
  // that would be lost with it.
  const row = useFocusKept<HTMLDivElement>(my_access);
  // The member's own access goes before the general status: "published" with "in_review" shows as
  // in review, and "closed" shows where access is empty.
  const standing = my_access || status;

  // The id is encoded, since it becomes one segment of the path. An empty reply counts as success
  // for both actions.
  const ask = (action: "access-request" | "eoi", body: object) =>
    askHouse(`/corporate/opportunities/${encodeURIComponent(id)}/${action}`, { body, mayBeEmpty: true });
  // The reading again belongs to the action, so `busy` still holds the buttons while the list is
  // refreshed.
  const act = (send: () => Promise<string>) =>
    run(() => readAgainAfter(send, () => corporateBooks.opportunities.refresh(OWN_OFFICE)), "Error");
  const requestAccess = () =>
    act(async () => {
      // The reply isn't used: the new standing comes with the list that `act` reads again. The
      // empty text leaves it to the row's status to tell the member.
      await ask("access-request", {});
      return "";
    });
  const submitInterest = (event: FormEvent) => {
    // Keeps the browser from submitting the form itself and loading the page anew.
    event.preventDefault();
    // The second half of a double press finds the field empty.
    if (told.done && !amount) return;
    act(async () => {
      // The House shows nobody what it was told before.
      await sendOnce(amountKey, amount, { send: () => ask("eoi", { amount_indication: amount }) });
      // Reached only if `sendOnce` hasn't thrown, so a refused or uncertain amount stays in the
      // field for another try.
      clearAmount();
      return "The House has your expression of interest.";
    });
  };

  return (
    <BookRow ref={row} title={title} status={standing} tone={opportunityStatusTone(standing)}>
      {teaser ? <p>{teaser}</p> : null}
      {status === "published" && !my_access ? (
        <PortalButton small disabled={busy} className={styles.ask} onClick={requestAccess}>
          REQUEST DOSSIER ACCESS
        </PortalButton>
      ) : null}
      {my_access === "granted" ? (
        <>
          <DataRoom opportunityId={id} onOpen={onOpen} />
          <form className={styles.interest} onSubmit={submitInterest}>
            <TextField
              label={AMOUNT}
              labelHidden
              placeholder={AMOUNT}
              autoComplete="off"
              value={amount}
              onChange={({ target }) => setAmount(target.value)}
            />
            <PortalButton type="submit" disabled={busy}>
              SUBMIT EOI
            </PortalButton>
          </form>
        </>
      ) : null}
      <Outcome told={told} />
    </BookRow>
  );
}
