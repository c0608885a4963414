import { useCallback, useState } from "react";
import { failureText } from "../../session/requests/replyFailure";
import type { PdfFile } from "./blueprintPdf";

/** What the dialog says of a PDF, before it is there too. */
export interface PdfTitles {
  title: string;
  statusLabel: string;
}

interface PdfPreview extends PdfTitles, Partial<PdfFile> {
  open: boolean;
  loading: boolean;
  error: string;
}

const CLOSED: PdfPreview = { open: false, loading: false, error: "", title: "", statusLabel: "" };

/** Fills `CorporatePdfPreviewModal`. Only the PDF that was asked for last is ever shown, under its own title. */
export function usePdfPreview() {
  const [preview, setPreview] = useState(CLOSED);

  const show = useCallback(
    async (titles: PdfTitles, read: () => Promise<PdfFile>, otherwise: string): Promise<void> => {
      const asked = { ...CLOSED, ...titles, open: true, loading: true };
      setPreview(asked);
      const found = await read().catch((failure: unknown) => ({ error: failureText(failure, otherwise) }));
      setPreview((now) => (now === asked ? { ...asked, loading: false, ...found } : now));
    },
    [],
  );
  const close = useCallback(() => setPreview(CLOSED), []);

  return { preview, show, close };
}
