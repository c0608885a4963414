import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { refused, standInHouse } from "../../session/standInHouse";
import { raise } from "../../shell/houseEvents";
import { buildListingIntake } from "../drafts/listingIntake";
import { ChatDisposalListingCard } from "./ChatDisposalListingCard";

// Text typed into the card and lists read from the House are held outside the component, so they
// are dropped before the next test uses the same client.
afterEach(() => {
  clearAllClientSessionCaches();
  vi.unstubAllGlobals();
});

const SUBMIT = "POST /client/disposals";
const LIST = "GET /client/disposals/CL-1";
const prefill = { asset_class: "villa", community: "Meydan", beds: 4, size_sqft: 5200 };
const docs = [{ id: "d1", name: "Deed.pdf" }];

/**
 * `filing` is spread last, so a test can replace the prefill or the papers as a whole.
 */
async function show(filing: Partial<Parameters<typeof buildListingIntake>[0]> = {}) {
  const host = { openSellDraft: vi.fn(), onDisposalSubmitted: vi.fn(), onInspect: vi.fn() };
  const card = buildListingIntake({ prefill, docs, ...filing });
  const view = await render(<ChatDisposalListingCard card={card} client={{ id: "CL-1" }} {...host} />);
  return { ...host, view, submit: view.getByTestId("submit-client-listing-btn") };
}

test("a home is sold with what its papers and the member say, and the full form takes over what was typed", async () => {
  // One answer is used up for each POST. The press with a blank community is stopped in the card
  // and takes none, so the refusal meets the second press and DP-3 the third.
  const answers = [refused(503, "The Desk is closed."), { id: "DP-3" }];
  const sent = standInHouse({ [LIST]: [], [SUBMIT]: () => answers.shift() ?? {} });
  const { view, submit, openSellDraft, onDisposalSubmitted } = await show();
  // A lone space must count as no community, which is why the field isn't simply emptied.
  await view.getByTestId("client-listing-community").fill(" ");
  await submit.click();
  await expect.element(view.getByRole("alert")).toHaveTextContent("Please provide the property community");
  await view.getByTestId("client-listing-community").fill("Meydan One");
  await view.getByTestId("client-listing-price").fill("4.5 million");
  await view.getByTestId("open-full-sell-form").click();
  // "4.5 million" has become plain digits by the time the full form receives it.
  expect(openSellDraft).toHaveBeenCalledWith(
    expect.objectContaining({ asset_class: "villa", community: "Meydan One", expectation_aed: "4500000" }),
  );
  await submit.click();
  await expect.element(view.getByRole("alert")).toHaveTextContent("The Desk is closed.");
  await submit.click();
  await vi.waitFor(() => expect(onDisposalSubmitted).toHaveBeenCalledExactlyOnceWith({ id: "DP-3" }));
  // The refused press must not have cost the member the typed text. The numbers of the prefill,
  // such as 4 beds, go out as text.
  expect(sent.findLast(({ route }) => route === SUBMIT)?.body).toEqual({
    ...{ asset_class: "villa", community: "Meydan One", building: "", unit_no: "", title_deed_ref: "" },
    ...{ expectation_aed: "4500000", beds: "4", size_sqft: "5200", doc_node_ids: ["d1"] },
  });
});

// The card holds papers d1 and d2 and the deed 10944/2023. A row is its own if it has both papers,
// or one paper together with the deed; a single match isn't enough, and another card's key rules
// the row out.
test.each([
  ["its papers", { doc_node_ids: ["d1", "d2"], active: false }, "DP-9"],
  ["its papers, which another card gave", { doc_node_ids: ["d1", "d2"], dedup_key: "other" }, ""],
  ["one of them and its deed", { doc_node_ids: ["d1"], title_deed_ref: "10944/2023" }, "DP-9"],
  ["one of them", { doc_node_ids: ["d1"] }, ""],
  ["its deed", { title_deed_ref: "10944/2023" }, ""],
])("a sale on record with %s is the card's, or not", async (_, row, reference) => {
  standInHouse({ [LIST]: [{ id: "DP-9", status: "submitted", ...row }] });
  const passport = { id: "d2", name: "Passport.pdf" };
  const { view, submit } = await show({ docs: [...docs, passport], prefill: { title_deed_ref: "10944/2023" } });
  if (reference) await expect.element(view.getByText(reference)).toBeVisible();
  else await expect.element(submit).toBeVisible();
});

test("a sale that was withdrawn is no longer told as submitted, until its home is given again", async () => {
  // Holds the card's one paper, so the row is recognised as its sale although it is over.
  const withdrawn = { id: "DP-9", doc_node_ids: ["d1"], lifecycle_state: "withdrawn", active: false };
  const sales: object[] = [withdrawn];
  standInHouse({ [LIST]: () => sales });
  const { view, submit } = await show();
  await expect.element(view.getByText("WITHDRAWN")).toBeVisible();
  await expect.element(view.getByText("DP-9")).toBeVisible();
  // Neither the promise of a valuation nor the form may stand beside the withdrawn sale.
  expect([...view.getByText(/Submitted|will issue/).elements(), ...submit.elements()]).toEqual([]);
  sales.push({ id: "DP-10", doc_node_ids: ["d1"], active: true });
  raise("zq:disposals-updated", {});
  await expect.element(view.getByText("DP-10")).toBeVisible();
  await expect.element(view.getByText(/Submitted/)).toBeVisible();
});

test("that the House has it comes into sight, however much shorter than the form it is", async () => {
  const sales: object[] = [];
  const record = () => {
    sales.push({ id: "DP-11", doc_node_ids: ["d1"], active: true });
    return { id: "DP-11" };
  };
  standInHouse({ [LIST]: () => sales, [SUBMIT]: record });
  const { view, submit, onDisposalSubmitted } = await show();
  // The card learns its reference from the list, so the host's mock has to raise the event that
  // has the list read again.
  onDisposalSubmitted.mockImplementation(() => raise("zq:disposals-updated", {}));
  // The tall padding makes the page scroll, so when the short confirmation replaces the form it
  // could end up outside the window.
  view.container.style.padding = "2000px 0";
  submit.element().scrollIntoView();
  await submit.click();
  await expect.element(view.getByText("DP-11")).toBeInViewport({ ratio: 1 });
});

test("a home whose title deed the House has on record is neither given to it again nor told as given", async () => {
  // The row shares the deed with the card but none of its papers, so the card still shows the form
  // and the refusal comes on pressing submit.
  const sale = { id: "DP-9", status: "listed", active: true, title_deed_ref: "10944/2023" };
  const sent = standInHouse({ [LIST]: [sale] });
  const { view, submit, onDisposalSubmitted } = await show({ prefill: { ...prefill, title_deed_ref: "10944/2023" } });
  await submit.click();
  await expect
    .element(view.getByRole("alert"))
    .toHaveTextContent("on record for sale already, as DP-9. To sell another");
  expect(onDisposalSubmitted).not.toHaveBeenCalled();
  // The refusal has to come before anything is posted, or the House would hold the same home
  // twice.
  expect(sent.filter(({ route }) => route === SUBMIT)).toEqual([]);
});
