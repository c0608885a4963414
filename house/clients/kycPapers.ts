/*
 * Keeps the papers that prove who a client is and judges whether they suffice. The Desk verifies
 * or rejects a paper, and the member is told either way. Readiness is computed from the stored
 * papers at each reading, so an expiry date that passes takes effect without any change to the
 * record.
 */
import { asText } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { movesOf } from "../moves";
import { type Notification, tell } from "../notifications/notifications";
import type { House } from "../sessions";
import type { Store } from "../store";

/** A paper that proves who a buyer is. It is a document of their Vault. */
export interface KycPaper {
  doc_kind: string;
  /**
   * The id of the document in the Vault, which is not the id of this paper.
   */
  node_id: string;
  label: string;
  document_number: string | null;
  issued_date: string | null;
  expiry_date: string | null;
  status: "pending" | "verified" | "rejected";
  review_note?: string;
}

export const kycPapers = jsonRecords<KycPaper>("paper");

/**
 * Days are compared as text, which works because year, month and day stand in that order with
 * fixed widths. A paper is still valid on its expiry day itself, and one without a date does not
 * expire.
 */
export const hasExpired = ({ expiry_date }: KycPaper) =>
  expiry_date !== null && expiry_date < new Date().toISOString().slice(0, 10);

/** Whether a member's papers suffice for signing a contract; a firm needs one more. */
export function readinessOf(store: Store, seat: Pick<Seat, "account_id" | "org_id">, asFirm = seat.org_id !== "") {
  const papers = kycPapers.of(store, seat);
  const needed = ["passport", "proof_of_address", ...(asFirm ? ["corporate_kyc"] : [])];
  // Several papers of one kind may be filed and the best one counts: verified, then pending, then
  // expired. With an expired paper and a new pending one the kind is "pending". A rejected paper
  // that has not expired counts for nothing, so alone it leaves the kind "missing".
  const states = needed.map((kind) => {
    const filed = papers.filter(({ doc_kind }) => doc_kind === kind);
    if (filed.some((paper) => paper.status === "verified" && !hasExpired(paper))) return "verified";
    if (filed.some((paper) => paper.status === "pending" && !hasExpired(paper))) return "pending";
    return filed.some(hasExpired) ? "expired" : "missing";
  });
  const kinds = (state: (typeof states)[number]) => needed.filter((_, index) => states[index] === state);
  return {
    ready: kinds("verified").length === needed.length,
    missing_mandatory: kinds("missing"),
    expired_kinds: kinds("expired"),
    pending_kinds: kinds("pending"),
  };
}

/**
 * The fixed fields come after the news and win over it. The entity_id is that of the document, not
 * of the paper.
 */
const tellOfPaper = (
  house: House,
  { account_id, node_id }: Kept<KycPaper>,
  news: Pick<Notification, "title" | "body" | "event_type"> & Partial<Notification>,
) =>
  tell(house, account_id, {
    ...news,
    category: "compliance_admin",
    target_panel_id: "account",
    entity_type: "client_kyc_document",
    entity_id: node_id,
  });

/**
 * A rejected paper can still be verified and a verified one rejected, so neither decision is
 * final.
 */
export const kycPaperMoves = movesOf({
  path: "papers",
  title: "Identity papers",
  records: kycPapers,
  entry: ({ doc_kind, label, document_number, expiry_date, review_note = "" }) => ({
    title: label,
    line: doc_kind,
    facts: { number: document_number ?? "", expires: expiry_date ?? "", note: review_note },
  }),
  moves: {
    verify: {
      from: ["pending", "rejected"],
      to: "verified",
      effect: (house, paper) =>
        tellOfPaper(house, paper, {
          title: "Your paper is verified",
          body: paper.label,
          event_type: "kyc.verified",
        }),
    },
    reject: {
      from: ["pending", "verified"],
      to: "rejected",
      asks: { note: "What is wrong with it" },
      // The note is stored for the member's list and also joined to the label in the notice, as in
      // "Passport: The street is missing." Without a note the label stands alone.
      effect: (house, paper, given) => {
        const review_note = asText(given.note).trim();
        kycPapers.change(house.store, paper.id, { review_note });
        tellOfPaper(house, paper, {
          title: "Please file another paper",
          body: [paper.label, review_note].filter(Boolean).join(": "),
          event_type: "kyc.rejected",
          action_required: true,
        });
      },
    },
  },
});
