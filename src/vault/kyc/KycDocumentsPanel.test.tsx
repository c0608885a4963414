import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { storeToken } from "../../session/sessionStore";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { isPageHeld } from "../../shell/leaveReasons";
import { KycDocumentsPanel } from "./KycDocumentsPanel";

/**
 * The role picks the path: "investor" leads to `/capital`, which `PAPERS` must match, while other
 * roles lead to `/client`.
 */
const seat = { role: "investor" };
const PAPERS = "/capital/kyc-documents";
const button = (name: string) => page.getByRole("button", { name, exact: true });

beforeEach(() => storeToken("a.b.c"));
afterEach(() => vi.unstubAllGlobals());

test("papers show how they stand, and a refused entry doesn't send the file twice", async () => {
  const items = [
    {
      id: 1,
      doc_kind: "passport",
      status: "verified",
      is_expired: true,
      expiry_date: "2026-01-01T00:00",
      review_note: "Renew it",
    },
    { id: 2, doc_kind: "golden_visa", status: "verified", review_note: "Seen" },
  ];
  // Read anew at each request by the function below, so the test can turn the refusal into an
  // acceptance between two presses.
  let answer: object = refused(422, "");
  const held: boolean[] = [];
  const sent = standInHouse({
    [`GET ${PAPERS}`]: { items, readiness: { ready: false, expired_kinds: ["passport"] } },
    "POST /workspace/upload-doc": { id: "doc-1", name: "Passport.pdf" },
    [`POST ${PAPERS}`]: () => {
      // Noted while the request is being answered. `registerKycDocument` takes its hold as soon as
      // it has started sending, before the entry leaves, so both tries should find the page held.
      held.push(isPageHeld());
      return answer;
    },
  });
  await render(<KycDocumentsPanel {...seat} />);
  await expect.element(page.getByText("Needed before contract signing: Passport expired.")).toBeVisible();
  const rows = page
    .getByTestId("kyc-doc-row")
    .elements()
    .map((row) => row.textContent);
  // An expiry flag outranks "verified", so the first paper reads EXPIRED and, being red, shows its
  // note. The second is green and keeps "Seen" to itself; its kind isn't in the list of kinds, so
  // "golden_visa" only loses its underscore.
  expect(rows).toEqual(["PassportEXPIREDExpires 2026-01-01“Renew it”", "golden visaVERIFIED"]);

  await userEvent.upload(
    page.getByLabelText("KYC document file"),
    new File(["x"], "scan.pdf", { type: "application/pdf" }),
  );
  await page.getByRole("textbox", { name: "Document number" }).fill(" P1 ");
  await button("Upload KYC Document").click();
  // This is the fallback text of the entry request, not the panel's own "could not be uploaded".
  await expect.element(page.getByRole("alert")).toHaveTextContent("The document was not registered.");
  answer = {};
  // The file, the fields and the vault document have outlived the refusal, so this press repeats
  // the entry alone.
  await button("Upload KYC Document").click();
  await expect
    .element(page.getByText("Passport uploaded — pending House review. It will be reused for every purchase."))
    .toBeVisible();
  await expect.element(page.getByRole("textbox", { name: "Document number" })).toHaveValue("");
  // With its file gone the submit button is disabled again and can't hold the focus, so the
  // message has to take it.
  await expect.element(page.getByRole("status")).toHaveFocus();
  expect(sent.filter(({ route }) => route.includes("upload-doc"))).toHaveLength(1);
  // A reload would have left it in the vault alone.
  expect([...held, isPageHeld()]).toEqual([true, true, false]);
  // The label is the name that the vault answered, not "scan.pdf". The number has lost its spaces,
  // and dates left blank go out as null.
  expect(sent.findLast(({ route }) => route === `POST ${PAPERS}`)?.body).toEqual({
    doc_kind: "passport",
    node_id: "doc-1",
    label: "Passport.pdf",
    document_number: "P1",
    issued_date: null,
    expiry_date: null,
  });
});

test("an empty passport isn't filed, and the member reads which file is at fault", async () => {
  const sent = standInHouse({ [`GET ${PAPERS}`]: { items: [] }, "POST /workspace/upload-doc": { id: "doc-3" } });
  await render(<KycDocumentsPanel {...seat} />);
  await userEvent.upload(page.getByLabelText("KYC document file"), new File([], "passport.pdf"));
  await button("Upload KYC Document").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("passport.pdf is empty.");
  // Neither request may leave: no empty file in the vault, and no entry pointing to one. The
  // panel's own reading of the list is a GET and is left out here.
  expect(sent.filter(({ route }) => route.startsWith("POST"))).toEqual([]);
});

