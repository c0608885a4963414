import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { failureText, replyFailureText } from "../../session/requests/replyFailure";
import { asList, asRecord, asText, firstId, firstText, type ReplyRecord } from "../../session/requests/replyFields";
import { getStoredToken } from "../../session/sessionStore";
import {
  type ChatAttachment,
  MAX_FILING_FILES,
  MAX_FILING_LINKS,
  type PropertyPack,
  type VaultArchiveCounts,
  type VaultArchiveManifest,
  type VaultArchiveMember,
} from "../attachmentRecords";
import { isPictureName } from "../fileNames";
import { filedAttachmentReceipt, markAttachmentFiled } from "../upload/attachmentUpload";
import { normalizeDocumentPayload } from "../upload/documentPayload";
import { isFiledMember, readArchiveManifest, readPropertyPack, sendFolder } from "../upload/folderArchive";
import { sendToVault, type VaultDocument } from "../upload/sendToVault";
import { sendForm } from "../upload/workspaceUpload";
import { tellVaultFiled } from "../vaultNews";
import { endsInOneOf, isArchiveFile } from "./fileKinds";
import { homeOfPaper, type ListingPrefill, prefillFromFields } from "./propertyPack";

export interface FiledDocument {
  kind: "doc";
  ok: true;
  name: string;
  id: string;
  is_image: boolean;
  folder_id: string | null;
  ocr_queued: boolean;
  /** Text read from the document at upload. */
  excerpt: string;
  property_pack?: PropertyPack;
}

export interface FiledArchive {
  kind: "zip" | "folder";
  ok: true;
  name: string;
  folder_id: string | null;
  members: VaultArchiveMember[];
  counts: VaultArchiveCounts;
  vault_ids: string[];
  property_pack: PropertyPack | null;
}

export interface FiledPage {
  kind: "link";
  ok: true;
  name: string;
  url: string;
  id: string;
  /** Facts of a listing, read from the page. */
  fields: ReplyRecord;
  /** Names of the facts that were read with doubt. */
  uncertain: string[];
  rungs_used: unknown[];
}

export interface UnfiledItem {
  kind: "doc" | "zip" | "folder" | "link";
  ok: false;
  name: string;
  /** Shown to the member. */
  error: string;
  url?: string;
  status?: string;
}

/** What became of one attachment or link of a message. */
export type FiledItem = FiledDocument | FiledArchive | FiledPage | UnfiledItem;

/** A document of the vault, with what the House has read in it of a home. */
export interface FiledPaper {
  id: string;
  name: string;
  home?: ReplyRecord;
}

/** What became of everything that a message carried. */
export interface FilingResult {
  filed: FiledItem[];
  /** Every document that the vault holds now because of the message. */
  docs: FiledPaper[];
  prefill: ListingPrefill | null;
  /** Who sees it: only the member, or their firm, too. */
  visibility?: "private" | "firm";
}

export interface TurnToFile {
  apiBase: string;
  /** Without it each request goes out with the session of its time. */
  token?: string;
  /** Without it the House decides who sees what is filed. */
  visibility?: "private" | "firm";
  attachments?: readonly ChatAttachment[];
  links?: readonly string[];
  /** The pages of links that are filed already, and of those that this turn files. */
  pages?: Map<string, FiledPage>;
  signal?: AbortSignal;
}

const mayHoldFacts = (name: string) => isPictureName(name) || endsInOneOf(name, ["tif", "tiff", "pdf"]);

type Vault = Pick<TurnToFile, "apiBase" | "token" | "signal" | "visibility">;

const notFiled = (status: number) => `the House could not file it (${status})`;

/** Sends one file and answers with what the House says of it. */
export async function postVaultUpload(vault: Vault, path: string, file: Blob, name: string): Promise<ReplyRecord> {
  const form = new FormData();
  form.set("file", file, name);
  if (vault.visibility) form.set("visibility", vault.visibility);
  return asRecord(await askHouse(path, { ...vault, body: form, otherwise: notFiled, mayBeEmpty: true }));
}

/** Sends the files of a folder that was kept for this message. */
export function uploadFolderToWorkspace(
  { apiBase, token = getStoredToken(), signal, visibility }: Vault,
  { name, entries = [] }: ChatAttachment,
): Promise<VaultArchiveManifest> {
  const folder = {
    entries,
    folderName: name || "Uploaded Folder",
    visibility,
    refused: "the House could not file the folder",
  };
  return sendFolder(folder, (path, form) => sendForm(path, form, { apiBase, token, options: { signal } }));
}

/** What the House reads about a property from a filed document; null when it can't tell. */
export async function fetchListingFacts(vault: Vault, id: string): Promise<ReplyRecord | null> {
  try {
    return asRecord(await askHouse(`/documents/${encodeURIComponent(id)}/listing-facts?wait=8`, vault));
  } catch {
    return null;
  }
}

