import {
  asList,
  asNumber,
  asRecord,
  asText,
  firstId,
  firstText,
  type ReplyRecord,
} from "../../session/requests/replyFields";
import { isPictureName } from "../../vault/fileNames";

export const LAND_EVIDENCE_CATEGORIES = [
  { key: "title_deed", label: "Title Deed" },
  { key: "affection_plan", label: "Affection Plan or Site Plan" },
  { key: "construction_permit", label: "Construction Permit" },
  { key: "zoning_approval", label: "Zoning or Land-Use Approval" },
  { key: "plot_survey", label: "Plot Survey" },
  { key: "ownership_authorization", label: "Ownership or Authorization Documentation" },
  { key: "cost_schedule", label: "Cost Schedule or Feasibility Supporting Evidence" },
  { key: "other_supporting", label: "Other Supporting Documents" },
] as const;

/** What a category is called; other lists of documents have their own, such as "market_report". */
export const categoryLabel = (category: string): string =>
  LAND_EVIDENCE_CATEGORIES.find(({ key }) => key === category)?.label ?? category.replaceAll("_", " ");

/** A paper that is to prove something about a plot. */
export interface LandEvidenceFile {
  id: string;
  /** Only of a file from the device. */
  file?: File;
  name: string;
  /** In bytes; 0 when it isn't known. */
  size: number;
  /** A key of `LAND_EVIDENCE_CATEGORIES`, or "". */
  category: string;
  status: "Uploading" | "Ready" | "Archive Extracted" | "Failed";
  progress: number;
  /** Where it lies in the vault, once it does. */
  node_id?: string;
  isZip?: boolean;
  isZipMember?: boolean;
  isVault?: boolean;
  /** Of a document in the vault. */
  previewUrl?: string;
  /** Why it didn't arrive. */
  error?: string;
}

type Evidence = readonly LandEvidenceFile[];

/** Browsers keep the better keys from pages that aren't served securely. */
export const newKey = (kind: string): string =>
  typeof crypto.randomUUID === "function"
    ? crypto.randomUUID()
    : `${kind}-${Date.now()}-${Math.random().toString(36).slice(2)}`;

const isCategory = (text: string) => LAND_EVIDENCE_CATEGORIES.some(({ key }) => key === text);

/** What the vault holds a paper to be. Of a picture it can only guess, so there the member says it. */
function knownCategory({ category }: ReplyRecord, name: string): string {
  const text = asText(category);
  return isCategory(text) && !isPictureName(name) ? text : "";
}

/** The same for a paper that has just arrived; "other" is no finding. */
const proposedCategory = (document: ReplyRecord, name: string): string =>
  knownCategory(document, name).replace("other_supporting", "");

const LARGEST_ARCHIVE = 25 * 1024 * 1024;
const isArchive = ({ name }: File) => name.toLowerCase().endsWith(".zip");

/** Why a file isn't taken; "" when it is. */
export const refusalOf = (file: File): string =>
  isArchive(file) && file.size > LARGEST_ARCHIVE ? `ZIP Archive "${file.name}" exceeds 25MB limit.` : "";

export const stagedFile = (file: File): LandEvidenceFile => ({
  id: newKey("doc"),
  file,
  name: file.name.normalize(),
  size: file.size,
  category: "",
  status: "Uploading",
  progress: 10,
  isZip: isArchive(file),
});

/** The form that a staged file travels in. */
export function evidenceForm({ file, name, category }: LandEvidenceFile, listingId = ""): FormData {
  const form = new FormData();
  if (file) form.set("files", file, name);
  if (listingId && !listingId.startsWith("draft-")) form.set("listing_id", listingId);
  if (category) form.set("category", category);
  form.set("role", category || "auto");
  return form;
}

