import { afterEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { setPageViews } from "../../workspace/panels/pageViews";
import { getMandateDraft, upsertMandateDraft } from "../drafts/mandateDraftStore";
import { syncMandateCardDraft } from "../drafts/mandateNews";
import { InteractiveMandateCard } from "./InteractiveMandateCard";

// Drafts and lists outlive an unmounted card, so they are cleared here rather than left to the
// rendering.
afterEach(() => {
  clearAllClientSessionCaches();
  vi.unstubAllGlobals();
});

let cards = 0;
/**
 * Drafts are stored under this key, so a new number for each card keeps one test's draft away from
 * another's: T-1, then T-2.
 */
const keyOfNext = () => `client.disposals.submit::T-${++cards}`;
/**
 * `data` changes single terms, while `more` is spread last over the card itself and can replace
 * even its status.
 */
const sale = (key: string, data: object = {}, more: object = {}) => ({
  ...{ mandate_type: "disposal", dedup_key: key, status: "pending_confirmation" },
  data: { community: "Downtown Dubai", asking_price_aed: "7850000", ...data },
  ...more,
});

/**
 * `more` comes after the host's mocks, so a test can add or replace any prop.
 */
async function show(card: object, more: object = {}) {
  const host = { onOpenPanel: vi.fn(), onConfirmed: vi.fn() };
  const view = await render(
    <InteractiveMandateCard
      card={{ ...card }}
      client={{ id: "CL/1" }}
      activeConversationId="C-1"
      {...host}
      {...more}
    />,
  );
  return { ...host, view, submit: view.getByTestId("mandate-card-submit-btn"), field: view.getByLabelText };
}

/**
 * The client's id holds a slash, which has to arrive encoded as %2F or it would split the path.
 */
const LIST = "GET /client/disposals/CL%2F1";
const SUBMIT = "POST /client/disposals";

test("a sale is completed, refused, sent again and confirmed, and a second press sends nothing", async () => {
  const key = keyOfNext();
  // Holds back the second reply, so that the busy card can be looked at before `give` lets the
  // reply through.
  const held = heldAnswer();
  const answers = [refused(503, "The Desk is closed."), held.answer()];
  const sent = standInHouse({ [LIST]: [], [SUBMIT]: () => answers.shift() ?? {} });
  const { view, submit, field, onConfirmed, onOpenPanel } = await show(sale(key));
  const posts = () => sent.filter(({ route }) => route === SUBMIT);

  // The card has no deed yet, so this press must end in the card and use up no answer.
  await submit.click();
  await expect.element(view.getByRole("alert")).toHaveTextContent("Please provide a Title Deed reference");
  const deed = field("Title Deed Reference *");
  await expect.element(deed).toHaveAttribute("aria-invalid", "true");
  await deed.fill("DD-77120");
  // Mending the field takes the complaint away without another press.
  await expect.element(view.getByRole("alert")).not.toBeInTheDocument();

  await submit.click();
  await expect.element(view.getByRole("alert")).toHaveTextContent("The Desk is closed.");
  await expect.element(deed).toHaveValue("DD-77120");
  await submit.click();
  // The disabled button is what keeps a second press from sending the mandate twice while the
  // reply is out.
  await expect.element(submit).toBeDisabled();
  await expect.element(view.getByTestId("mandate-card-status")).toHaveTextContent("PERSISTING…");
  held.give({ id: "DP-1048" });
  await expect.element(view.getByTestId("mandate-card-status")).toHaveTextContent("CONFIRMED · DP-1048");
  await expect.element(view.getByText(/^Asset in Downtown Dubai · Asking AED 7,850,000\. Track/)).toBeVisible();
  await expect.element(submit).not.toBeInTheDocument();
  await view.getByTestId("mandate-card-open-dossier-btn").click();
  expect(onOpenPanel).toHaveBeenCalledExactlyOnceWith("disposal", "DP-1048");
  expect(onConfirmed).toHaveBeenCalledExactlyOnceWith({ id: "DP-1048" }, "disposal");
  // Three presses, two requests: the one without a deed was not sent. The second request carries
  // the deed that was typed before the refusal.
  expect(posts()).toHaveLength(2);
  expect(posts()[1]?.body).toMatchObject({ title_deed_ref: "DD-77120", dedup_key: key, conversation_id: "C-1" });
});

test("the confirmation comes into sight, however much shorter than the form it is", async () => {
  const key = keyOfNext();
  standInHouse({ [LIST]: [], [SUBMIT]: { id: "DP-7" } });
  const { view, submit } = await show(sale(key, { title_deed_ref: "1/2024" }));
  const status = view.getByTestId("mandate-card-status");
  // Makes the page far taller than the window, so that the confirmation would be out of sight if
  // the card didn't bring it back.
  view.container.style.padding = "2000px 0";
  await submit.click();
  await expect.element(status).toHaveTextContent("CONFIRMED · DP-7");
  await expect.element(status).toBeInViewport();
});

test("a removed deed isn't sent, nor does it come back with the card", async () => {
  const key = keyOfNext();
  const sent = standInHouse({ [LIST]: [], "POST /workspace/upload-doc": { id: "D-2", name: "plan.pdf" } });
  // The card names D-1 twice, as its deed and among its papers, and removing it has to undo both.
  const card = sale(
    key,
    { deed_node_id: "D-1", title_deed_ref: "1/2024" },
    { docs: [{ node_id: "D-1", name: "Deed" }] },
  );
  const first = await show(card);
  await first.view.getByRole("button", { name: "Remove Deed" }).click();
  await expect.element(first.view.getByText("Supporting Vault Documents (0)")).toBeVisible();
  // Unmounting and then showing the same card again imitates a return to the conversation. The
  // card still names D-1, so the removal must have been kept in the stored draft.
  await first.view.unmount();

  const { view, submit } = await show(card);
  await expect.element(view.getByText("Supporting Vault Documents (0)")).toBeVisible();
  // The file input is found by its type, since it is not reached by a label here.
  const chooser = view.container.querySelector<HTMLInputElement>("input[type=file]");
  if (chooser) await userEvent.upload(chooser, new File(["plan"], "plan.pdf"));
  await expect.element(view.getByTestId("mandate-card-doc-D-2")).toHaveTextContent("plan.pdf");
  await submit.click();
  // The list is read again after the post, so the post is the last request but one.
  await vi.waitFor(() => expect(sent.slice(-2).map(({ route }) => route)).toEqual([SUBMIT, LIST]));
  // The uploaded plan takes the removed deed's place, so D-2 goes out both as a paper and as the
  // deed.
  expect(sent.at(-2)?.body).toMatchObject({ doc_node_ids: ["D-2"], deed_node_id: "D-2" });
});

const HOME = { doc_node_ids: ["D-1"], title_deed_ref: "1/2024" };

// The card has reference DP-1, paper D-1 and deed 1/2024. A row with its key confirms it even
// under another id, but a foreign key rules a row out even under the same id. Without a key, the
// reference alone will do, or the deed together with a paper. Drafts and withdrawn sales don't
// confirm.
test.for<[string, object[], boolean]>([
  ["its own key", [{ id: "DP-7", dedup_key: "KEY", status: "submitted" }], true],
  ["a draft under its key", [{ id: "DP-7", dedup_key: "KEY", lifecycle_state: "draft" }], false],
  ["its reference under another key", [{ id: "DP-1", dedup_key: "other", status: "listed" }], false],
  ["its reference alone", [{ id: "DP-1", status: "listed" }], true],
  ["its deed and a paper, which came without a key", [{ id: "DP-7", ...HOME }], true],
  ["its deed and a paper, of a sale that was withdrawn", [{ id: "DP-7", ...HOME, active: false }], false],
  ["a paper, which may be a passport", [{ id: "DP-7", ...HOME, title_deed_ref: "" }], false],
])("the House's list confirms a card by %s, or not", async ([, rows, confirms]) => {
  const key = keyOfNext();
  // The key is made when the test runs, so the table holds the word KEY, which is replaced in the
  // row's text.
  const sent = standInHouse({ [LIST]: JSON.parse(JSON.stringify(rows).replace("KEY", key)) });
  const { view, submit } = await show(sale(key, { title_deed_ref: "1/2024" }, { ref: "DP-1", docs: [{ id: "D-1" }] }));
  // The list must have been asked for first, or the cases that expect no confirmation could pass
  // before the House was even heard.
  await vi.waitFor(() => expect(sent.map(({ route }) => route)).toEqual([LIST]));
  const status = view.getByTestId("mandate-card-status");
  await expect.element(status).toHaveTextContent(confirms ? "CONFIRMED" : "INTERACTIVE MANDATE");
  if (!confirms) await expect.element(submit).toBeEnabled();
  // The stored draft has to agree with the card, since other views read it.
  expect(getMandateDraft(key)?.status === "confirmed").toBe(confirms);
});

test("a mandate whose answer was lost is confirmed by the House's list, and the conversation hears of it", async () => {
  const key = keyOfNext();
  const rows: object[] = [];
  // The House records the sale and then the connection fails, so the card gets an error for
  // something that has happened.
  const submitted = () => {
    rows.push({ id: "DP-8", dedup_key: key, status: "submitted", community: "Jumeirah Bay" });
    return Promise.reject(new TypeError("Failed to fetch"));
  };
  // Copies the rows on each reading, so the first reading stays empty when the sale is added
  // later.
  standInHouse({ [LIST]: () => [...rows], [SUBMIT]: submitted });
  const { view, submit, onConfirmed } = await show(sale(key, { title_deed_ref: "1/2024" }));
  await submit.click();
  await expect.element(view.getByText("CONFIRMED · DP-8")).toBeVisible();
  // The recorded community is shown, not the card's own Downtown Dubai.
  await expect.element(view.getByText(/^Asset in Jumeirah Bay/)).toBeVisible();
  // The conversation gets the row from the list, as there was no reply to hand on.
  expect(onConfirmed).toHaveBeenCalledExactlyOnceWith(rows[0], "disposal");
});

// The card says 7,850,000 and "Keys at noon". A different price or notes recorded as empty count
// as a difference; extra spaces don't, nor does a reply that leaves the notes out, because it says
// nothing about them.
test.each([
  ["on which it differs", 7_000_000, "Keys at noon", true],
  ["without the words that the member has added", 7_850_000, "", true],
  ["with all of them", 7_850_000, "Keys at  noon ", false],
  ["that say nothing of the words", 7_850_000, undefined, false],
])(
  "a mandate that was recorded before is shown on its recorded terms, %s",
  async (_how, asking_price_aed, notes, differs) => {
    const key = keyOfNext();
    const earlier = { id: "DP-9", community: "Downtown Dubai", asking_price_aed, notes };
    standInHouse({ [LIST]: [], [SUBMIT]: earlier });
    const { view, submit } = await show(sale(key, { title_deed_ref: "1/2024", notes: "Keys at noon" }));
    await submit.click();
    const price = asking_price_aed.toLocaleString("en-US");
    await expect.element(view.getByText(`Asking AED ${price}`)).toBeVisible();
    const told = view.getByText(/differ from what you typed last/);
    // Polled, since the notice may come a moment after the price; its count tells both cases
    // apart.
    await expect.poll(() => told.elements()).toHaveLength(differs ? 1 : 0);
  },
);

// Both rows end with 7,000,000 on record. The notice speaks of what the member typed last, so it
// may appear only if something was typed on this page.
test.each([
  ["that the card had proposed, as after a reload,", false],
  ["that the member has typed on this page", true],
])("terms %s are compared with those on record: %s", async (_whose, isTyped) => {
  const key = keyOfNext();
  const list = heldAnswer();
  standInHouse({ [LIST]: list.answer });
  // The card brings a typed price of its own, as one does after a reload; storing it as a draft
  // must not make it count as typed here.
  const card = sale(key, {}, { typed: { asking_price_aed: "7850000" } });
  syncMandateCardDraft(card);
  const { view, field } = await show(card);
  // The list is still held back, so the typing comes before the recorded terms do.
  if (isTyped) await field("Asking Price (AED)").fill("7,500,000");
  list.give([{ id: "DP-9", dedup_key: key, status: "submitted", asking_price_aed: 7_000_000 }]);
  await expect.element(view.getByText(/Asking AED 7,000,000/)).toBeVisible();
  expect(view.getByText(/differ from what you typed last/).elements()).toHaveLength(isTyped ? 1 : 0);
});

test("places and amounts stay as they are typed, and follow the mandate panel", async () => {
  standInHouse({ "GET /client/requirements/CL%2F1": [] });
  // Another shape of card: `tool_name` says what it is, and its terms lie under `args`.
  const card = { tool_name: "client.mandate.create", dedup_key: "P-1", args: { budget_max: 1_500_000 } };
  const { view, field } = await show(card);
  const places = field("Preferred Locations / Communities *");
  await places.click();
  // The field has to keep the trailing comma and space, or a second place could not be typed,
  // while the draft holds the parsed list with Marina alone.
  await userEvent.keyboard("Marina, ");
  await expect.element(places).toHaveValue("Marina, ");
  const budget = field("Budget Max (AED) *");
  await budget.click();
  // Puts the caret after the 1 of "1,500,000". The first digit gives "12,500,000" and the caret
  // must stay behind the 2, so that the 3 makes "123,500,000"; a caret thrown to the end would
  // give "125,000,003".
  await userEvent.keyboard("{Home}{ArrowRight}23");
  await expect.element(budget).toHaveValue("123,500,000");
  expect(getMandateDraft("P-1")?.draft).toMatchObject({ areas: ["Marina"], budget_max: 123_500_000 });

  // Writes to the store as the mandate panel would, and the open card has to take over both the
  // new places and the confirmation.
  upsertMandateDraft("P-1", { typed: { areas: ["JVC", "Palm"] } });
  await expect.element(places).toHaveValue("JVC, Palm");
  upsertMandateDraft("P-1", { status: "confirmed", entity_id: "CM-9" });
  await expect.element(view.getByTestId("mandate-card-confirmed-ref")).toHaveTextContent("CM-9");
});

test("an amount that can't be read keeps the mandate from being sent, also out of sight", async () => {
  const sent = standInHouse({ "GET /client/requirements/CL%2F1": [], "POST /client/requirements": { id: "CM-1" } });
  const card = { tool_name: "client.mandate.create", dedup_key: "P-2", args: { areas: ["Marina"] } };
  const { view, submit, field } = await show(card);
  const budget = field("Budget Max (AED) *");
  await budget.fill("3 or 4 million");
  // With the fields collapsed the bad amount is out of sight, and pressing submit must still be
  // stopped by it.
  await view.getByRole("button", { name: "COLLAPSE FIELDS" }).click();
  await submit.click();
  // The text stays as typed, so the member can mend it instead of starting over.
  await expect.element(budget).toHaveValue("3 or 4 million");
  await budget.fill("3.2 million");
  await submit.click();
  await expect.element(view.getByText("CONFIRMED · CM-1")).toBeVisible();
  const posts = sent.filter(({ route }) => route.startsWith("POST"));
  // One post in all: the press with the unreadable amount sent nothing, and "3.2 million" went out
  // as a number.
  expect(posts.map(({ body }) => body)).toMatchObject([{ budget_max: 3_200_000 }]);
});

// The row on the House's list outweighs the status that the card came with. Being inactive isn't
// the same as being withdrawn: a fulfilled sale stays confirmed.
test.for<[string, object, object, string]>([
  ["was confirmed here", { status: "confirmed", ref: "DP-3" }, { lifecycle_state: "withdrawn" }, "WITHDRAWN"],
  ["was a draft here", {}, { lifecycle_state: "withdrawn" }, "WITHDRAWN"],
  [
    "is sold",
    { status: "confirmed", ref: "DP-3" },
    { lifecycle_state: "fulfilled", active: false },
    "CONFIRMED · DP-3",
  ],
])("the House's list tells of a sale that %s how it stands", async ([, card, standing, told]) => {
  const key = keyOfNext();
  standInHouse({ [LIST]: [{ id: "DP-3", dedup_key: key, ...standing }] });
  const { view, submit } = await show(sale(key, {}, card));
  // The pattern is anchored at both ends, so a withdrawn sale can't pass with extra words such as
  // an old confirmation.
  await expect.element(view.getByTestId("mandate-card-status")).toHaveTextContent(new RegExp(`^${told}$`));
  await expect.element(view.getByTestId("mandate-card-confirmed-ref")).toHaveTextContent("DP-3");
  expect(submit.elements()).toEqual([]);
  // A standing sale has two such texts, that it is registered and where to track it; a withdrawn
  // one has neither.
  expect(view.getByText(/is registered|Track/).elements()).toHaveLength(told === "WITHDRAWN" ? 0 : 2);
});

test("a card without a panel to lead to leads nowhere", async () => {
  standInHouse({ [LIST]: [] });
  // Leaves the page without a mandate panel, so a button to the dossier would lead to nothing.
  setPageViews(["notes"]);
  const confirmed = await show(sale(keyOfNext(), {}, { status: "confirmed", mandate_ref: "DP-3" }));
  await expect.element(confirmed.view.getByText("CONFIRMED · DP-3")).toBeVisible();
  expect(confirmed.view.getByRole("button").elements()).toEqual([]);
  await confirmed.view.unmount();

  const onDismiss = vi.fn();
  // The `action_id` alone has to tell that this is a sale, as the card has no terms, key or type.
  const { view, submit } = await show({ action_id: "client.disposals.submit" }, { onDismiss });
  await expect.element(submit).toHaveTextContent("Confirm & Submit Disposal Mandate");
  expect(view.getByText("Open Mandate Panel ↗").elements()).toEqual([]);
  await view.getByRole("button", { name: "Dismiss" }).click();
  expect(onDismiss).toHaveBeenCalledOnce();
});

test("who gives a home that may be on record for sale is told so, and can't give the same one again", async () => {
  // The recorded home has a unit number and a longer community name than the card, so at first it
  // is a possible match and not a certain one.
  const known = { id: "DP-8", building: "Acacia Rise", unit_no: "907", community: "Dubai Hills Estate" };
  const sent = standInHouse({ [LIST]: [known], [SUBMIT]: { id: "DP-9" } });
  // Any words in the deed field let the form be sent, so the refusal below is about the home and
  // not about a missing deed.
  const home = { community: "Dubai Hills", building: "Acacia Rise", title_deed_ref: "will follow" };
  const { view, submit, field } = await show(sale(keyOfNext(), home));
  await expect
    .element(view.getByText("The House has Acacia Rise 907 on record for sale already, as DP-8."))
    .toBeVisible();
  // With the unit given, the home is the same as DP-8, and the notice turns into a refusal before
  // anything is posted.
  await field("Unit / Plot No.").fill("907");
  await submit.click();
  await expect.element(view.getByRole("alert")).toHaveTextContent("on record for sale already, as DP-8.");
  expect(sent.some(({ route }) => route === SUBMIT)).toBe(false);
  // The neighbouring unit is another home, so the same card may now be sent without being started
  // afresh.
  await field("Unit / Plot No.").fill("908");
  await submit.click();
  await expect.element(view.getByTestId("mandate-card-status")).toHaveTextContent("CONFIRMED · DP-9");
});
