import { findSeatByCode, type Seat } from "../accounts";
import { type KycPaper, kycPapers } from "../clients/kycPapers";
import { standingOf } from "../homes/listings";
import { isoIn, type Store } from "../store";
import { paperFile } from "../vault/printedPapers";
import { enquiries } from "./enquiries";
import { confirmViewing, readWindow, viewings } from "./viewings";

const dayIn = (days: number) => isoIn(days * 24 * 60).slice(0, 10);

type Draft = [paper: string, kind: string, number: string | null, validDays: number];

const laylasPapers: readonly Draft[] = [
  ["trade-licence-haddad-family-office.pdf", "corporate_kyc", "CN-404118", 269],
  ["electricity-bill-lakeside-sector-7.pdf", "proof_of_address", null, -10],
];
const danielsPapers: readonly Draft[] = [
  ["passport-daniel-okafor.pdf", "passport", "B50218834", 1870],
  ["tenancy-contract-harbour-steps-1406.pdf", "proof_of_address", null, 305],
];

function filePapers(store: Store, { account_id }: Seat, drafts: readonly Draft[]): void {
  for (const [name, doc_kind, document_number, validDays] of drafts) {
    const filed = store.first<{ id: string }>("select id from documents where file_id = ?", paperFile({ name }));
    if (!filed) continue;
    const paper: KycPaper = {
      doc_kind,
      node_id: filed.id,
      label: name,
      document_number,
      issued_date: null,
      expiry_date: dayIn(validDays),
      status: "verified",
    };
    kycPapers.create(store, { ...paper, account_id });
  }
}

/** What two clients have under way with the House: an answer, a viewing to confirm, and their papers. */
export function seedHomeRequests(store: Store): void {
  const [layla, daniel] = ["ZQ-LAYLA-FAMILY", "ZQ-DANIEL-CREEK"].map((code) => findSeatByCode(store, code));
  if (!layla || !daniel) return;
  filePapers(store, layla, laylasPapers);
  filePapers(store, daniel, danielsPapers);

  const { account_id } = layla;
  enquiries.create(store, {
    account_id,
    ref: standingOf(store, "ZQ-2104").id,
    note: "[PROPERTY ENQUIRY] Does the beach belong to the house?",
    status: "closed",
    house_reply: "It does, up to the tide line. The neighbours have a right of way along the water.",
    created_at: isoIn(-4 * 24 * 60),
  });
  const [asked, proposed] = [readWindow(`${dayIn(3)}T10:00`), readWindow(`${dayIn(4)}T16:00`)];
  viewings.create(store, {
    id: "VW-1001",
    account_id,
    ref: standingOf(store, "ZQ-2115").id,
    status: "pending_confirmation",
    viewing_format: "in_person",
    notes: "Two cars, please tell the gate.",
    idempotency_key: "",
    requested_start_at: asked.start,
    requested_end_at: asked.end,
    proposed_start_at: proposed.start,
    proposed_end_at: proposed.end,
    proposed_by_role: "house",
    house_note: "The owners are at home that morning. Would the next afternoon suit you?",
    created_at: isoIn(-24 * 60),
  });
  const agreed = readWindow(`${dayIn(8)}T16:00`);
  const confirmed = viewings.create(store, {
    account_id,
    ref: standingOf(store, "ZQ-2109").id,
    status: "accepted",
    viewing_format: "in_person",
    notes: "",
    idempotency_key: "",
    requested_start_at: agreed.start,
    requested_end_at: agreed.end,
    created_at: isoIn(-2 * 24 * 60),
  });
  confirmViewing(store, confirmed, agreed);
}
