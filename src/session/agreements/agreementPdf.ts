import { originOf } from "../../shell/apiAddresses";
import { openFile } from "../../ui/openFile";
import { portalAuthHeaders } from "../requestHeaders";

/** Whether an address belongs to the House; a document kept elsewhere must not learn the session. */
function isHouseAddress(address: string, apiBase: string): boolean {
  return [window.location.origin, originOf(apiBase)].includes(originOf(address));
}

/** Fetches an agreement, given by its whole address or its path below the API base, and opens it for the member. */
export async function openAgreementPdf(
  apiBase: string,
  pdfUrl: string,
  fileName = "zorv-qent-agreement.pdf",
): Promise<void> {
  const address = pdfUrl.startsWith("http") ? pdfUrl : `${apiBase}${pdfUrl}`;
  const reply = await fetch(address, { headers: isHouseAddress(address, apiBase) ? portalAuthHeaders() : {} });
  if (!reply.ok) throw new Error(`Could not load PDF (${reply.status})`);
  // Whatever type the reply names: as a PDF it is shown and can run nothing.
  openFile(new Blob([await reply.arrayBuffer()], { type: "application/pdf" }), fileName);
}
