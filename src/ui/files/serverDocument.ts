import { openFile } from "./openFile";
import { saveFile } from "./saveFile";

export interface HandedDocument {
  contentType: string;
  fileName: string;
}

/** The file name of a Content-Disposition header; its extended form, which can hold any letter, wins over the plain one. */
export function fileNameFrom(disposition: string | null | undefined, fallback = "document"): string {
  const header = disposition ?? "";
  const extended = /filename\*\s*=\s*[^';]*'[^';]*'([^;]*)/i.exec(header)?.[1];
  if (extended) {
    try {
      return decodeURIComponent(extended.trim().replace(/^"|"$/g, ""));
    } catch {
      // Escapes that are no text; the plain form may still hold a name.
    }
  }
  return /filename\s*=\s*"?([^";]*)/i.exec(header)?.[1]?.trim() || fallback;
}

/** Performs a request and hands its document to the member: saved, or shown where that is safe. */
export async function openServerDocument(request: () => Promise<Response>, download = false): Promise<HandedDocument> {
  const reply = await request();
  if (!reply.ok) throw new Error(`the document could not be opened (HTTP ${reply.status})`);
  const contentType = reply.headers.get("content-type") || "application/octet-stream";
  const fileName = fileNameFrom(reply.headers.get("content-disposition"));
  const content = new Blob([await reply.arrayBuffer()], { type: contentType });
  if (download) saveFile(content, fileName);
  else openFile(content, fileName);
  return { contentType, fileName };
}