test("what is typed for the next paper while one is on its way stays", async () => {
  // Keeps the entry unanswered until `give` is called, which leaves time to type while the panel
  // is busy.
  const held = heldAnswer();
  standInHouse({
    [`GET ${PAPERS}`]: { items: [] },
    "POST /workspace/upload-doc": { id: "doc-4", name: "Passport.pdf" },
    [`POST ${PAPERS}`]: held.answer,
  });
  await render(<KycDocumentsPanel {...seat} />);
  await userEvent.upload(page.getByLabelText("KYC document file"), new File(["x"], "passport.pdf"));
  await page.getByLabelText("Document number").fill("P1");
  await page.getByLabelText("Expiry date").fill("2030-01-01");
  await button("Upload KYC Document").click();
  // The text fields stay open during an upload; just the file box and the button are closed. The
  // entry under way still carries "P1".
  await page.getByLabelText("Document number").fill("784-2");
  held.give({});
  await expect.element(page.getByText(/^Passport uploaded/)).toBeVisible();
  // Clearing after success must spare a field that was changed since the press, while the
  // untouched expiry date is emptied.
  await expect.element(page.getByLabelText("Document number")).toHaveValue("784-2");
  await expect.element(page.getByLabelText("Expiry date")).toHaveValue("");
});

// An upload of the test's own would make another file of it each time.
const scan = new File(["x"], "scan.pdf", { type: "application/pdf" });

/** Opens the panel and fills in a passport; answers what closes it again. */
async function openWithScan() {
  const { unmount } = await render(<KycDocumentsPanel {...seat} />);
  // Waits for a row, so a test that uses this must serve at least one paper.
  await expect.element(page.getByTestId("kyc-doc-row").first()).toBeVisible();
  const field = page.getByLabelText("KYC document file").element() as HTMLInputElement;
  const chosen = new DataTransfer();
  chosen.items.add(scan);
  field.files = chosen.files;
  // Setting `files` from a script fires no event, and React listens further up the tree, so the
  // change has to be sent by hand and has to bubble.
  field.dispatchEvent(new Event("change", { bubbles: true }));
  await page.getByLabelText("Document number").fill("P2");
  return unmount;
}

test("a paper that is still going into the vault as its panel is opened again is entered once", async () => {
  const held = heldAnswer();
  const sent = standInHouse({
    [`GET ${PAPERS}`]: { items: [{ id: 1, doc_kind: "visa", status: "verified" }] },
    "POST /workspace/upload-doc": held.answer,
  });
  const posts = () => sent.map(({ route }) => route).filter((route) => route.startsWith("POST"));
  const close = await openWithScan();
  await button("Upload KYC Document").click();
  // The first upload must have left before the panel closes, or there would be nothing under way
  // for the second panel to meet.
  await expect.poll(posts).toHaveLength(1);
  await close();
  // A new panel knows nothing of the old one's state. What the two share is the content given to
  // `sendIntoList`: the same entry and the same file name, size and modification time.
  await openWithScan();
  await button("Upload KYC Document").click();
  held.give({ id: "doc-5", name: "Passport.pdf" });
  await expect.element(page.getByText(/^Passport uploaded/)).toBeVisible();
  // Two presses in two panels end in one upload and one entry, and the second panel still reports
  // success.
  expect(posts()).toEqual(["POST /workspace/upload-doc", `POST ${PAPERS}`]);
});

test("a paper whose answer was lost isn't entered twice, and an older one of its kind doesn't stand for it", async () => {
  // This old paper has the same kind and number and isn't rejected, so it passes the `isIt` check
  // of `registerKycDocument`. The error expected after the first try shows that it isn't taken for
  // the new one.
  const items: object[] = [{ id: 1, doc_kind: "passport", status: "expired", document_number: "P2" }];
  let isEntered = false;
  let filed = 0;
  const sent = standInHouse({
    // A function, so each reading of the list includes what has been entered by then.
    [`GET ${PAPERS}`]: () => ({ items: [...items] }),
    "POST /workspace/upload-doc": () => {
      filed += 1;
      return { id: `doc-${filed}`, name: "Passport.pdf" };
    },
    [`POST ${PAPERS}`]: () => {
      // Meanwhile the House has entered another one.
      items.push({ id: items.length + 1, doc_kind: "passport", document_number: isEntered ? "P2" : "P1" });
      // `fetch` rejects like this when the connection breaks: the list has grown, but the sender
      // can't know it.
      return Promise.reject(new TypeError("Failed to fetch"));
    },
  });
  const close = await openWithScan();
  const posts = () => sent.filter(({ route }) => route === `POST ${PAPERS}`).length;
  await button("Upload KYC Document").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("The House did not answer.");
  isEntered = true;
  await button("Upload KYC Document").click();
  // The first try's alert has the same words, so the count has to show that a second entry really
  // went out.
  await vi.waitFor(() => expect(posts()).toBe(2));
  await expect.element(page.getByRole("alert")).toHaveTextContent("The House did not answer.");
  // Who looks sees what the House has.
  await expect.poll(() => page.getByTestId("kyc-doc-row").elements().length).toBe(items.length);
  // As after a reload.
  await close();
  await openWithScan();
  await button("Upload KYC Document").click();
  await expect.element(page.getByText(/^Passport uploaded — pending House review/)).toBeVisible();
  // The third press finds P2 in the list and reports success without a third entry.
  expect(posts()).toBe(2);
});