/** The documents that a reply names, or is. */
function documentsIn(reply: unknown): ReplyRecord[] {
  const given = asRecord(reply);
  const list = [reply, given.nodes, given.documents, given.files].find(Array.isArray);
  if (list) return asList(list).map(asRecord);
  return firstId(given, "node_id", "id") ? [given] : [];
}

const extracted = (archive: LandEvidenceFile, document: ReplyRecord, at: number): LandEvidenceFile => {
  const node_id = firstId(document, "node_id", "id") || undefined;
  const name = asText(document.name);
  return {
    id: node_id ?? `${archive.id}-${at}`,
    node_id,
    name: name || `Extracted Document ${at + 1}`,
    size: asNumber(document.size) ?? 0,
    category: proposedCategory(document, name),
    status: "Archive Extracted",
    progress: 100,
    isZipMember: true,
  };
};

/** A staged file as it stands once it has arrived: an archive gives way to what was in it. */
export function arrivedEvidence(item: LandEvidenceFile, reply: unknown): LandEvidenceFile[] {
  const documents = documentsIn(reply);
  if (item.isZip && documents.length > 0) return documents.map((document, at) => extracted(item, document, at));
  const [document = {}] = documents;
  return [
    {
      ...item,
      node_id: firstId(document, "node_id", "id") || undefined,
      // What the member has chosen meanwhile stays.
      category: item.category || proposedCategory(document, item.name),
      status: item.isZip ? "Archive Extracted" : "Ready",
      progress: 100,
    },
  ];
}

export const failedEvidence = (item: LandEvidenceFile, error: string): LandEvidenceFile => ({
  ...item,
  status: "Failed",
  progress: 0,
  node_id: undefined,
  error,
});

/** The list with one item replaced; as it is when that was removed meanwhile. */
export const withEvidence = (
  items: Evidence,
  id: string,
  replace: (item: LandEvidenceFile) => LandEvidenceFile[],
): LandEvidenceFile[] => items.flatMap((item) => (item.id === id ? replace(item) : [item]));

/** Whether a paper is there to be sent. */
export const isUsable = ({ node_id, status }: LandEvidenceFile): boolean =>
  Boolean(node_id) && status !== "Uploading" && status !== "Failed";

const vaultId = (document: ReplyRecord) => firstId(document, "id", "node_id", "file_id");
export const vaultName = (document: ReplyRecord): string =>
  firstText(document, "name", "title", "filename") || vaultId(document);

/** A listing's photographs prove nothing about a plot. */
function isPhoto(document: ReplyRecord): boolean {
  const kind = firstText(document, "doc_type", "type", "role").toLowerCase();
  const name = firstText(document, "name", "title", "filename").toLowerCase();
  return (
    ["photo", "image"].includes(kind) ||
    /^agl-.*-photo-/.test(name) ||
    (isPictureName(name) && /photo|listing/.test(name))
  );
}

/** What of a vault can be evidence. */
export function eligibleVaultDocuments(reply: unknown): ReplyRecord[] {
  const { nodes, documents, files } = asRecord(reply);
  return asList([reply, nodes, documents, files].find(Array.isArray))
    .map(asRecord)
    .filter((document) => document.kind !== "folder" && !isPhoto(document));
}

export const isAttached = (items: Evidence, document: ReplyRecord): boolean => {
  const id = vaultId(document);
  return items.some((item) => item.id === id || item.node_id === id);
};

/** The list with a document of the vault, once. */
export function withVaultDocument(items: Evidence, document: ReplyRecord): Evidence {
  const id = vaultId(document);
  if (!id || isAttached(items, document)) return items;
  const name = firstText(document, "name", "title", "filename") || `Vault Doc ${id}`;
  return [
    ...items,
    {
      id,
      node_id: id,
      name,
      size: asNumber(document.size) ?? asNumber(document.bytes) ?? 0,
      category: knownCategory(document, name),
      status: "Ready",
      progress: 100,
      previewUrl: firstText(document, "url", "download_url") || undefined,
      isVault: true,
    },
  ];
}
