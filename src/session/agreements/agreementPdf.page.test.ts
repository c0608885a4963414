import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { watchFiles } from "../../ui/files/watchFiles";
import { storeToken } from "../sessionStore";
import { openAgreementPdf } from "./agreementPdf";

const request = vi.fn<typeof fetch>();

beforeEach(() => {
  storeToken("a.b.c");
  vi.stubGlobal("fetch", request);
});

afterEach(() => {
  localStorage.clear();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  request.mockReset();
});

const session = { Authorization: "Bearer a.b.c", "X-Zorv-Portal": "1" };

test.each([
  ["/terms.pdf", `${API_BASE_URL}/terms.pdf`, session],
  [`${location.origin}/files/terms.pdf`, `${location.origin}/files/terms.pdf`, session],
  ["https://files.example/terms.pdf", "https://files.example/terms.pdf", {}],
])("the PDF at %j is fetched with the session only from the House", async (pdfUrl, address, headers) => {
  watchFiles();
  request.mockResolvedValue(new Response("%PDF"));
  await openAgreementPdf(pdfUrl);
  expect(request).toHaveBeenCalledExactlyOnceWith(address, { headers });
});

test("whatever the reply calls itself, it is opened as a PDF", async () => {
  const { opened, saved } = watchFiles();
  request.mockResolvedValue(new Response("<script>", { headers: { "Content-Type": "text/html" } }));
  await openAgreementPdf("/terms.pdf");
  vi.unstubAllGlobals();
  expect(saved).toEqual([]);
  expect((await fetch(opened[0] ?? "")).headers.get("Content-Type")).toBe("application/pdf");
});

test("a blocked window leaves a download, a refusal its status", async () => {
  const { saved } = watchFiles({ blockWindows: true });
  request.mockImplementation(async () => new Response("%PDF"));
  await openAgreementPdf("/terms.pdf", "client-terms.pdf");
  await openAgreementPdf("/terms.pdf");
  expect(saved.map(({ name }) => name)).toEqual(["client-terms.pdf", "zorv-qent-agreement.pdf"]);
  request.mockResolvedValue(new Response("", { status: 403 }));
  await expect(openAgreementPdf("/terms.pdf")).rejects.toThrow("Could not load PDF (403)");
});
