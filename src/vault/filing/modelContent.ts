import type { ChatAttachment } from "../attachmentRecords";

/** One piece of a message to the model. */
export type UserContentBlock =
  | { type: "text"; text: string }
  | { type: "image" | "document"; source: { type: "base64"; media_type: string; data: string } };

/** What the model gets: the text alone, or the pictures and PDFs that it can see and then the text. */
export function buildUserContent(text: string, attachments: readonly ChatAttachment[]): string | UserContentBlock[] {
  const blocks = attachments.flatMap(({ kind, dataUrl = "", media_type = "" }): UserContentBlock[] => {
    const comma = dataUrl.indexOf(",");
    if ((kind !== "image" && kind !== "pdf") || comma < 0) return [];
    const data = dataUrl.slice(comma + 1);
    return kind === "image"
      ? [{ type: "image", source: { type: "base64", media_type, data } }]
      : [{ type: "document", source: { type: "base64", media_type: "application/pdf", data } }];
  });
  return blocks.length ? [...blocks, { type: "text", text: text || "Review the attached." }] : text;
}
