import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { clientRooms } from "../../mandates/records/clientLists";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { bookSummary, managedAssets, managedProperty, OWN_BOOK } from "../book/managedBook";
import { RealEstateWorkspace } from "./RealEstateWorkspace";

/**
 * Neither home carries a room_id, so the book by itself never says that it came from a settled
 * room.
 */
const HOMES = [
  { id: "cprop-1", title: "Quay 9", category: "completed", current_valuation_aed: 4_000_000 },
  { id: "cprop-2", title: "Orchard 3", category: "completed", current_valuation_aed: 6_000_000 },
];
const button = (name: string) => page.getByRole("button", { name, exact: true });
/**
 * A locator is looked up at each use, so one constant serves for whichever dialog is open at that
 * moment.
 */
const dialog = page.getByRole("dialog");
/**
 * The same words may stand in several places, and the first of them is enough.
 */
const seen = (text: string) => expect.element(page.getByText(text, { exact: true }).first()).toBeVisible();

/**
 * Renders a book of two homes and gives back the list of requests sent. The test's own answers are
 * spread last, so they replace the usual ones of the same route.
 */
function showBook(answers: Parameters<typeof standInHouse>[0] = {}, initialTab?: string) {
  const sent = standInHouse({
    "GET /client/re/summary": { total_gav_aed: 10_000_000 },
    "GET /client/re/properties": { properties: HOMES },
    "GET /client/re/properties/cprop-1": HOMES[0] ?? {},
    "GET /client/rooms/C": () => Response.json([]),
    ...answers,
  });
  const view = <RealEstateWorkspace client={{ id: "C" }} initialTab={initialTab} legacyPortfolioRender={() => null} />;
  return render(view).then(() => sent);
}

afterEach(async () => {
  vi.unstubAllGlobals();
  const left = [bookSummary.refresh(OWN_BOOK), managedAssets.refresh(OWN_BOOK), clientRooms.refresh("C")];
  await Promise.all([...left, managedProperty.refresh("cprop-1")]);
});

// Two of the three readings fail. The page must say so and show dashes: "AED 0" or "No properties
// found" would state something that nobody has read.
test("what can't be read is neither nothing nor empty", async () => {
  const closed = refused(503, "The book is closed.");
  await showBook({ "GET /client/re/summary": closed, "GET /client/re/properties": closed });
  await seen("Notice: The book is closed.");
  await seen("Your book could not be read.");
  await seen("Blended LTV: —");
  expect(document.body.textContent).not.toMatch(/AED 0|No properties found|No scheduled/);
});

test("an empty book isn't said to hold nothing that matches a filter", async () => {
  await showBook({ "GET /client/re/properties": { properties: [] } });
  await expect.element(page.getByText(/^Your book holds no property yet\./)).toBeVisible();
  expect(document.body.textContent).not.toContain("No properties found");
});

// A 409 would be the same on a second try, so it can just be dismissed. After a 500 the sale may
// still go through, so it can be retried.
test.each([
  [409, "Dismiss", "Retry"],
  [500, "Retry", "Dismiss"],
])("a sale that is refused with %i offers “%s”, not “%s”", async (status, offered, other) => {
  const told = "The House has this property on record for sale already, as DP-1.";
  await showBook({ "POST /client/re/properties/cprop-1/initiate-disposal": refused(status, told) });
  await page
    .getByRole("button", { name: /^Sell \/ Dispose/ })
    .first()
    .click();
  await seen(`Notice: ${told}`);
  expect(button(other).elements()).toEqual([]);
  await expect.element(button(offered)).toBeVisible();
});

// The list of homes stays the same throughout and names no room. The count can fall from 2 to 1
// and then to nothing only because the page itself remembers which rooms it has promoted.
test("a settled home that was taken in leaves the banner, which goes on to the next", async () => {
  const rooms = ["R1", "R2"].map((id) => ({ id, status: "signed" }));
  const sent = await showBook({
    "GET /client/rooms/C": () => Response.json(rooms),
    "POST /client/re/properties/from-acquisition": { id: "cprop-1" },
  });
  // In the first round R1 is promoted, in the second R2. The dossier has to be closed each time
  // before the banner can be reached again.
  for (const left of [2, 1]) {
    await expect.element(page.getByText(`You have ${left} settled Deal Room(s).`, { exact: false })).toBeVisible();
    await button("Promote to Managed Portfolio →").click();
    // Its dossier lies over the book.
    await expect.element(dialog).toBeVisible();
    await userEvent.keyboard("{Escape}");
    await expect.element(dialog).not.toBeInTheDocument();
  }
  await expect.element(button("Promote to Managed Portfolio →")).not.toBeInTheDocument();
  const taken = sent.filter(({ route }) => route.endsWith("/from-acquisition"));
  expect(taken.map(({ body }) => body.room_id)).toEqual(["R1", "R2"]);
});

