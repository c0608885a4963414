import { fetchFromHouse, HouseRefusal } from "../../session/requests/askHouse";
import { saveFile, temporaryAddress } from "../../ui/files/saveFile";
import { fileNameFrom } from "../../ui/files/serverDocument";
import type { ChatExportRow } from "./chatTranscript";
import { type TranscriptOptions, transcriptHTML } from "./transcriptHtml";

/** The forms that the House renders. */
export type ServerExportFormat = "pdf" | "docx" | "xlsx";

/** Gives fonts and layout a moment, for the dialog shows the page as it stands. */
const PRINT_DELAY_MS = 350;

/** Opens the transcript in a window of its own with the print dialog, where the member saves a PDF. */
export function exportChatPDF(rows: readonly ChatExportRow[], options?: TranscriptOptions): void {
  const address = temporaryAddress(new Blob([transcriptHTML(rows, options)], { type: "text/html" }));
  const opened = window.open(address, "_blank", "width=760,height=900");
  if (!opened) {
    URL.revokeObjectURL(address);
    return;
  }
  const print = () => setTimeout(() => opened.print(), PRINT_DELAY_MS);
  // A new window begins with an empty page, which has loaded already.
  const hasLoaded = opened.location.href === address && opened.document.readyState === "complete";
  if (hasLoaded) print();
  else opened.addEventListener("load", print, { once: true });
}

/** Saves the transcript as a file that word processors open. */
export function exportChatDOC(rows: readonly ChatExportRow[], options?: TranscriptOptions): void {
  const today = new Date().toISOString().slice(0, 10);
  // Without the byte-order mark they would not read it as UTF-8.
  const content = new Blob(["\uFEFF", transcriptHTML(rows, options)], { type: "application/msword" });
  saveFile(content, `zorv-qent-chat-${today}.doc`);
}

export const EXPORT_FAILED = "The House couldn't make that file. Please try again.";

/** What the member reads when a file didn't come: the House's own words, if it has any. */
export function exportFailureText(failure: unknown): string {
  const isWorded = failure instanceof HouseRefusal && (failure.words || !failure.status);
  return isWorded ? failure.message : EXPORT_FAILED;
}

/** Has the House render the transcript and saves the file. */
export async function exportChatServer(
  apiBase: string,
  token: string,
  format: ServerExportFormat,
  rows: readonly ChatExportRow[],
  { title = "Chat transcript" }: TranscriptOptions = {},
): Promise<void> {
  const messages = rows.map(({ who, text }) => ({ who, text }));
  const otherwise = (status: number) => `export failed (${status})`;
  const reply = await fetchFromHouse("/export/chat", {
    apiBase,
    token,
    body: { format, title, messages },
    repeatable: true,
    otherwise,
  });
  const name = fileNameFrom(reply.headers.get("content-disposition"), `zorv-qent-export.${format}`);
  saveFile(await reply.blob(), name);
}
