import { asText, isRecord } from "../../session/requests/replyFields";
import { asId, asTrue, listOf, maybeText, record } from "../../session/requests/replyRecords";

/** The kinds of papers that the House keeps of a buyer, in the order of the choice. */
export const KYC_DOCUMENT_KINDS: Readonly<Record<string, string>> = {
  passport: "Passport",
  emirates_id: "Emirates ID",
  visa: "Visa",
  proof_of_address: "Proof of Address",
  proof_of_funds: "Proof of Funds",
  corporate_kyc: "Corporate KYC",
  other: "Other",
};

/** What a chooser for such papers offers. */
export const KYC_ACCEPT_TYPES = ".pdf,.jpg,.jpeg,.png,.webp,.heic,.heif,.avif,image/heic,image/heif,image/avif";

export const kycKindLabel = (kind: string): string =>
  (Object.hasOwn(KYC_DOCUMENT_KINDS, kind) && KYC_DOCUMENT_KINDS[kind]) || (kind || "document").replaceAll("_", " ");

const readKycItem = record({
  id: asId,
  doc_kind: asText,
  /** "verified", "rejected" or "expired"; anything else waits for the House. */
  status: (value, { effective_status }) => asText(effective_status) || asText(value) || "pending",
  is_expired: asTrue,
  document_number: maybeText,
  expiry_date: maybeText,
  review_note: maybeText,
});
export type KycItem = ReturnType<typeof readKycItem>;

const readReadiness = record({
  /** Complete and valid for signing a contract. */
  ready: asTrue,
  missing_mandatory: listOf(asText),
  expired_kinds: listOf(asText),
  pending_kinds: listOf(asText),
});
type KycReadiness = ReturnType<typeof readReadiness>;

export const maybeReadiness = (value: unknown): KycReadiness | null => (isRecord(value) ? readReadiness(value) : null);

export const readKycFile = record({ items: listOf(readKycItem), readiness: maybeReadiness });
export type KycDocumentFile = ReturnType<typeof readKycFile>;

/** How a paper stands, with a tone of `StatusChip`. */
export function kycItemStatus({ status, is_expired }: KycItem): { label: string; tone: string } {
  if (is_expired || status === "expired") return { label: "Expired", tone: "red" };
  if (status === "verified") return { label: "Verified", tone: "green" };
  return status === "rejected" ? { label: "Rejected", tone: "red" } : { label: "Pending Review", tone: "amber" };
}

/** What still stands between a buyer and a signature. */
export function kycReadinessLines(readiness: KycReadiness | null | undefined): string[] {
  if (!readiness || readiness.ready) return [];
  const lines = [
    [readiness.missing_mandatory, "missing"],
    [readiness.expired_kinds, "expired"],
    [readiness.pending_kinds, "pending review"],
  ] as const;
  return lines
    .filter(([kinds]) => kinds.length > 0)
    .map(([kinds, is]) => `${kinds.map(kycKindLabel).join(" / ")} ${is}`);
}

/** What a buyer still owes the House of papers, a line for each. */
export function listKycGaps(file: KycDocumentFile | null | undefined): string[] {
  if (!file) return [];
  const { items, readiness } = file;
  /** A paper of its kind that was filed in its place holds, or is being read. */
  const isReplaced = (refused: KycItem) =>
    items.some(
      ({ doc_kind, status, is_expired }) =>
        doc_kind === refused.doc_kind && !is_expired && status !== "expired" && status !== "rejected",
    );
  const refused = items.filter((item) => item.status === "rejected" && !isReplaced(item));
  // The House may call missing what it has sent back.
  const missing = (readiness?.missing_mandatory ?? []).filter(
    (kind) => !refused.some((item) => item.doc_kind === kind),
  );
  return [
    ...missing.map((kind) => `${kycKindLabel(kind)} — not yet uploaded`),
    ...(readiness?.expired_kinds ?? []).map((kind) => `${kycKindLabel(kind)} — expired, upload a current copy`),
    ...refused.map(
      ({ doc_kind, review_note }) =>
        `${kycKindLabel(doc_kind)} — rejected${review_note ? `: ${review_note}` : ", upload a corrected copy"}`,
    ),
  ];
}
