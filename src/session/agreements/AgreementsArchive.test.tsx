import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { watchFiles } from "../../ui/files/watchFiles";
import { AgreementsArchive } from "./AgreementsArchive";

const request = vi.fn<typeof fetch>();

beforeEach(() => {
  vi.stubGlobal("fetch", request);
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  request.mockReset();
});

const openArchive = () => render(<AgreementsArchive />);

const noTerms = "No electronic platform terms acceptances recorded on this seat yet.";
const noContracts = "No executed transaction or bilateral contracts filed for this party yet.";

test("each agreement tells what is known of it", async () => {
  request.mockResolvedValue(
    Response.json({
      accepted_platform_terms: [
        {
          terms_id: "client-terms-1.0",
          title: "Client Terms",
          version: "1.0",
          accepted_at: "2026-09-02T14:05:59Z",
          accepted_name: "Layla Haddad",
          content_hash: "0123456789abcdef0123",
          vault_node_id: "node-7",
          pdf_url: "/a.pdf",
        },
        { title: "Older Terms", version: "0.9", accepted_at: "last spring", content_hash: "" },
      ],
      executed_contracts: [
        { id: "c1", title: "Mandate", reference: "ZQ-MND-1", version: "1.2", signed_ts: "2026-01-31T23:30:00Z" },
        { id: "c2", title: "Side Letter", status: "superseded" },
      ],
    }),
  );
  const archive = await openArchive();
  await expect.element(archive.getByRole("listitem").first()).toBeVisible();
  expect(
    archive
      .getByRole("listitem")
      .elements()
      .map((row) => [...row.querySelectorAll("p")].map((p) => p.textContent)),
  ).toEqual([
    [
      "Client Terms",
      "Version 1.0 · Accepted 02 Sep 2026, 14:05 UTC · Signatory Layla Haddad",
      "SHA-256 0123456789abcdef… · Vault node-7",
    ],
    ["Older Terms", "Version 0.9 · Accepted last spring · Signatory —", "SHA-256 …"],
    ["Mandate", "ZQ-MND-1 · v1.2 · Executed 31 Jan 2026, 23:30 UTC · EXECUTED"],
    ["Side Letter", "Executed — · SUPERSEDED"],
  ]);
  await expect.element(archive.getByRole("button", { name: "Download" })).toHaveTextContent("Download PDF");
});

test("an archive counts as empty only once the House has said so", async () => {
  let answer: (reply: Response) => void = () => {};
  request.mockImplementation(() => new Promise((resolve) => (answer = resolve)));
  const archive = await openArchive();
  const refresh = archive.getByRole("button", { name: "Refresh", exact: true });
  await expect.element(archive.getByRole("button", { name: "Refreshing…" })).toBeDisabled();
  await expect.element(archive.getByText(noTerms)).not.toBeInTheDocument();

  answer(Response.json({ detail: { code: 7 } }, { status: 503 }));
  await expect.element(archive.getByRole("alert")).toHaveTextContent("Failed to load agreements (503)");
  await expect.element(archive.getByText(noTerms)).not.toBeInTheDocument();

  await refresh.click();
  answer(Response.json({ accepted_platform_terms: [] }));
  await expect.element(archive.getByText(noTerms)).toBeVisible();
  await expect.element(archive.getByText(noContracts)).toBeVisible();
  await expect.element(archive.getByRole("alert")).not.toBeInTheDocument();
});

test("one copy is opened at a time, and a failure leaves the list", async () => {
  watchFiles();
  const contracts = ["first", "second"].map((id) => ({ id, title: id, pdf_url: `/${id}.pdf` }));
  request.mockResolvedValueOnce(Response.json({ executed_contracts: contracts }));
  const archive = await openArchive();
  const buttons = archive.getByRole("button", { name: "Download Executed PDF" });
  await expect.element(buttons.first()).toBeVisible();

  let answer: (reply: Response) => void = () => {};
  request.mockImplementation(() => new Promise((resolve) => (answer = resolve)));
  await buttons.first().click();
  await expect.element(archive.getByRole("button", { name: "Opening…" })).toBeDisabled();
  await buttons.click();
  expect(request.mock.calls.map(([address]) => address)).toEqual([
    `${API_BASE_URL}/platform-terms/history`,
    `${API_BASE_URL}/first.pdf`,
  ]);
  answer(new Response("", { status: 404 }));
  await expect.element(archive.getByRole("alert")).toHaveTextContent("Could not load PDF (404)");
  expect(buttons.elements()).toHaveLength(2);
});
