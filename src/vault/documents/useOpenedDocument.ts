import { useEffect, useState } from "react";
import { readFileText } from "../../ui/files/readFileText";
import { docExtension, documentErrorText, SERVER_PREVIEW_IMAGE_EXTS, VIEWER_IMAGE_MIME_TYPES } from "./documentFormat";
import type { DocumentMeta, DocumentPreview } from "./documentRecords";
import type { DocApi } from "./documentsClient";

/** A document's content, as the viewer can show it. */
export interface OpenedContent {
  mime: string;
  size: number;
  extension: string;
  /** Of a text document. */
  text?: string;
  pdf?: Blob;
  /** Where the bytes of any other are in this page; it goes with the viewer. */
  address?: string;
}

interface OpenedDocument {
  id: string;
  meta?: DocumentMeta;
  content?: OpenedContent;
  preview?: DocumentPreview;
  error?: string;
}

const isShownByBrowsers = (mime: string) => /^(image|video|audio)\//.test(mime);

/** Browsers go by the type of the bytes; a picture without one would stay empty. */
function typedContent(bytes: Blob, extension: string): Blob {
  const mime = (bytes.type.split(";")[0] ?? "").trim().toLowerCase();
  const isUnknown = mime === "" || mime === "application/octet-stream";
  const known = isUnknown && Object.hasOwn(VIEWER_IMAGE_MIME_TYPES, extension) && VIEWER_IMAGE_MIME_TYPES[extension];
  return known ? bytes.slice(0, bytes.size, known) : bytes.slice(0, bytes.size, mime);
}

/** Reads a document's record and content. What comes for an earlier one is dropped, and its bytes are let go. */
export function useOpenedDocument(id: string, api: DocApi): OpenedDocument {
  const [opened, setOpened] = useState<OpenedDocument>({ id });

  useEffect(() => {
    let isCurrent = true;
    let address = "";
    const add = (found: Omit<OpenedDocument, "id">) => {
      if (isCurrent) setOpened((before) => ({ ...(before.id === id ? before : null), ...found, id }));
    };
    const read = async () => {
      const meta = await api.meta(id);
      add({ meta });
      const extension = docExtension(meta);
      const preview = SERVER_PREVIEW_IMAGE_EXTS.includes(extension);
      const bytes = typedContent(await api.contentBlob(id, preview ? { preview } : undefined), extension);
      const content = { mime: bytes.type, size: bytes.size, extension };
      if (content.mime.startsWith("text/")) return add({ content: { ...content, text: await readFileText(bytes) } });
      if (content.mime === "application/pdf") return add({ content: { ...content, pdf: bytes } });
      if (!isCurrent) return;
      address = URL.createObjectURL(bytes);
      add({ content: { ...content, address } });
      if (isShownByBrowsers(content.mime)) return;
      // A format without a preview is told as such; a failed one no worse.
      const made = await api.preview(id).catch(() => null);
      if (made && made.kind !== "none") add({ preview: made });
    };
    setOpened({ id });
    read().catch((failure) => add({ error: documentErrorText(failure) }));
    return () => {
      isCurrent = false;
      if (address) URL.revokeObjectURL(address);
    };
  }, [id, api]);

  return opened.id === id ? opened : { id };
}
