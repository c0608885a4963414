/*
 * Works out from a loosely shaped listing reply how far its intake is, how that status is worded
 * and which reason goes with it. The status text that deriveIntakeStatus returns can be handed to
 * intakeStatusConfig for a label and tone, and to intakeReason for an explanation. It may be a
 * word outside INTAKE_STATUSES, so both lookups have a fallback. Nothing is kept between calls.
 */
import {
  asList,
  asNumber,
  asRecord,
  asText,
  isGiven,
  isRecord,
  type ReplyRecord,
} from "../../session/requests/replyFields";

/**
 * The literal types make a status added here fail to compile until INTAKE_STATUS_CONFIG has an
 * entry for it. The rules in deriveIntakeStatus get no such check.
 */
export const INTAKE_STATUSES = {
  DRAFT_CREATED: "draft_created",
  MEDIA_PROCESSING: "media_processing",
  READY_FOR_REVIEW: "ready_for_review",
  SUBMITTED: "submitted",
  PARTIALLY_IMPORTED: "partially_imported",
  IMPORT_FAILED: "import_failed",
} as const;
export type IntakeStatus = (typeof INTAKE_STATUSES)[keyof typeof INTAKE_STATUSES];

/** What each is called, on its own and as a badge. */
export const INTAKE_STATUS_CONFIG: Readonly<Record<IntakeStatus, { label: string; badgeLabel: string; tone: string }>> =
  {
    draft_created: { label: "Draft Created", badgeLabel: "DRAFT CREATED", tone: "dim" },
    media_processing: { label: "Media Processing", badgeLabel: "MEDIA PROCESSING", tone: "blue" },
    ready_for_review: { label: "Ready for Review", badgeLabel: "READY FOR REVIEW", tone: "gold" },
    submitted: { label: "Submitted", badgeLabel: "SUBMITTED TO QENT DESK", tone: "green" },
    partially_imported: {
      label: "Partially Imported",
      badgeLabel: "PARTIALLY IMPORTED — MISSING MEDIA",
      tone: "amber",
    },
    import_failed: { label: "Import Failed", badgeLabel: "IMPORT FAILED", tone: "red" },
  };

/**
 * Object.hasOwn keeps inherited names such as "toString" from passing as a status; an unknown word
 * gets the draft wording.
 */
export const intakeStatusConfig = (status: string) =>
  Object.hasOwn(INTAKE_STATUS_CONFIG, status)
    ? INTAKE_STATUS_CONFIG[status as IntakeStatus]
    : INTAKE_STATUS_CONFIG.draft_created;

const LAND_CLASSES = ["permitted_land", "land", "commercial_land", "development_plot"];
const isLand = ({ asset_class, property_type }: ReplyRecord) =>
  LAND_CLASSES.includes(asText(asset_class)) || /land|plot/i.test(asText(property_type));

/** How many photographs it has; undefined when it doesn't say. */
function photoCount(listing: ReplyRecord): number | undefined {
  const { photo_count, photos_imported, photos, images, media } = listing;
  // The first count that is neither undefined nor null wins, so a photo_count of 0 is an answer
  // and photos_imported is not consulted.
  const told = [photo_count, photos_imported, asRecord(listing.media_receipt).stored].find(
    (count) => count !== undefined && count !== null,
  );
  if (told !== undefined) return asNumber(told);
  // An empty array is an answer too and gives 0, which deriveIntakeStatus treats differently from
  // undefined.
  const list = [photos, images].find(Array.isArray);
  if (list) return list.length;
  if (!Array.isArray(media)) return undefined;
  return media.map(asRecord).filter(({ role, doc_type, type }) => [role, doc_type, type].includes("photo")).length;
}

const isImported = ({ source_url, url, import_source, extracted_from, warnings, ingestion_diagnostics }: ReplyRecord) =>
  Boolean(source_url || url || import_source || extracted_from) ||
  asList(warnings).length > 0 ||
  Object.keys(asRecord(ingestion_diagnostics)).length > 0;

/**
 * The two flags are compared strictly, so a listing that leaves them out still counts as wanting
 * photographs.
 */
const wantsNoPhotos = ({ withhold_photos, media_receipt, answers, import_photos }: ReplyRecord) =>
  withhold_photos === true ||
  asRecord(media_receipt).state === "withheld" ||
  asRecord(answers).own_listings === "no" ||
  import_photos === false;

const word = (value: unknown) => asText(value).trim().toLowerCase();

/** How far a listing's intake is. A failure outranks what is under way, and that whatever has been reached before. */
export function deriveIntakeStatus(listing?: unknown): string {
  if (!isRecord(listing)) return INTAKE_STATUSES.DRAFT_CREATED;
  const intake = word(listing.intake_status);
  const media = word(listing.media_status || asRecord(listing.media_receipt).state);
  const status = word(listing.status);
  // Photographs are missing only when the count is exactly 0; undefined means nobody said. An
  // imported flat with photos: [] lacks them, while a plot or a listing that withholds them does
  // not.
  const lacksPhotos = !isLand(listing) && !wantsNoPhotos(listing) && photoCount(listing) === 0 && isImported(listing);
  // The order is the ranking, since the first rule that holds wins: status "submitted" with media
  // "processing" gives media_processing.
  const rules: [IntakeStatus, boolean][] = [
    ["import_failed", status === "failed" || Boolean(listing.error || listing.import_error)],
    ["media_processing", media === "processing" || status === "processing"],
    ["partially_imported", ["blocked_manual_required", "partial", "failed"].includes(media) || lacksPhotos],
    ["submitted", ["submitted", "under_review", "approved", "live"].includes(status)],
    ["ready_for_review", status === "ready_for_review"],
    ["draft_created", status === "draft" || status === "draft_created"],
  ];
  // The stored intake_status counts as proof of its own rule, yet an earlier rule can still
  // overrule it. A stored word that no rule knows is returned as it is, and an empty one becomes a
  // draft.
  return rules.find(([name, holds]) => intake === name || holds)?.[0] ?? (intake || INTAKE_STATUSES.DRAFT_CREATED);
}

const REASONS: Readonly<Record<string, string>> = {
  partially_imported:
    "Source provider protected photos from automated extraction (0 source photos retrieved). Listing property metadata was preserved and queued for Desk review with Missing Media flagged.",
  media_processing: "Source photographs are currently being processed in background...",
  import_failed: "Failed to read property particulars from the specified link.",
};

/** Why it stands so. */
export function intakeReason({ warnings, ingestion_diagnostics, error }: ReplyRecord, status: string): string {
  // What the listing itself says goes before the standard text: first warning, then diagnostic
  // reason, then error.
  const told = [asList(warnings)[0], asRecord(ingestion_diagnostics).reason, error].find(isGiven);
  return told === undefined ? (REASONS[status] ?? "") : String(told);
}
