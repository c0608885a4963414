import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { refused, standInHouse } from "../../session/standInHouse";
import { DisposalForm } from "./DisposalForm";
import type { SellDraft } from "./disposalIntake";

afterEach(() => {
  // The tests use the same client, CL-1, so whatever was cached for it would otherwise reach the
  // next test.
  clearAllClientSessionCaches();
  vi.unstubAllGlobals();
});

const SUBMIT = "POST /client/disposals";
const LIST = "GET /client/disposals/CL-1";
const INSPECT = "POST /client/disposals/inspect-deed";

/**
 * The host's callbacks are spies and come back with the form. `submit` is a locator, looked up
 * anew at each use, so it can also show that the button has gone.
 */
async function show(prefill: SellDraft) {
  const host = { onClose: vi.fn(), onSubmitted: vi.fn() };
  const form = await render(<DisposalForm embedded client={{ id: "CL-1" }} prefill={prefill} {...host} />);
  return { ...host, form, submit: form.getByRole("button", { name: "Submit to the House" }) };
}

const docs = [
  { id: "plan", name: "Plan.pdf" },
  { id: "deed", name: "Deed.pdf" },
];
/**
 * Only the paper with the id "deed" is recognised. Its unit number is a number on purpose: the
 * form holds texts, so the test expects "1807".
 */
const reading = ({ node_id }: { node_id?: unknown }) => ({
  node_id,
  recognized_as_deed: node_id === "deed",
  extracted_fields: node_id === "deed" ? { community: "Marsa Dubai", unit_no: 1807 } : {},
});

test("the papers are read, fill what is empty, and the recognised deed goes along until it is taken out", async () => {
  const sent = standInHouse({
    [LIST]: [],
    [INSPECT]: reading,
    // A refusal leaves the form open, so the same form can be submitted again without the deed.
    [SUBMIT]: () => refused(422, "Say in which community the property lies."),
  });
  const { form, submit } = await show({ community: "Dubai Marina", docs, deed_node_id: "deed" });
  await expect.element(form.getByText("✓ DEED")).toBeVisible();
  await form.getByRole("button", { name: "Use these details" }).click();
  // The reading says "Marsa Dubai", but the draft had already filled this field. Only the empty
  // unit number is taken over.
  await expect.element(form.getByLabelText("Community")).toHaveValue("Dubai Marina");
  await expect.element(form.getByLabelText("Unit number")).toHaveValue("1807");
  await submit.click();
  await expect.element(form.getByTestId("disposal-submit-error")).toHaveTextContent("Say in which community");
  await form.getByRole("button", { name: "Remove Deed.pdf from this disposal" }).click();
  await submit.click();
  const bodies = () => sent.filter(({ route }) => route === SUBMIT).map(({ body }) => body);
  await vi.waitFor(() => expect(bodies()).toHaveLength(2));
  expect(bodies()[0]).toMatchObject({ deed_node_id: "deed", doc_node_ids: ["plan", "deed"], unit_no: "1807" });
  expect(bodies()[1]).toMatchObject({ doc_node_ids: ["plan"] });
  // The name has to be absent, not empty: `disposalBody` adds it only where there is a deed.
  expect(bodies()[1]).not.toHaveProperty("deed_node_id");
});

test.each([
  ["1204", "d1204"],
  ["", undefined],
])("of the deeds of two homes the House is told which one belongs to unit “%s”: %s", async (unit_no, deed) => {
  const sent = standInHouse({
    [LIST]: [],
    // Each deed names the unit in its own id: "d1204" gives "1204". With that unit typed, the
    // second deed is chosen; with no unit typed, neither is, and the body has no `deed_node_id`.
    [INSPECT]: ({ node_id }) => ({
      ...{ node_id, recognized_as_deed: true },
      extracted_fields: { community: "Dubai Marina", unit_no: String(node_id).slice(1) },
    }),
    [SUBMIT]: () => refused(422, "Not today."),
  });
  const deeds = ["d807", "d1204"].map((id) => ({ id, name: `${id}.pdf` }));
  const { form, submit } = await show({ community: "Dubai Marina", unit_no, docs: deeds });
  // `nth` counts from zero, so this waits for the second mark: both papers are read before the
  // form is submitted.
  await expect.element(form.getByText("✓ DEED").nth(1)).toBeVisible();
  await submit.click();
  await expect.element(form.getByTestId("disposal-submit-error")).toHaveTextContent("Not today.");
  const { body } = sent.find(({ route }) => route === SUBMIT) ?? {};
  expect([body?.deed_node_id, body?.doc_node_ids]).toEqual([deed, ["d807", "d1204"]]);
});