// Quarterly is asked for and held back, monthly is answered at once, and then the quarterly answer
// arrives. It belongs to a period that is no longer chosen and must not replace AED 100.
test("a period's figures never stand under another one, whichever answer comes last", async () => {
  const quarter = heldAnswer();
  await showBook(
    {
      "GET /client/re/cashflow/waterfall?period=annual": { gross_rent: 1200 },
      "GET /client/re/cashflow/waterfall?period=quarterly": quarter.answer,
      "GET /client/re/cashflow/waterfall?period=monthly": { gross_rent: 100 },
    },
    "tenancy",
  );
  await seen("AED 1,200");
  await page.getByText("QUARTERLY", { exact: true }).click();
  await page.getByText("MONTHLY", { exact: true }).click();
  await seen("AED 100");
  quarter.give({ gross_rent: 300 });
  // Something that must not happen gives nothing to wait for, so a late answer gets 50 ms to do
  // its harm.
  await new Promise((done) => setTimeout(done, 50));
  await seen("AED 100");
  await expect.element(page.getByText("AED 300", { exact: true })).not.toBeInTheDocument();
});

// The second home's simulation is held back, so there is a time in which its name shows without
// figures. The first home's 4,500,000 must be gone by then, not when the new answer comes.
test("another home begins without the figures of the last one", async () => {
  const next = heldAnswer();
  const wealth = (total_projected_wealth_aed: number) => ({ hold_scenario: { total_projected_wealth_aed } });
  await showBook(
    {
      "POST /client/re/analytics/simulate": ({ property_id }) =>
        property_id === "cprop-1" ? wealth(4_500_000) : next.answer(),
    },
    "lab",
  );
  await seen("+AED 4,500,000");
  await seen("Quay 9");
  await page.getByRole("combobox").selectOptions("cprop-2");
  await seen("Orchard 3");
  await expect.element(page.getByText("+AED 4,500,000")).not.toBeInTheDocument();
  next.give(wealth(7_000_000));
  await seen("+AED 7,000,000");
});

// The second and third homes are both called "Orchard 3". Asked for by name, the lab shows the
// first match, cprop-2; asked for by id, it must show exactly that home, also after the move to
// the larger view.
test("the lab shows and sells the home that it was opened for, in the larger view, too, also where two have one name", async () => {
  const twins = [...HOMES, { ...HOMES[1], id: "cprop-3" }];
  const sent = standInHouse({
    "GET /client/re/summary": {},
    "GET /client/re/properties": { properties: twins },
    "GET /client/rooms/C": () => Response.json([]),
    "POST /client/re/analytics/simulate": {},
  });
  // Where the workspace is opened. Going to the larger view overwrites it with what the workspace
  // handed over.
  let place: [tab: string, home?: string] = ["lab", "Orchard 3"];
  // The key is made from the place, so a new place mounts a fresh workspace, as the larger view
  // does. With the place unchanged, a higher openSeq reaches the one that is already there.
  const view = (openSeq: number) => (
    <RealEstateWorkspace
      key={place.join()}
      client={{ id: "C" }}
      initialTab={place[0]}
      initialEntityId={place[1]}
      openSeq={openSeq}
      legacyPortfolioRender={() => null}
      onToggleFullWorkspace={(...next) => {
        // Kept without rendering; the next rerender picks it up.
        place = next;
      }}
    />
  );
  const screen = await render(view(1));
  const home = page.getByRole("combobox");
  await expect.element(home).toHaveValue("cprop-2");
  // The member moves to another home, and asking for the same place again has to lead back to
  // cprop-2.
  await home.selectOptions("cprop-1");
  await screen.rerender(view(2));
  await expect.element(home).toHaveValue("cprop-2");

  await home.selectOptions("cprop-3");
  await button("FULL WORKSPACE").click();
  // The fresh workspace knows the home just from what was handed over. Had that been the name,
  // cprop-2 would show here.
  await screen.rerender(view(3));
  await expect.element(home).toHaveValue("cprop-3");
  // The id that was handed over is meant for the lab and must not open that home's dossier.
  await expect.element(dialog).not.toBeInTheDocument();
  await button("Instruct House Disposal →").click();
  const sale = "POST /client/re/properties/cprop-3/initiate-disposal";
  await vi.waitFor(() => expect(sent.map(({ route }) => route)).toContain(sale));
});

