import { createHash } from "node:crypto";
import sharp from "sharp";
import { findSeat, type Seat } from "../accounts";
import { jsonRecords } from "../jsonRecords";
import { type AgreementBody, agreementPdf, type Signature } from "../membership/agreements/agreementPdf";
import type { Store } from "../store";
import { fileDocument, findDocument } from "./documents";
import { readBytes } from "./fileBytes";

/** A paper that the House writes about a deal. It is printed from this record whenever someone opens it. */
export interface DealPaper {
  title: string;
  reference: string;
  version: string;
  body: AgreementBody;
  signatures: PaperSignature[];
  /** The document that it is the signing certificate of. */
  certifies?: string;
}

export interface PaperSignature extends Signature {
  /** The file with what its signatory drew; without one their name stands as they typed it. */
  drawing?: string;
  /** Whoever it is for doesn't see this side's own hand. */
  isWithheld?: true;
}

const dealPapers = jsonRecords<DealPaper>("deal_paper");
const prefix = "deal ";
const paperOf = (store: Store, fileId: string) =>
  fileId.startsWith(prefix) ? dealPapers.find(store, fileId.slice(prefix.length)) : undefined;
const hashOf = (bytes: string | Uint8Array) => createHash("sha256").update(bytes).digest("hex");

/** The ink of a signature is light, for the terminal is dark; on paper it has to be dark. */
async function darkInk(drawing: Buffer): Promise<Uint8Array> {
  const strokes = sharp(drawing).ensureAlpha();
  const { width, height } = await strokes.metadata();
  const alpha = await strokes.extractChannel("alpha").toBuffer();
  return sharp({ create: { width, height, channels: 3, background: "#211f1a" } })
    .joinChannel(alpha)
    .png()
    .toBuffer();
}

/** Files a paper in a client's Vault and tells its document's id. */
export function fileDealPaper(
  store: Store,
  accountId: string,
  paper: DealPaper,
  name: string,
  visibility: "private" | "released" = "private",
): string {
  const owner: Seat | undefined = findSeat(store, accountId);
  const { id } = dealPapers.create(store, { ...paper, account_id: accountId });
  const { preamble, clauses } = paper.body;
  return fileDocument(store, owner, {
    file_id: prefix + id,
    folder_id: "F-deals",
    name,
    title: paper.title,
    mime: "application/pdf",
    size: 0,
    visibility,
    doc_type: "deal_paper",
    doc_status: paper.signatures.length > 0 ? "executed" : "issued",
    uploaded_by: "Zorv Qent",
    words: [paper.title, preamble, ...clauses.map(({ heading, body }) => `${heading}: ${body}`)].join("\n"),
  }).id;
}

/** The bytes of a Vault file that is such a paper; undefined for any other. */
export async function dealPaperBytes(store: Store, fileId: string): Promise<Buffer | undefined> {
  const paper = paperOf(store, fileId);
  if (!paper) return undefined;
  const { title, reference, version, body, signatures, certifies, created_at } = paper;
  const signed = signatures.map(async ({ drawing, isWithheld, ...signature }) => ({
    ...signature,
    hand: drawing ? await darkInk(readBytes(store, drawing)) : isWithheld ? undefined : signature.name,
  }));
  const printed = await agreementPdf({
    title,
    documentId: reference,
    version,
    contentHash: (certifies && (await digestOf(store, certifies))) || hashOf(JSON.stringify(body)),
    body,
    // The same paper is the same file however often it is opened: its digest is told before it is signed.
    printedAt: created_at,
    signatures: await Promise.all(signed),
  });
  return Buffer.from(printed);
}

const digests = new Map<string, string>();

/** The SHA-256 digest of such a document as it opens; undefined for any other. */
export async function digestOf(store: Store, documentId: string): Promise<string | undefined> {
  const fileId = findDocument(store, documentId)?.file_id ?? "";
  const key = `${fileId} ${paperOf(store, fileId)?.created_at}`;
  const bytes = digests.has(key) ? undefined : await dealPaperBytes(store, fileId);
  if (bytes) digests.set(key, hashOf(bytes));
  return digests.get(key);
}
