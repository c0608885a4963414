import type { CorporateBook } from "../../chat/corporatePrompts/corporateBookContext";
import { askHouse } from "../../session/askHouse";
import { houseRecords } from "../../session/houseRecords";
import { asList, asRecord, isRecord, type ReplyRecord } from "../../session/replyFields";

/** The signed-in member's lists have one key. */
export const OWN_OFFICE = "own";

/** Its rows are whole, for each screen reads other members of them. */
const listOfOffice = (name: string) =>
  houseRecords(async (_own, signal): Promise<readonly ReplyRecord[]> => {
    const reply = await askHouse(`/corporate/${name}`, { signal });
    // What can't be read is not the same as none.
    if (!isRecord(reply)) throw new Error();
    return asList(reply[name]).map(asRecord);
  });

/** What the Private Office has under way for the member: screens and replies read the same. */
export const corporateBooks = {
  /** All that the member has begun or submitted. */
  mandates: listOfOffice("mandates"),
  proposals: listOfOffice("proposals"),
  quotes: listOfOffice("quotes"),
  /** What is to be paid, of all quotations. */
  payments: listOfOffice("payments"),
  projects: listOfOffice("projects"),
};

/** Has all of it read and kept up to date until the returned function is called. */
export function followCorporateBooks(): () => void {
  const stops = Object.values(corporateBooks).map((records) => records.follow(OWN_OFFICE, () => {}));
  return () => {
    for (const stop of stops) stop();
  };
}

/** All of it as far as it is known, for a reply to be grounded in. */
export function knownCorporateBook(): CorporateBook {
  const known = Object.entries(corporateBooks).map(([name, records]) => [name, records.known(OWN_OFFICE).answer]);
  return Object.fromEntries(known);
}
