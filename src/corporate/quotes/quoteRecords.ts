import { askHouse } from "../../session/askHouse";
import { type HouseRecords, houseRecords } from "../../session/houseRecords";
import { asNumber, asText, firstPresent, isRecord, type ReplyRecord } from "../../session/replyFields";
import { asCount, asId, listOf, record } from "../../session/replyRecords";
import { humanizeStatus, type StatusLabel } from "../../ui/statusLabels";

const asCurrency = (value: unknown) => asText(value) || "AED";

/** Money is in hundredths of the currency. */
const readQuote = record({
  id: asId,
  title: asText,
  /** "sent" awaits the member's answer; "accepted", "declined". */
  status: asText,
  currency: asCurrency,
  line_items: listOf(record({ description: asText, amount_minor: asCount })),
  subtotal_minor: asNumber,
  tax_minor: (_value, given) => asCount(firstPresent(given, "vat_minor", "tax_minor")),
  tax_label: asText,
  total_minor: asCount,
  /** "full_advance", else by milestones. */
  terms: asText,
  schedule: listOf(record({ label: asText, amount_minor: asCount })),
  /** The accepted agreement can be read. */
  accepted_pdf_node_id: asId,
  /** All that the House has sent of it, to be printed. */
  whole: (_value, given): ReplyRecord => given,
});
export type CorporateQuote = ReturnType<typeof readQuote>;

const readPayment = record({
  id: asId,
  quote_id: asId,
  sequence: asCount,
  label: asText,
  currency: asCurrency,
  amount_minor: asCount,
  paid_minor: asCount,
  /** "claimed" is a transfer that the member has reported and the House hasn't seen yet. */
  status: asText,
  invoice_id: asId,
});
export type PaymentTranche = ReturnType<typeof readPayment>;

/** The signed-in member's lists have one key. */
export const OWN_QUOTES = "own";

const listAt = <Entry>(name: string, read: (value: unknown) => Entry): HouseRecords<readonly Entry[]> =>
  houseRecords(async (_own, signal): Promise<readonly Entry[]> => {
    const reply = await askHouse(`/corporate/${name}`, { signal });
    // What can't be read is not the same as none.
    if (!isRecord(reply)) throw new Error();
    return listOf(read)(reply[name], reply);
  });

/** The House's formal quotations to the member. */
export const corporateQuotes = listAt("quotes", readQuote);
/** What is to be paid for them, of all quotations. */
export const corporatePayments = listAt("payments", readPayment);

const TONES: ReadonlyMap<string, string> = new Map([
  ["paid", "green"],
  ["due", "gold"],
  ["claimed", "amber"],
]);

/** How a tranche stands, in a word. */
export const paymentStatus = (status: string): StatusLabel => ({
  label: humanizeStatus(status),
  tone: TONES.get(status) ?? "dim",
});
