import { API_BASE_URL, originOf } from "../../shell/apiAddresses";
import { openFile } from "../../ui/files/openFile";
import { portalAuthHeaders } from "../requests/requestHeaders";

/** Whether an address belongs to the House; a document kept elsewhere must not learn the session. */
const isHouseAddress = (address: string) =>
  [window.location.origin, originOf(API_BASE_URL)].includes(originOf(address));

/** Fetches an agreement, given by its whole address or its path below the API base, and opens it for the member. */
export async function openAgreementPdf(pdfUrl: string, fileName = "zorv-qent-agreement.pdf"): Promise<void> {
  const address = pdfUrl.startsWith("http") ? pdfUrl : `${API_BASE_URL}${pdfUrl}`;
  const reply = await fetch(address, { headers: isHouseAddress(address) ? portalAuthHeaders() : {} });
  if (!reply.ok) throw new Error(`Could not load PDF (${reply.status})`);
  // Whatever type the reply names: as a PDF it is shown and can run nothing.
  openFile(new Blob([await reply.arrayBuffer()], { type: "application/pdf" }), fileName);
}
