import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { storeToken } from "../../session/sessionStore";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { LandOpportunityModal } from "./LandOpportunityModal";

const UPLOAD = "POST /book/land-opportunities/upload-evidence";
const ASSESS = "POST /book/land-opportunities/assess";
const SUBMIT = "POST /book/land-opportunities";

const given = { open: true, role: "staff", onClose: () => {} };

const button = (name: string | RegExp) => page.getByRole("button", { name });
const box = () => page.getByLabelText("Drag & Drop Title Deed", { exact: false });
/**
 * One character is enough content, as only the names matter to these tests.
 */
const put = (...names: string[]) => box().upload(names.map((name) => new File(["x"], name)));
/**
 * Reads the names in the order of the rows, from the span that carries the full name as its title;
 * failed papers are included.
 */
const shownPapers = () =>
  page
    .getByRole("listitem")
    .elements()
    .map((row) => row.querySelector("span[title]")?.textContent);

beforeEach(() => storeToken("a.b.c"));
// Undoes the globals that were stubbed, so that one test's House doesn't answer the next.
afterEach(() => vi.unstubAllGlobals());

test("papers arrive one after another; one that fails holds up the submission alone", async () => {
  const first = heldAnswer();
  // Used up one per upload, in order: the first waits until the test releases it, the second is
  // refused, and the third returns a paper from inside the archive.
  const replies = [
    first.answer,
    () => refused(415, "No such thing"),
    () => ({ nodes: [{ id: "n3", name: "in.pdf" }] }),
  ];
  const sent = standInHouse({
    [UPLOAD]: () => replies.shift()?.() ?? {},
    [ASSESS]: { land_assessment: { legal_and_planning: { plot_no: "BB-7" } } },
    [SUBMIT]: { id: "LO-1" },
  });
  const onSubmitted = vi.fn();
  await render(<LandOpportunityModal {...given} onSubmitted={onSubmitted} />);
  await put("a.pdf", "b.pdf", "c.zip");
  await page.getByLabelText("What a.pdf is").selectOptions("Plot Survey");
  // Tried while a.pdf is still held back, so it must be turned down without a request.
  await button("SUBMIT TO ZORV QENT DESK FOR APPROVAL").click();
  await expect.element(page.getByText("Please wait for document uploads to complete before submitting.")).toBeVisible();
  // One upload alone has gone out: neither b.pdf nor the submission was sent while the first was
  // pending.
  expect(sent.map(({ route }) => route)).toEqual([UPLOAD]);

  // The reply calls the paper a title deed although the user has meanwhile chosen Plot Survey; the
  // user's choice must survive.
  first.give({ node_id: "n1", category: "title_deed" });
  await expect.element(page.getByText("in.pdf", { exact: true })).toBeVisible();
  // The archive's row has given way to the paper it contained, and the refused one keeps its
  // place.
  expect(shownPapers()).toEqual(["a.pdf", "b.pdf", "in.pdf"]);
  await expect.element(page.getByLabelText("What a.pdf is")).toHaveValue("plot_survey");
  await expect.element(page.getByRole("listitem").getByText("No such thing")).toBeVisible();

  // A failed paper doesn't stand in the way of a preview, only of a submission.
  await button("RUN GROUNDED FEASIBILITY PREVIEW").click();
  await expect.element(page.getByText("BB-7")).toBeVisible();
  await button("SUBMIT TO ZORV QENT DESK FOR APPROVAL").click();
  await expect.element(page.getByText("Remove or re-upload failed documents before submitting.")).toBeVisible();
  await button("Remove b.pdf").click();
  // The keyboard goes on from there.
  await vi.waitFor(() => expect(document.activeElement?.matches("div[tabindex]")).toBe(true));
  await button("SUBMIT TO ZORV QENT DESK FOR APPROVAL").click();
  await expect.element(page.getByText(/^✓ Permitted Land Opportunity submitted.*\(LO-1\)\.$/)).toBeVisible();
  expect(onSubmitted).toHaveBeenCalledWith({ id: "LO-1" });
  // Just the two papers that arrived are named: n1 from the first reply and n3 from the archive.
  expect(sent.at(-1)).toMatchObject({ route: SUBMIT, body: { doc_node_ids: ["n1", "n3"] } });
});

test("a refusal is told and costs nothing; each opening begins another plot", async () => {
  const sent = standInHouse({ [ASSESS]: refused(422, "Enter the area.") });
  const view = await render(<LandOpportunityModal {...given} />);
  await page.getByLabelText("Plot Number *").fill("BB-A-042");
  await button("RUN GROUNDED FEASIBILITY PREVIEW").click();
  await expect.element(page.getByText("Enter the area.")).toBeVisible();
  await expect.element(page.getByLabelText("Plot Number *")).toHaveValue("BB-A-042");
  // Closing and reopening through the same component shows that the entry is dropped, and not
  // merely hidden.
  await view.rerender(<LandOpportunityModal {...given} open={false} />);
  await view.rerender(<LandOpportunityModal {...given} />);
  await expect.element(page.getByLabelText("Plot Number *")).toHaveValue("");
  // Sent with an empty form: the starred fields don't hold a request back.
  await button("RUN GROUNDED FEASIBILITY PREVIEW").click();
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  // The draft id belongs to one opening, so two requests from different openings must not share
  // it.
  expect(sent[1]?.body.draft_session_id).not.toBe(sent[0]?.body.draft_session_id);
});

test("what arrives for a plot that was left doesn't reach the next one", async () => {
  const late = heldAnswer();
  standInHouse({ [UPLOAD]: late.answer });
  const view = await render(<LandOpportunityModal {...given} />);
  await put("old.pdf");
  await expect.element(page.getByText("Uploading")).toBeVisible();
  await view.rerender(<LandOpportunityModal {...given} open={false} />);
  await view.rerender(<LandOpportunityModal {...given} />);
  // Released only after the second opening, when a misdirected reply could add old.pdf to the new
  // plot.
  late.give({ id: "n1" });
  await put("new.pdf");
  await vi.waitFor(() => expect(shownPapers()).toEqual(["new.pdf"]));
});

test("the vault's papers are attached once, and a vault that can't be read isn't called empty", async () => {
  const nodes = "GET /workspace/nodes?exclude_listing_photos=true";
  // Read anew at each request, so changing it below is enough to make Retry succeed.
  let reply: object = refused(500, "The Vault is closed.");
  standInHouse({ [nodes]: () => reply });
  await render(<LandOpportunityModal {...given} />);
  await button("Select from Vault").click();
  await expect.element(page.getByText("The Vault is closed.")).toBeVisible();
  // A failed read must not look like a vault without suitable papers.
  expect(page.getByText(/^No eligible/).elements()).toEqual([]);
  // 1536 bytes are 1.5 × 1024, hence the 1.5 KB below.
  reply = { nodes: [{ id: "n1", name: "deed.pdf", size: 1536, category: "title_deed" }] };
  await button("Retry").click();
  await expect.element(page.getByText("1.5 KB · Title Deed")).toBeVisible();
  await button("Attach deed.pdf").click();
  // The button stays in place under a new name instead of vanishing once the paper is attached.
  await expect.element(button("deed.pdf is attached")).toHaveAttribute("aria-disabled", "true");
  // The intake dialog is still open behind this one, so the search for Close is confined to the
  // vault's.
  await page
    .getByRole("dialog", { name: /^SELECT FROM/ })
    .getByRole("button", { name: "Close" })
    .click();
  await expect.element(page.getByLabelText("What deed.pdf is")).toHaveValue("title_deed");
});
