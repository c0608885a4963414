import { formatFileSize } from "../../ui/formats/fileSize";
import type { ChatAttachment } from "../../vault/attachmentRecords";

/** A file's size in a few letters; empty when it isn't known. */
export function formatByteSize(bytes: number | null | undefined): string {
  return formatFileSize(bytes, 1);
}

const KIND_LABELS = new Map([
  ["pdf", "PDF"],
  ["image", "IMG"],
  ["folder", "FOLDER"],
]);

const NAME_LABELS: readonly [RegExp, string][] = [
  [/\.zip$/i, "ZIP"],
  [/\.(xlsx?|csv)$/i, "SHEET"],
  [/\.(mp3|wav|m4a|aac|ogg|flac)$/i, "AUDIO"],
  [/\.(mp4|mov|webm)$/i, "VIDEO"],
];

/** What an attachment is, in one word. */
export function attachmentKindLabel(attachment: Pick<ChatAttachment, "kind" | "name"> | null | undefined): string {
  if (!attachment) return "DOC";
  const byName = () => NAME_LABELS.find(([ending]) => ending.test(attachment.name))?.[1];
  return KIND_LABELS.get(attachment.kind) ?? byName() ?? "DOC";
}
