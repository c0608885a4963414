import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { watchFiles } from "../../ui/files/watchFiles";
import { ContractAcceptance } from "./ContractAcceptance";
import { ContractList } from "./ContractList";
import { ContractView } from "./ContractView";
import { type ContractAcceptancePayload, type ContractRecord, PENDING_PLACEHOLDER } from "./contractRecords";

afterEach(() => vi.restoreAllMocks());

const contract: ContractRecord = {
  id: "c1",
  title: "Services",
  reference: "ZQ-1",
  version: "1.2",
  content_hash: "hash-1",
  consent_wording: "I accept.",
};

const pending = `No. ${PENDING_PLACEHOLDER}!`;
const content = {
  effective_date_text: "1 January 2027",
  parties: [{ role: "Client", name: "Tanaka Trading", details: [["Licence", pending]] as const }],
  recitals: ["First.", "Second."],
  clauses: [
    {
      num: "1",
      heading: "Fees",
      paras: [{ num: "1.1", text: "As follows:" }, { rows: [["Due"], [PENDING_PLACEHOLDER]] }],
    },
  ],
  schedules: [{ title: "Schedule A", intro: "Papers.", rows: [["Paper"], [PENDING_PLACEHOLDER]], notes: ["Copies."] }],
};

test("a contract reads in order, and only unrecorded details of its own text stand out", async () => {
  const screen = await render(<ContractView contract={{ ...contract, content }} />);
  const view = screen.getByTestId("contract-view").element();
  const parts = [...view.querySelectorAll("h2, h3, h4, p, th, td")].map((part) => part.textContent);
  expect(parts).toEqual([
    "SERVICES",
    "Reference ZQ-1 · Version 1.2 · Effective: 1 January 2027",
    "THE PARTIES",
    "CLIENT — Tanaka Trading",
    "Licence",
    pending,
    "BACKGROUND",
    "A. First.",
    "B. Second.",
    "TERMS",
    "1. FEES",
    "1.1\u00a0\u00a0As follows:",
    "Due",
    PENDING_PLACEHOLDER,
    "SCHEDULE A",
    "Papers.",
    "Paper",
    PENDING_PLACEHOLDER,
    "Copies.",
  ]);
  const marked = [...view.querySelectorAll("td strong")].map((mark) => mark.closest("td")?.textContent);
  expect(marked).toEqual([pending, PENDING_PLACEHOLDER]);
  expect(screen.getByTestId("contract-clause").element().querySelector("strong")).toBeNull();
});

test("a contract whose texts are null shows what it is made of", async () => {
  const blank = JSON.parse(JSON.stringify({ ...contract, content }), (_, value) =>
    typeof value === "string" ? null : value,
  );
  const screen = await render(<ContractView contract={blank} />);
  const headings = [...screen.getByTestId("contract-view").element().querySelectorAll("h3, h4")];
  expect(headings.map((heading) => heading.textContent)).toEqual(["THE PARTIES", "BACKGROUND", "TERMS", ". ", ""]);
});

async function openAcceptance(inputs: Partial<Parameters<typeof ContractAcceptance>[0]> = {}) {
  const view = (shown: ContractRecord) => (
    <ContractAcceptance contract={shown} authorityWording="I may sign." accept={async () => ({})} {...inputs} />
  );
  const screen = await render(view(inputs.contract ?? contract));
  const part = (name: string) => screen.getByTestId(`contract-${name}`);
  return { part, unmount: () => screen.unmount(), show: (other: ContractRecord) => screen.rerender(view(other)) };
}

test("a failed acceptance can be repeated as the same one, and ends in the accepted state", async () => {
  const accept = vi.fn(async (_payload: ContractAcceptancePayload) => ({}));
  accept.mockRejectedValueOnce(new Error("The House is busy."));
  const { part, show } = await openAcceptance({ accept });
  await part("consent").click();
  await expect.element(part("accept")).toBeDisabled();
  await part("authority").click();
  await part("accept").click();
  await expect.element(part("error")).toHaveTextContent("The House is busy.");
  await part("accept").click();
  await expect.element(part("accepted")).toHaveTextContent("Accepted — ZQ-1, version 1.2.Your acceptance is recorded.");

  const [first, second] = accept.mock.calls.map(([payload]) => payload);
  expect(first).toEqual({
    contract_id: "c1",
    content_hash: "hash-1",
    consent: true,
    authority: true,
    idempotency_key: expect.stringMatching(/^acc-[0-9a-z]+$/),
  });
  expect(second).toEqual(first);

  // In the same place, yet another matter: the House would take the old key for the first acceptance again.
  await show({ ...contract, id: "c2" });
  await part("consent").click();
  await part("authority").click();
  await part("accept").click();
  expect(accept.mock.lastCall?.[0].contract_id).toBe("c2");
  expect(accept.mock.lastCall?.[0].idempotency_key).not.toBe(first?.idempotency_key);
});

test("a contract that waits for the House can't be accepted", async () => {
  const { part } = await openAcceptance({ contract: { ...contract, acceptable: false } });
  await expect.element(part("not-acceptable")).toHaveTextContent(PENDING_PLACEHOLDER);
  for (const control of ["consent", "authority", "accept"]) await expect.element(part(control)).toBeDisabled();
});

test("a preview that failed can be loaded again, and one that can't be shown can be saved", async () => {
  const { saved } = watchFiles();
  const fetchBlob = vi.fn(async () => new Blob(["<script>"], { type: "text/html" }));
  fetchBlob.mockRejectedValueOnce(new Error("No preview yet."));
  const { part } = await openAcceptance({ previewPath: "/c1.pdf", fetchBlob });
  await part("preview").click();
  await expect.element(part("acceptance")).toHaveTextContent("No preview yet.");
  await part("preview").click();
  await expect.element(part("preview")).toHaveTextContent("Reload the PDF");
  const save = part("pdf").getByRole("button", { name: "Save the PDF" });
  await expect.element(save).toBeVisible();
  await save.click();
  expect(saved.map(({ name }) => name)).toEqual(["ZQ-1.pdf"]);
});

test("the list tells each contract's state and opens its first document", async () => {
  const openDoc = vi.fn();
  const documents = [{ node_id: "n1" }, { node_id: "n2" }];
  const rows: ContractRecord[] = [
    { ...contract, status: "pending_countersignature", filing_status: "filed", documents },
    { id: "c2", status: "draft", filing_status: "not_started", documents: [] },
    { id: "c3", status: "executed" },
  ];
  const screen = await render(<ContractList rows={rows} openDoc={openDoc} />);
  const [, ...shown] = [...screen.getByTestId("contract-list").element().querySelectorAll("tr")].map((row) =>
    [...row.cells].map((cell) => cell.textContent),
  );
  expect(shown).toEqual([
    ["ZQ-1", "Services", "1.2", "pending counter-signature", "saved", "PreviewDownload"],
    ["", "", "", "draft", "—", ""],
    ["", "", "", "executed", "filing pending", ""],
  ]);
  await screen.getByRole("button", { name: "Preview" }).click();
  await screen.getByRole("button", { name: "Download" }).click();
  expect(openDoc.mock.calls).toEqual([
    ["n1", false],
    ["n1", true],
  ]);
  await screen.rerender(<ContractList openDoc={openDoc} />);
  await expect.element(screen.getByText("Loading…")).toBeVisible();
  await screen.rerender(<ContractList rows={[]} openDoc={openDoc} />);
  await expect.element(screen.getByText("No contracts yet.")).toBeVisible();
});
