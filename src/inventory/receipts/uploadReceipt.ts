import { asNumber, asRecord, asText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";

const STAGE_SENTENCES = {
  uploading: "Upload is being received.",
  upload_failed: "Upload failed.",
  processing: "Files received; inventory is processing.",
  ready: "Inventory ready.",
  needs_attention: "Upload needs attention.",
  failed: "Inventory processing failed.",
} as const;
type UploadStage = keyof typeof STAGE_SENTENCES;

const FILE_STORAGE_STATES = ["stored", "failed", "rejected", "pending"] as const;
type StorageState = (typeof FILE_STORAGE_STATES)[number];

export type FileReceipt = ReplyRecord & { storage_state: StorageState };

/** What the House has of an upload. Whatever else it says is kept. */
export type UploadReceipt = ReplyRecord & { id: string; stage: UploadStage; files: FileReceipt[] };

/** One or several uploads of an import that is under way. */
export interface UploadProgress {
  id?: string;
  stage?: string;
  /** Takes the place of the summary. */
  message?: string;
  bundles?: readonly ReplyRecord[];
}

/** How a file stands that doesn't say so itself. */
export const storageStateOf = ({ storage_state, node_id }: ReplyRecord): string =>
  String(storage_state || (node_id ? "stored" : "pending"));

/** The files of a receipt; undefined when it names none, not even that there are none. */
export const filesOf = ({ files, file_receipts }: ReplyRecord): ReplyRecord[] | undefined =>
  [files, file_receipts].find((list) => Array.isArray(list))?.map(asRecord);

/** The receipt of a reply. One that can't be trusted fails in words for the member, and never passes for a good one. */
export function normalizeUploadReceipt(reply: unknown): UploadReceipt {
  const given = asRecord(reply);
  const receipt = given.receipt ? asRecord(given.receipt) : given;
  const id = asText(receipt.id);
  if (!id) throw new Error("The server did not return an upload receipt.");
  const stage = asText(receipt.stage || receipt.status);
  if (!Object.hasOwn(STAGE_SENTENCES, stage)) {
    throw new Error("The upload receipt has an unknown state. Reopen its status before continuing.");
  }
  const files = filesOf(receipt);
  if (!files) throw new Error("The upload receipt did not include its files.");
  return {
    ...receipt,
    id,
    stage: stage as UploadStage,
    files: files.map((file) => {
      const state = FILE_STORAGE_STATES.find((each) => each === storageStateOf(file));
      if (!state) throw new Error("A file receipt has an unknown storage state.");
      return { ...file, storage_state: state };
    }),
  };
}

/** The same in a sentence. */
export function uploadReceiptSentence(reply: unknown): string {
  const { stage, detail, files } = normalizeUploadReceipt(reply);
  const counts = FILE_STORAGE_STATES.map((state) => [
    files.filter(({ storage_state }) => storage_state === state).length,
    state,
  ]).filter(([count]) => count);
  const told = counts.map((count) => count.join(" ")).join(", ");
  return [STAGE_SENTENCES[stage], asText(detail), told ? `Files: ${told}.` : "No files in this receipt."]
    .filter(Boolean)
    .join(" ");
}

const READING_STATES = ["queued", "running", "ready", "needs_review", "failed", "skipped", "not_requested"];

/** How far the reading of an upload's documents is; "" when nothing is said of it. */
export function documentReading({ intelligence, stage, status }: ReplyRecord): string {
  if (!isRecord(intelligence)) return "";
  const count = (state: string) => asNumber(intelligence[state]) ?? 0;
  const told = READING_STATES.filter((state) => count(state) > 0).map(
    (state) => `${count(state)} ${state.replaceAll("_", " ")}`,
  );
  const goesOn = (stage || status) === "ready" && count("queued") + count("running") > 0;
  return `Document AI: ${told.join(" · ") || "No documents to read"}${
    goesOn ? ". Inventory is ready; document reading is still in progress." : ""
  }`;
}
