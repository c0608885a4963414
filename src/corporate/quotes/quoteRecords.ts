import { asNumber, asText, firstPresent, type ReplyRecord } from "../../session/requests/replyFields";
import { asCount, asId, listOf, record } from "../../session/requests/replyRecords";
import { humanizeStatus, type StatusLabel } from "../../ui/records/statusLabels";

/** Money is in hundredths of the currency. */
export const readQuote = record({
  id: asId,
  title: asText,
  /** "sent" awaits the member's answer; "accepted", "declined". */
  status: asText,
  currency: (value) => asText(value) || "AED",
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

export const readPayment = record({
  id: asId,
  quote_id: asId,
  sequence: asCount,
  label: asText,
  amount_minor: asCount,
  paid_minor: asCount,
  /** "claimed" is a transfer that the member has reported and the House hasn't seen yet. */
  status: asText,
  invoice_id: asId,
});
export type PaymentTranche = ReturnType<typeof readPayment>;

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