function kindOf({
  kind,
  name,
  media_type,
  file,
  filed,
  preUploadedManifest,
}: ChatAttachment): "doc" | "zip" | "folder" {
  if (preUploadedManifest) return preUploadedManifest.kind === "folder" ? "folder" : "zip";
  if (kind === "folder") return "folder";
  const isArchive = kind === "file" && isArchiveFile({ name, type: media_type || file?.type || "" });
  return isArchive && !filed ? "zip" : "doc";
}

async function fileArchive(vault: Vault, attachment: ChatAttachment, kind: "zip" | "folder"): Promise<FiledArchive> {
  let manifest = attachment.preUploadedManifest;
  if (!manifest && kind === "folder") manifest = await uploadFolderToWorkspace(vault, attachment);
  if (!manifest) {
    const { blob } = normalizeDocumentPayload(attachment);
    const reply = await postVaultUpload(vault, "/workspace/upload-zip", blob, attachment.name || "archive.zip");
    manifest = readArchiveManifest(reply, "zip", attachment.name);
    tellVaultFiled();
  }
  const {
    folder_name,
    zip_name,
    folder_id = null,
    members = [],
    counts = {},
    vault_ids = [],
    property_pack,
  } = manifest;
  if (!folder_id && !members.length && !vault_ids.length) throw new Error("not filed");
  attachment.preUploadedManifest = manifest;
  const name = folder_name || zip_name || attachment.name;
  return { kind, name, ok: true, folder_id, members, counts, vault_ids, property_pack: property_pack ?? null };
}

async function fileDocument(vault: Vault, attachment: ChatAttachment): Promise<FiledDocument> {
  const { reply, sent } = await uploadDocument(vault, attachment);
  const { id } = reply;
  const name = asText(reply.name) || sent;
  const mediaType = attachment.media_type || attachment.file?.type || asText(reply.mime);
  return markAttachmentFiled(attachment, {
    kind: "doc",
    name,
    ok: true,
    id,
    folder_id: firstId(reply, "folder_id") || null,
    ocr_queued: reply.ocr_queued === undefined ? true : Boolean(reply.ocr_queued),
    excerpt: reply.excerpt,
    is_image: attachment.kind === "image" || isPictureName(name) || mediaType.startsWith("image/"),
  });
}

async function uploadDocument(
  vault: Vault,
  attachment: ChatAttachment,
): Promise<{ reply: VaultDocument; sent: string }> {
  const filed = filedAttachmentReceipt(attachment);
  if (filed?.id) return { reply: { ...filed, id: filed.id }, sent: filed.name };
  const { blob, name } = normalizeDocumentPayload(attachment);
  const words = { otherwise: notFiled, unconfirmed: "not filed" };
  return { reply: await sendToVault(blob, { ...vault, ...words, name }), sent: name };
}

/** The property material that a single document is. A picture may always serve a listing, whatever it shows. */
function packOfDocument({ id, is_image }: FiledDocument, facts: ReplyRecord | null): PropertyPack | undefined {
  if (!facts?.is_property_related && !is_image) return undefined;
  const reported = facts?.is_property_related ? null : readPropertyPack(facts?.property_pack);
  return (
    reported ?? {
      is_property_related: Boolean(facts?.is_property_related),
      is_property_media: is_image,
      file_count: 1,
      image_count: is_image ? 1 : 0,
      detected_facts: asRecord(facts?.detected_facts),
      fields: {},
      units: [],
      media_vault_ids: [id],
      all_vault_ids: [id],
    }
  );
}

/** Asks for a page to be filed; a refusal has a record too. */
async function requestImport(vault: Vault, link: string): Promise<{ reply: ReplyRecord; status: number }> {
  const body = { url: link, ...(vault.visibility && { visibility: vault.visibility }) };
  try {
    const reply = await askHouse("/workspace/import-url", { ...vault, body, mayBeEmpty: true });
    return { reply: asRecord(reply), status: 200 };
  } catch (failure) {
    if (!(failure instanceof HouseRefusal) || !failure.status) throw failure;
    return { reply: failure.reply, status: failure.status };
  }
}

async function importPage(vault: Vault, link: string): Promise<FiledPage | UnfiledItem> {
  const { reply, status } = await requestImport(vault, link);
  const url = firstText(reply, "url", "canonical_url") || link;
  const unfiled = (error: string): UnfiledItem => ({
    kind: "link",
    name: firstText(reply, "title", "canonical_url", "url") || link,
    url,
    ok: false,
    status: asText(reply.status) || "not_filed",
    error,
  });
  if (status !== 200 || reply.ok === false) {
    const members = ["detail", "detail.detail", "error", "error.detail"];
    return unfiled(replyFailureText(reply, `the page could not be read (${status})`, members).trim());
  }
  const id = firstId(reply, "id", "vault_id", "node_id", "doc_id");
  if (!id) return unfiled("not read");
  tellVaultFiled();
  return {
    kind: "link",
    name: firstText(reply, "title", "name", "canonical_url", "url") || link,
    url,
    ok: true,
    id,
    fields: asRecord(reply.fields),
    uncertain: asList(reply.uncertain).map(asText).filter(Boolean),
    rungs_used: asList(reply.rungs_used),
  };
}

