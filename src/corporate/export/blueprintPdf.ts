import { fetchFromHouse, HouseRefusal } from "../../session/requests/askHouse";
import { asList, asRecord, asText, firstId, isRecord } from "../../session/requests/replyFields";
import { fileNameFrom } from "../../ui/files/serverDocument";
import { filterCorporatePlatforms, resolveCorporateDivision } from "../brief/corporateDivision";
import { formatCorporateServiceLabel } from "../brief/corporateServices";
import { briefToMarkdown } from "./briefToMarkdown";

export interface PdfFile {
  blob: Blob;
  filename: string;
}

const UNNAMED = "zorv-qent-blueprint";

/** A title as a file name: "Fleet ERP, stage 2" is "fleet-erp-stage-2.pdf". */
export function blueprintPdfFileName(title = UNNAMED): string {
  const name = title
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "");
  return `${name.slice(0, 64) || UNNAMED}.pdf`;
}

/** The file of a reply, under the House's name for it. */
export const pdfFileOf = async (reply: Response, otherwise: string): Promise<PdfFile> => ({
  blob: await reply.blob(),
  filename: fileNameFrom(reply.headers.get("content-disposition"), otherwise),
});

interface BlueprintPdf {
  /** Also one made for a quotation, with that as its `quote`. */
  brief: object;
  draftId?: string | null;
  /** Printed beside the title. */
  status?: string;
  disposition?: "inline" | "attachment";
}

const failed = (status: number) => `Blueprint PDF export failed (${status})`;

/** Has the House print a blueprint as it stands on screen. */
export async function fetchBlueprintPdfBlob({
  brief,
  draftId,
  status,
  disposition = "inline",
}: BlueprintPdf): Promise<PdfFile> {
  const given = asRecord(brief);
  const title = asText(given.title) || "Project Blueprint";
  const blueprint = {
    ...given,
    division: resolveCorporateDivision(given) || asText(given.division),
    services: asList(given.services).map(formatCorporateServiceLabel).filter(Boolean),
    platforms: filterCorporatePlatforms(given.platforms, given),
  };
  const body = {
    blueprint,
    draft_id: draftId || undefined,
    reference: draftId || firstId(given, "mandate_id", "id") || undefined,
    quote: isRecord(given.quote) ? given.quote : undefined,
    status: status || undefined,
    title,
    disposition,
  };
  const reply = await fetchFromHouse("/export/blueprint", { body, repeatable: true, otherwise: failed }).catch(
    (failure: unknown) => {
      const isMissing = failure instanceof HouseRefusal && (failure.status === 404 || failure.status === 405);
      // A transcript has no place for a quotation's figures.
      if (!isMissing || body.quote) throw failure;
      const messages = [{ who: "ZORV QENT PRIVATE OFFICE", text: briefToMarkdown(brief) }];
      return fetchFromHouse("/export/chat", {
        body: { format: "pdf", title, messages },
        repeatable: true,
        otherwise: failed,
      });
    },
  );
  return pdfFileOf(reply, blueprintPdfFileName(title));
}
