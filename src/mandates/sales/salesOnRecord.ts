import { asList, asRecord, asText, firstId, type ReplyRecord } from "../../session/requests/replyFields";
import { mandateState, type RecordedMandate, recordedIn } from "../records/recordedMandates";
import { deedNumber, hasSaleWording } from "./disposalIntent";
import { haveTwoAddresses, isSameHome, mayBeSameHome, soldIn } from "./homeNames";
import { saleFacts } from "./toldOfSale";

/** What tells a home that is for sale from any other: its papers in the vault, its title deed's number, its address. */
export interface SoldHome {
  papers?: readonly string[];
  deedRef?: string;
  /** With the names of a sale. */
  address?: object;
}

/** The papers that went with a sale. */
export const papersOf = ({ deed_node_id, doc_node_ids }: ReplyRecord): string[] =>
  [deed_node_id, ...asList(doc_node_ids)].map((id) => firstId({ id }, "id")).filter(Boolean);

/** Those that haven't ended: a home that was withdrawn can be given again. */
export const goingOn = (rows: readonly ReplyRecord[] = []) =>
  rows.filter((row) => row.active !== false && mandateState("disposal", row) !== "withdrawn");

/** What a home has in common with a sale; of their deeds nothing is known until both have a number. */
function inCommon({ record }: RecordedMandate, { papers = [], deedRef }: SoldHome) {
  const own = papersOf(record);
  const [known, deed] = [deedNumber(record.title_deed_ref), deedNumber(deedRef)];
  return { hasPaper: papers.some((id) => own.includes(id)), isOneDeed: known && deed ? known === deed : undefined };
}

/** The sale that a home was given for: it has the number of its deed and one of its papers. */
export const saleOf = (rows: readonly ReplyRecord[] = [], home: SoldHome) =>
  recordedIn(rows).find((sale) => {
    const { hasPaper, isOneDeed } = inCommon(sale, home);
    return hasPaper && isOneDeed;
  });

/** One that is likely to be of the same home: that may stop the member, and never tells them that something is done. */
export const likelySaleOf = (rows: readonly ReplyRecord[] | undefined, home: SoldHome) =>
  recordedIn(goingOn(rows)).find((sale) => {
    const { hasPaper, isOneDeed } = inCommon(sale, home);
    const address = asRecord(home.address);
    // Papers of several homes may have gone with one of them.
    return isOneDeed ?? ((hasPaper && !haveTwoAddresses(sale.record, address)) || isSameHome(sale.record, address));
  });

/** The sale that a member orders again, by the door of its home. "My flat in Acacia Rise" may be another one there. */
export const saleOrderedAgain = (rows: readonly ReplyRecord[] | undefined, text = "") =>
  hasSaleWording(text)
    ? recordedIn(goingOn(rows)).find(({ record }) => isSameHome(record, saleFacts(text), soldIn(text)))
    : undefined;

/** What a member should know who gives a home for sale: for all that is told of it, it may be one that is on record. */
export function knownThere(rows: readonly ReplyRecord[] | undefined, home: ReplyRecord): string {
  const sale = recordedIn(goingOn(rows)).find(({ record }) => mayBeSameHome(record, home));
  if (!sale) return "";
  const { building, community, unit_no } = sale.record;
  return onSaleAlready(sale, [asText(building) || asText(community), asText(unit_no)].filter(Boolean).join(" "));
}

export const onSaleAlready = ({ id }: Pick<RecordedMandate, "id">, home = "this property") =>
  `The House has ${home} on record for sale already, as ${id}.`;
export const likelyOnSale = (sale: RecordedMandate) =>
  `${onSaleAlready(sale)} To sell another one, take out this one’s documents, deed reference and unit.`;

/** A home can be given for sale by several cards and forms. Only that of the same key is the same submission. */
export function refuseSecondSale(rows: readonly ReplyRecord[] = [], submission: ReplyRecord): void {
  const others = rows.filter(({ dedup_key }) => !dedup_key || dedup_key !== submission.dedup_key);
  const known = likelySaleOf(others, {
    papers: papersOf(submission),
    deedRef: asText(submission.title_deed_ref),
    address: submission,
  });
  if (known) throw new Error(likelyOnSale(known));
}