/** The papers of a folder. What the House tells of several at once may be of several homes. */
async function papersIn(vault: Vault, { members, property_pack }: FiledArchive): Promise<FiledPaper[]> {
  const papers = members
    .filter(isFiledMember)
    .flatMap(({ vault_id: id, name }): FiledPaper[] => (id ? [{ id, name }] : []));
  const written = papers.filter(({ name }) => !isPictureName(name)).slice(0, MAX_FILING_FILES);
  const [first] = written.length > 0 ? written : papers;
  if (first && written.length < 2) first.home = homeOfPaper(property_pack?.detected_facts ?? {});
  else if (property_pack?.is_property_related) {
    const read = async (paper: FiledPaper) => {
      paper.home = homeOfPaper(asRecord((await fetchListingFacts(vault, paper.id))?.detected_facts));
    };
    await Promise.all(written.map(read));
  }
  return papers;
}

/** Files one attachment and adds what became of it to the result; throws when it could not be filed. */
async function fileAttachment(
  vault: Vault,
  attachment: ChatAttachment,
  kind: "doc" | "zip" | "folder",
  result: FilingResult,
): Promise<void> {
  if (kind !== "doc") {
    const item = await fileArchive(vault, attachment, kind);
    result.filed.push(item);
    result.docs.push(...(await papersIn(vault, item)));
    result.prefill ??= prefillFromFields(item.property_pack?.detected_facts ?? {});
    return;
  }
  const item = await fileDocument(vault, attachment);
  result.filed.push(item);
  const paper: FiledPaper = { id: item.id, name: item.name };
  result.docs.push(paper);
  const facts = mayHoldFacts(item.name) && !vault.signal?.aborted ? await fetchListingFacts(vault, item.id) : null;
  item.property_pack = packOfDocument(item, facts);
  if (!facts?.is_property_related) return;
  paper.home = homeOfPaper(asRecord(facts.detected_facts));
  result.prefill ??= prefillFromFields(asRecord(facts.detected_facts));
}

/** Files one link's page, likewise. */
async function filePage(
  vault: Vault,
  link: string,
  pages: Map<string, FiledPage>,
  result: FilingResult,
): Promise<void> {
  const item = pages.get(link) ?? (await importPage(vault, link));
  result.filed.push(item);
  if (!item.ok) return;
  pages.set(link, item);
  result.docs.push({ id: item.id, name: item.name, home: homeOfPaper(item.fields) });
  result.prefill ??= prefillFromFields(item.fields);
}

const MOST_LEFT_NAMED = 12;

/** The links beyond those that one message files. */
function leftLinks(links: readonly string[]): UnfiledItem {
  const others = links.length - MOST_LEFT_NAMED;
  return {
    kind: "link",
    ok: false,
    name: links.slice(0, MOST_LEFT_NAMED).join(", ") + (others > 0 ? ` and ${others} more` : ""),
    error: `one message files ${MAX_FILING_LINKS} links — send the others with your next one`,
  };
}

/**
 * Puts what a message carries into the member's vault, one item after the other, and reports every one of them. It
 * never fails; once the signal is aborted it returns what it has. What is filed is marked, and never filed again.
 */
export async function fileTurnToVault({
  attachments = [],
  links = [],
  pages = new Map(),
  ...vault
}: TurnToFile): Promise<FilingResult> {
  const { visibility } = vault;
  const result: FilingResult = { filed: [], docs: [], prefill: null, ...(visibility && { visibility }) };
  for (const attachment of attachments) {
    if (vault.signal?.aborted) return result;
    const kind = kindOf(attachment);
    try {
      await fileAttachment(vault, attachment, kind, result);
    } catch (failure) {
      if (vault.signal?.aborted) return result;
      result.filed.push({ kind, name: attachment.name, ok: false, error: failureText(failure, "not filed") });
    }
  }
  for (const link of links.slice(0, MAX_FILING_LINKS)) {
    if (vault.signal?.aborted) return result;
    try {
      await filePage(vault, link, pages, result);
    } catch (failure) {
      if (vault.signal?.aborted) return result;
      result.filed.push({ kind: "link", name: link, url: link, ok: false, error: failureText(failure, "not read") });
    }
  }
  if (links.length > MAX_FILING_LINKS) result.filed.push(leftLinks(links.slice(MAX_FILING_LINKS)));
  return result;
}
