export interface DocumentRecord {
  name?: string;
  file?: Blob;
  media_type?: string;
  /** The file as a base64 data address, or its base64 text alone. */
  dataUrl?: string;
  data?: string;
}

/** The forms in which a document is handed over for upload. */
export type DocumentPayload = Blob | DocumentRecord;

export interface UploadFile {
  blob: Blob;
  name: string;
  mime: string;
}

const ANY_TYPE = "application/octet-stream";

/** The bytes of a base64 data address. */
export function dataUrlToBlob(dataUrl: string, mime = ANY_TYPE): Blob {
  const letters = atob(dataUrl.slice(dataUrl.lastIndexOf(",") + 1));
  const bytes = new Uint8Array(letters.length);
  for (let at = 0; at < letters.length; at += 1) bytes[at] = letters.charCodeAt(at);
  return new Blob([bytes], { type: mime });
}

const ownName = (blob: Blob) => ("name" in blob && typeof blob.name === "string" ? blob.name : "");

/** Reads a document's bytes, file name and type; `name` and `mime` replace its own. */
export function normalizeDocumentPayload(
  payload: DocumentPayload,
  { name, mime }: { name?: string; mime?: string } = {},
): UploadFile {
  if (payload instanceof Blob) {
    return { blob: payload, name: name || ownName(payload) || "attachment", mime: mime || payload.type || ANY_TYPE };
  }
  const { file, dataUrl, data, media_type } = payload ?? {};
  if (file instanceof Blob) {
    return {
      blob: file,
      name: name || payload.name || ownName(file) || "attachment",
      mime: mime || media_type || file.type || ANY_TYPE,
    };
  }
  const inline = dataUrl || data;
  if (!inline) throw new Error("Unsupported document payload");
  const type = mime || media_type || ANY_TYPE;
  return { blob: dataUrlToBlob(inline, type), name: name || payload.name || "attachment", mime: type };
}
