/*
 * Lets a member list and file identity papers. Filing checks the kind first and the document next,
 * then stores a pending paper that points to that document. The list adds to each paper whether it
 * has expired, worked out at the time of reading, and the readiness of the papers as a whole.
 */
import { asText } from "../../src/session/requests/replyFields";
import { askedDay } from "../askedDay";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { requireOwnDocument } from "../vault/documents";
import { hasExpired, kycPapers, readinessOf } from "./kycPapers";

const kinds = ["passport", "emirates_id", "visa", "proof_of_address", "proof_of_funds", "corporate_kyc", "other"];

/** The papers that prove who a client is, filed once for every purchase. */
export const kycPaperRoutes: Routes = ({ members }, { store }) => {
  // An expired paper keeps its stored status, for instance "verified", beside an effective_status
  // of "expired". The account_id is taken out of the reply.
  members.get("/client/kyc-documents", ({ seat }) => ({
    items: kycPapers.of(store, seat).map(({ account_id: _account, ...paper }) => ({
      ...paper,
      is_expired: hasExpired(paper),
      effective_status: hasExpired(paper) ? "expired" : paper.status,
    })),
    readiness: readinessOf(store, seat),
  }));

  members.post("/client/kyc-documents", ({ seat, given }) => {
    const doc_kind = asText(given.doc_kind);
    if (!kinds.includes(doc_kind)) throw new Refusal(400, "Say which kind of paper it is.");
    // Throws unless the document is the member's own, so it must come before the paper is created.
    const { id, name } = requireOwnDocument(store, seat, asText(given.node_id));
    // An empty label falls back to the document's name and an empty number becomes null. The
    // status is set here and not read from the request, so a member cannot file a verified paper.
    const { id: paper } = kycPapers.create(store, {
      account_id: seat.account_id,
      doc_kind,
      node_id: id,
      label: asText(given.label).trim() || name,
      document_number: asText(given.document_number).trim() || null,
      issued_date: askedDay(given.issued_date),
      expiry_date: askedDay(given.expiry_date),
      status: "pending",
    });
    return { id: paper };
  });
};