// Counted as zero, the missing valuation would give a gain of 0 − 3,850,000, a loss of the whole
// price. The dossier must show dashes in its place.
test("a home that nobody has valued has no gain, and not the loss of its price", async () => {
  // The undefined stands after the spread, so it takes away the valuation of 4,000,000.
  const home = { ...HOMES[0], current_valuation_aed: undefined, acquisition_price_aed: 3_850_000 };
  await showBook({ "GET /client/re/properties/cprop-1": home });
  await page.getByRole("article", { name: "Quay 9" }).getByRole("button", { name: "Open Dossier →" }).click();
  await seen("80% Confidence Band: — – —");
  expect(dialog.element().textContent).toMatch(/UNREALIZED GAIN——/);
});

// The end of each row tells its state. The sold home must read ARCHIVED, with "vacant" nowhere in
// its row, whatever the case of the letters.
test("a home that was sold stays in the lease register, and isn't to let there", async () => {
  const sold = { ...HOMES[1], archived: true };
  await showBook(
    { "GET /client/re/properties": { properties: [HOMES[0], sold] }, "GET /client/re/waterfall": {} },
    "tenancy",
  );
  const row = (name: string) => page.getByRole("row").filter({ hasText: name });
  await expect.element(row("Quay 9")).toHaveTextContent(/VACANT$/);
  await expect.element(row("Orchard 3")).toHaveTextContent(/ARCHIVED$/);
  await expect.element(row("Orchard 3")).not.toHaveTextContent(/vacant/i);
});

// Changing tabs takes the form off the page, so what was typed has to be kept outside it. Once the
// form is opened again, the tenant must still be there.
test("a refused lease stays typed, also behind another tab", async () => {
  await showBook({ "POST /client/re/properties/cprop-1/leases": refused(422, "A lease needs its yearly rent.") });
  await page.getByRole("article", { name: "Quay 9" }).getByRole("button", { name: "Open Dossier →" }).click();
  await dialog.getByRole("tab", { name: "Tenancy & RERA 43" }).click();
  await button("+ Record / Renew Lease").click();
  await page.getByLabelText("Tenant Full Name / Entity").fill("Amara Lindqvist");
  await button("Save Lease").click();
  await seen("A lease needs its yearly rent.");
  await dialog.getByRole("tab", { name: "Financing & Covenants" }).click();
  await dialog.getByRole("tab", { name: "Tenancy & RERA 43" }).click();
  await button("+ Record / Renew Lease").click();
  await expect.element(page.getByLabelText("Tenant Full Name / Entity")).toHaveValue("Amara Lindqvist");
});

// The lease is recorded elsewhere after the form was opened. The first save finds that out, sends
// nothing and shows the other lease; the second save, made with that in sight, is sent.
test("a lease that another device has recorded isn't written over before it was seen", async () => {
  let home: object = { ...HOMES[0] };
  const sent = await showBook({ "GET /client/re/properties/cprop-1": () => home });
  await page.getByRole("article", { name: "Quay 9" }).getByRole("button", { name: "Open Dossier →" }).click();
  await dialog.getByRole("tab", { name: "Tenancy & RERA 43" }).click();
  await button("+ Record / Renew Lease").click();
  await page.getByLabelText("Tenant Full Name / Entity").fill("Amara Lindqvist");
  // A new object replaces the old one, and the route's function hands it out from the next reading
  // on.
  home = { ...home, lease_info: { id: "L-1", tenant_name: "Nora Blix" } };
  await button("Save Lease").click();
  await expect.element(page.getByText(/^This was changed elsewhere since you began/)).toBeVisible();
  await seen("Nora Blix");
  const written = () => sent.filter(({ route }) => route.endsWith("/leases"));
  // Checked after the notice is visible, when the first save has already run its course.
  expect(written()).toEqual([]);
  await button("Save Lease").click();
  await vi.waitFor(() => expect(written()).toHaveLength(1));
});

// The first form is discarded while its home is still being recorded. When that answer comes, it
// may announce Harbour 1 but must not close the second form or empty its title.
test("a home recorded late leaves the form open that was opened meanwhile", async () => {
  const created = heldAnswer();
  await showBook({ "POST /client/re/properties": created.answer });
  const title = page.getByLabelText("PROPERTY TITLE / NICKNAME");
  await button("+ Add Property").click();
  await title.fill("Harbour 1");
  await button("Add to Asset Book").click();
  await userEvent.keyboard("{Escape}");
  await button("Discard").click();
  await button("+ Add Property").click();
  await title.fill("Harbour 2");
  created.give({ id: "cprop-3" });
  // Looks through the page's whole text, because the words are read out and need not be visible.
  await expect.poll(() => document.body.textContent).toContain("Harbour 1 is in your book.");
  await expect.element(title).toHaveValue("Harbour 2");
});