test("of three files whose second is refused, the first stays and the third isn't sent", async () => {
  // Handed out in order, one for each upload: A is stored and B is refused.
  const answers = [{ id: "a", name: "A.pdf" }, refused(413, "It is too large.")];
  const sent = standInHouse({
    [LIST]: [],
    [INSPECT]: reading,
    "POST /workspace/upload-doc": () => answers.shift() ?? {},
    "GET /auth/me": { org: { allow_private: true } },
  });
  const { form } = await show({});
  const files = ["A.pdf", "B.pdf", "C.pdf"].map((name) => new File(["x"], name));
  await form.getByLabelText("Attach the title deed and documents").upload(files);
  await expect.element(form.getByTestId("disposal-submit-error")).toHaveTextContent("B.pdf: It is too large.");
  await expect.element(form.getByRole("button", { name: "Remove A.pdf from this disposal" })).toBeVisible();
  const uploads = sent.filter(({ route }) => route.endsWith("upload-doc"));
  // Two entries stand for A and B, so C never left the page.
  expect(uploads.map(({ body }) => body.visibility)).toEqual(["private", "private"]);
});

test("a sale without papers or a deed isn't there twice either, where its first answer was lost", async () => {
  const recorded: object[] = [];
  const sent = standInHouse({
    [LIST]: () => recorded,
    [SUBMIT]: ({ community }) => {
      // The sale is recorded before the error is thrown, as when the House has it but its answer
      // gets lost.
      recorded.push({ id: "DP-7", status: "submitted", active: true, community, doc_node_ids: [] });
      throw new TypeError("network error");
    },
  });
  const { form, submit, onSubmitted } = await show({ community: "JVC" });
  await submit.click();
  await expect.element(form.getByTestId("disposal-submit-error")).toHaveTextContent("The House did not answer.");
  // Without papers the submit button is still there after the failure. This second click finds
  // DP-7 in the list and reports it, with no second request.
  await submit.click();
  await vi.waitFor(() => expect(onSubmitted).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: "DP-7" })));
  expect(sent.filter(({ route }) => route === SUBMIT)).toHaveLength(1);
});

test("a sale whose answer was lost isn't sent again: the form leads to what the House has", async () => {
  const recorded: object[] = [];
  const sent = standInHouse({
    [LIST]: () => recorded,
    [INSPECT]: reading,
    [SUBMIT]: () => {
      // Carries the same document ids as the draft, unlike the sale without papers above.
      recorded.push({ id: "DP-7", status: "submitted", active: true, doc_node_ids: ["plan", "deed"] });
      throw new TypeError("network error");
    },
  });
  const { form, submit, onSubmitted } = await show({ docs });
  await submit.click();
  await expect.element(form.getByTestId("disposal-submit-error")).toHaveTextContent("The House did not answer.");
  await expect.element(submit).not.toBeInTheDocument();
  // Finding the sale isn't reported by itself; the member has to open it first.
  expect(onSubmitted).not.toHaveBeenCalled();
  await form.getByRole("button", { name: "Open DP-7" }).click();
  // `show` passes no `onOpen`, so opening the known sale falls back to `onSubmitted`.
  expect(onSubmitted).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: "DP-7" }));
  expect(sent.filter(({ route }) => route === SUBMIT)).toHaveLength(1);
});
