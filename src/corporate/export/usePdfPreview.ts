import { useCallback, useState } from "react";
import { failureText } from "../../session/requests/replyFailure";
import { useLatestReply } from "../../ui/timing/useLatestReply";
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
  const begin = useLatestReply();

  const show = useCallback(
    async (titles: PdfTitles, read: () => Promise<PdfFile>, otherwise: string): Promise<void> => {
      const isNewest = begin();
      const asked = { ...CLOSED, ...titles, open: true };
      setPreview({ ...asked, loading: true });
      const found = await read().catch((failure: unknown) => ({ error: failureText(failure, otherwise) }));
      if (isNewest()) setPreview({ ...asked, ...found });
    },
    [begin],
  );
  const close = useCallback(() => {
    begin();
    setPreview(CLOSED);
  }, [begin]);

  return { preview, show, close };
}
