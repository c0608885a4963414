import { asNumber, asText, type ReplyRecord } from "../../session/requests/replyFields";
import type { DocumentMeta } from "../../vault/documents/documentRecords";
import {
  type ClientDisposalRecord,
  disposalTitle,
  isPlot,
  plotText,
  type SettledTitle,
  titleCaption,
} from "./holdingRows";

/** What was told of one of a sale's papers; nothing for one that couldn't be read. */
export type PaperFacts = Pick<DocumentMeta, "name" | "title" | "ext" | "doc_type">;

/** What the study of a plot reads besides, as the House tells it. */
const PLOT_FACTS = [
  "land_assessment",
  "emirate_or_region",
  "plot_no",
  "tenure",
  "encumbrances",
  "zoning",
  "permitted_use",
  "gfa_sqft",
  "far",
  "height_allowance",
  "permit_no",
  "permit_authority",
  "permit_expiry",
  "infrastructure_status",
  "construction_cost_per_sqft_aed",
  "timeline_months",
];

/** A plot has facts of its own, and no bedrooms. */
const plotOf = ({ given }: SettledTitle | ClientDisposalRecord, price: unknown): ReplyRecord => ({
  asset_class: "land",
  plot_sqft: given.size_sqft || undefined,
  beds: undefined,
  baths: undefined,
  ask_price: price,
  ...Object.fromEntries(PLOT_FACTS.map((fact) => [fact, given[fact]])),
  zoning: asText(given.zoning).replaceAll("_", " ") || undefined,
});

const common = ({ id, given }: SettledTitle | ClientDisposalRecord): ReplyRecord => ({
  id,
  ref: id,
  building: given.building ?? "",
  community: given.community ?? "",
  beds: given.beds,
  baths: given.baths,
  size_sqft: given.size_sqft,
  lat: given.lat,
  lng: given.lng,
  institutional_intel: given.institutional_intel,
  hero_media_node_id: given.hero_media_node_id,
});

/** A settled home as the dossier of any property reads it. */
export function titleDossier(title: SettledTitle): ReplyRecord {
  const price = title.given.agreed_price ?? title.given.price;
  return {
    ...common(title),
    title: titleCaption(title),
    project: title.project,
    unit_no: title.unit_no,
    unit_type: title.unit_type || title.asset_class || "UNIT",
    price,
    price_label: "AGREED PRICE",
    tenure: "Ready",
    status: "signed",
    stewardship_only: true,
    stewardship_label: "SETTLED TITLE",
    representation_headline: "Settled title recorded with Zorv Qent — single point of contact",
    ...(isPlot(title) && plotOf(title, price)),
  };
}

export function disposalDossier(
  sale: ClientDisposalRecord,
  papers: readonly string[],
  facts: Readonly<Record<string, PaperFacts>>,
): ReplyRecord {
  const { given, status, house_figure_aed, expectation_aed } = sale;
  const isLand = isPlot(sale);
  const isListed = status === "listed";
  // Buyers read what is asked for it, not what the House holds it to be worth.
  const asking = isListed ? asNumber(given.asking_price_aed) : undefined;
  const price = asking ?? house_figure_aed ?? expectation_aed;
  return {
    ...common(sale),
    title: disposalTitle(sale),
    unit_no: isLand ? plotText(sale) : sale.unit_no,
    unit_type: isLand ? "PLOT" : sale.asset_class || "UNIT",
    price,
    asking_price: asking,
    price_label: isListed ? "LISTED FIGURE" : house_figure_aed === undefined ? "YOUR EXPECTATION" : "HOUSE FIGURE",
    tenure: "Client Disposal",
    status,
    ...(isListed
      ? {}
      : {
          stewardship_only: true,
          stewardship_label: "HOUSE STEWARDSHIP",
          representation_headline: "Submitted to the Zorv Qent Private Desk — single point of contact",
        }),
    tenancy: given.tenancy ?? "",
    notes: given.notes ?? "",
    ...(isLand && { ...plotOf(sale, price), title_deed_no: deedReference(sale) }),
    documents: papers.map((id, at) => ({
      id,
      name: facts[id]?.name || facts[id]?.title || `Filed Attachment ${at + 1}`,
      ext: (facts[id]?.ext ?? "").toLowerCase(),
      doc_type: facts[id]?.doc_type || "vault_attachment",
    })),
  };
}

const DEED_STATES: Readonly<Record<string, { tone: string; label: string; isRequested?: true }>> = {
  verified: { tone: "green", label: "DEED VERIFIED" },
  pending_verification: { tone: "gold", label: "PENDING DESK VERIFICATION" },
  reupload_requested: { tone: "amber", label: "RE-UPLOAD REQUESTED", isRequested: true },
  rejected: { tone: "red", label: "DEED REJECTED", isRequested: true },
};
const NO_DEED = { tone: "dim", label: "DEED NOT UPLOADED", isRequested: true } as const;

/** How far the Desk is with the sale's title deed. */
export const deedState = ({
  deed_verification_status: status,
}: Pick<ClientDisposalRecord, "deed_verification_status">): (typeof DEED_STATES)[string] =>
  DEED_STATES[status.trim().toLowerCase()] ?? NO_DEED;

/** The deed's reference, once it is known. */
export const deedReference = ({ title_deed_ref }: ClientDisposalRecord): string => {
  const reference = title_deed_ref.trim();
  return reference.startsWith("PENDING:") ? "" : reference;
};

/** The deed as a line of facts names it: by its reference, else while the Desk is reading it. */
export function deedLine(sale: ClientDisposalRecord): string {
  const reference = deedReference(sale);
  if (reference) return `title ${reference}`;
  return deedState(sale) === DEED_STATES.pending_verification ? "title deed pending verification" : "";
}
