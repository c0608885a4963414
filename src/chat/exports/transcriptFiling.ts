import { askHouse } from "../../session/requests/askHouse";
import { asRecord, type ReplyRecord } from "../../session/requests/replyFields";
import type { SaveFormat } from "../../vault/documents/vaultSaving";
import { type ChatExportRow, plainTranscript } from "./chatTranscript";
import { type TranscriptOptions, transcriptHTML } from "./transcriptHtml";

/** The transcript in one of the forms that the vault files. */
export function chatContent(format: SaveFormat, rows: readonly ChatExportRow[], options?: TranscriptOptions): string {
  if (format === "html") return transcriptHTML(rows, options);
  if (format === "md") return rows.map(({ who, text }) => `### ${who}\n\n${text}`).join("\n\n");
  return plainTranscript(rows);
}

interface FilingOptions extends TranscriptOptions {
  /** The folder. */
  parentId?: string;
  /** Who files it. */
  by?: string;
}

/** Files the transcript in the vault and hands back the vault's record. */
export async function saveChatToVault(
  apiBase: string,
  token: string,
  rows: readonly ChatExportRow[],
  { parentId = "F-deals", by = "Desk", title }: FilingOptions = {},
): Promise<ReplyRecord> {
  const time = new Date().toISOString().slice(0, 19).replaceAll(":", "-");
  const form = new FormData();
  form.append("parent_id", parentId);
  const page = new Blob([transcriptHTML(rows, { title })], { type: "text/html" });
  form.append("file", page, `chat-transcript-${time}.html`);
  form.append("by_who", by);
  form.append("title", title ?? "Chat transcript");
  form.append("doc_type", "chat_transcript");
  const otherwise = (status: number) => `vault save failed (${status})`;
  return asRecord(await askHouse("/vault/upload", { apiBase, token, body: form, otherwise }));
}
