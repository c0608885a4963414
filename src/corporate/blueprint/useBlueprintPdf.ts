import { useRef } from "react";
import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { exportChatServer, exportFailureText } from "../../chat/exports/transcriptDownloads";
import { useAction } from "../../session/actions/useAction";
import { getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { saveFile } from "../../ui/files/saveFile";
import { fetchBlueprintPdfBlob, type PdfFile } from "../export/blueprintPdf";
import { briefToMarkdown } from "../export/briefToMarkdown";
import { usePdfPreview } from "../export/usePdfPreview";

interface PrintedBlueprint {
  brief: CorporateBrief;
  /** Printed beside the title. */
  status: string;
}

interface BlueprintPdfInputs extends PrintedBlueprint {
  draftId: string | null | undefined;
}

/** The blueprint on screen as a PDF: to look at, and to save. */
export function useBlueprintPdf({ brief, status, draftId }: BlueprintPdfInputs) {
  const { preview, show, close } = usePdfPreview();
  const { run, told } = useAction();
  /** The last one that came, with the blueprint that it shows: after a correction it is out of date. */
  const printed = useRef<PrintedBlueprint & { file: PdfFile }>(null);

  const print = async (disposition: "inline" | "attachment"): Promise<PdfFile> => {
    const file = await fetchBlueprintPdfBlob({ brief, draftId, status, disposition });
    printed.current = { brief, status, file };
    return file;
  };
  const look = () =>
    void show(
      { title: brief.title || "Project Blueprint", statusLabel: status },
      () => print("inline"),
      "Could not generate PDF preview.",
    );
  const save = () =>
    run(async () => {
      const last = printed.current;
      const isCurrent = last?.brief === brief && last.status === status;
      try {
        const { blob, filename } = isCurrent ? last.file : await print("attachment");
        saveFile(blob, filename);
      } catch {
        // The words alone are better than nothing.
        const rows = [{ who: "desk", user: false, text: briefToMarkdown(brief) }];
        const title = brief.title || "Project blueprint";
        await exportChatServer(API_BASE_URL, getStoredToken(), "pdf", rows, { title });
      }
      return undefined;
    }, exportFailureText);
  return { preview, close, look, save, told };
}
