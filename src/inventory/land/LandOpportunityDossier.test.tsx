/*
 * Renders the land dossier in a browser and checks the text a reader would see. The first test
 * feeds it a bare listing to pin the fallbacks, the second a full assessment to follow values
 * through the tabs, and the third covers the decision bar and the question button. factsOf turns
 * the tiles of the open tab into an object of labels and values, so a tab must be clicked before
 * its facts can be read.
 */
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { LandOpportunityDossier } from "./LandOpportunityDossier";

/** What stands below each label. */
const factsOf = (container: HTMLElement) =>
  Object.fromEntries(
    Array.from(container.querySelectorAll("dl > div"), ({ children: [label, value] }) => [
      label?.textContent,
      value?.textContent,
    ]),
  );
const tab = (name: string) => page.getByRole("tab", { name });

test("a bare listing fills what it can, and the rest says what is usual", async () => {
  // The figures disagree on purpose, as 45,000 times 4 is 180,000 and not 195,000, and the 0
  // months must give way to the usual total.
  const listing = {
    community: "Business Bay",
    plot_size_sqft: 45_000,
    gfa_sqft: 195_000,
    far: 4,
    permit_expiry: "2027-06-30",
    ask_price: 85_000_000,
    timeline_months: 0,
  };
  const { container } = await render(<LandOpportunityDossier listing={listing} record={listing} />);
  await expect.element(page.getByText("PENDING HOUSE APPROVAL — WITHHELD FROM DISTRIBUTION")).toBeVisible();
  // toEqual compares the whole tab, so a tile added, removed or renamed there must be changed here
  // too.
  expect(factsOf(container)).toEqual({
    Jurisdiction: "—",
    "Community / Master Plan": "Business Bay",
    "Plot No.": "—",
    "Title Deed No.": "—",
    "Ownership / Tenure": "—",
    "Encumbrances / Mortgages": "—",
    "Zoning Code": "—",
    "Permitted Use": "—",
    "Plot Area (SQFT)": "45,000 sqft",
    "Buildable GFA (SQFT)": "195,000 sqft",
    "FAR & Implied GFA Check": "FAR 4 · Implied 180,000 sqft (MISMATCH)",
    "Height Allowance": "—",
    "Construction Permit No.": "—",
    "Permit Authority": "—",
    "Permit Expiry & Status": "2027-06-30",
    "Infrastructure / Utilities": "—",
    "Road Access": "—",
  });
  await tab("COST & TIMELINE PRO-FORMA").click();
  // Without a cost record the price comes from ask_price, a missing amount shows a dash, and a
  // missing phase shows its usual range.
  expect(factsOf(container)).toMatchObject({
    "Land Acquisition Price": "AED 85,000,000",
    "Contingency Reserve": "—",
    "Superstructure & MEP Envelope": "12–16 mos",
  });
  await expect.element(page.getByText("PHASED TIMELINE BREAKDOWN (30 MONTHS TOTAL)")).toBeVisible();
});

test("an assessment is told tab by tab", async () => {
  // Fields are left out deliberately: one phase, one scenario with a single figure, and
  // comparables that are a plain text, a record with a price per square foot and one where that
  // price is 0.
  const assessment = {
    approval_gate: { approved_for_distribution: true, conflicts_and_flags: ["PERMIT_EXPIRED"] },
    cost_and_timeline: {
      professional_fees_aed: 900_000,
      professional_fees_pct: 8,
      phased_timeline: { substructure_months: 7 },
    },
    market_and_returns: {
      sellable_area_sqft: 153_000,
      achievable_rental_yield_pct: 6.2,
      scenarios: { base: { gdv_aed: 5 } },
      comparable_transactions: [
        "Canal Exchange, 2026",
        { project: "The Quorum", psf_aed: 2300, date: "2026-11-02" },
        { psf_aed: 0, price_aed: 4_700_000, source: "ADREC" },
      ],
    },
    epistemic_audit: {
      verified_facts: [{ field: "Plot", source: "DLD", evidence_doc: "deed.pdf" }],
      stated_assumptions: [{ field: "Exit price", assumption: "AED 2,400", basis: "Asked in the area" }],
      missing_information: [{ field: "Soil report" }],
      sources: [{ name: "deed.pdf" }],
    },
    calculation_inputs: { far: 4 },
  };
  // The assessment is passed as JSON text, which the dossier has to accept just like an object.
  const { container } = await render(<LandOpportunityDossier assessment={JSON.stringify(assessment)} />);
  await expect.element(page.getByText(/^APPROVED FOR MULTI-CHANNEL DISTRIBUTION/)).toBeVisible();
  await expect.element(page.getByText(/^⚠ PERMIT_EXPIRED: PERMIT EXPIRED — Construction permit/)).toBeVisible();
  await tab("COST & TIMELINE PRO-FORMA").click();
  expect(factsOf(container)).toMatchObject({
    "Professional / Consultant Fees": "AED 900,000 (8%)",
    "Substructure & Enabling Works": "7 mos",
  });
  await tab("COMPS & 3-SCENARIO MATRIX").click();
  // No efficiency_pct is given, so 85.0% is the usual value and not worked out from the area. The
  // missing yield on cost leaves a dash beside the 6.2%.
  expect(factsOf(container)).toMatchObject({
    "Sellable Area & Efficiency": "153,000 sqft (85.0%)",
    "Rental Yield & Yield on Cost": "6.2% · YoC —",
  });
  const rows = Array.from(container.querySelectorAll("tbody tr"), (row) =>
    Array.from(row.children, (cell) => cell.textContent).join("|"),
  );
  // The matrix keeps its three rows even though base alone has data, and shows a dash for each
  // figure not given.
  expect(rows).toEqual(["DOWNSIDE|—|—|—|—|—|—", "BASE CASE|—|AED 5|—|—|—|—", "UPSIDE|—|—|—|—|—|—"]);
  // A function, because the list items have to be read anew after each change of tab.
  const lines = () => Array.from(container.querySelectorAll("li"), (line) => line.textContent);
  // Name and price are neighbouring spans, so their texts join without a space. The second sale
  // has no source and shows DLD; the third has a psf_aed of 0 and so shows its full price.
  expect(lines()).toEqual([
    "Canal Exchange, 2026",
    "The Quorum · DLDAED 2,300/sqft · 2026-11-02",
    "Comparable Transaction · ADRECAED 4,700,000",
  ]);
  await tab("EPISTEMIC AUDIT").click();
  expect(lines()).toEqual([
    "Plot: VerifiedSource: DLD · deed.pdf",
    "Exit price: AED 2,400Basis: Asked in the area",
    "• Soil report",
  ]);
  // An exact match is needed because the fact's source line also contains "deed.pdf"; this one is
  // the chip under the evidence sources.
  await expect.element(page.getByText("deed.pdf", { exact: true })).toBeVisible();
  await expect.element(page.getByText("far: 4")).toBeVisible();
});

test("whoever decides sends the note along; without a way to decide there is no button", async () => {
  const onApprove = vi.fn();
  const onAskAi = vi.fn();
  const decline = page.getByRole("button", { name: "DECLINE" });
  // An empty listing is enough for the dossier to appear. No onDecline is passed, so its button
  // must be absent although canDecide is set.
  const view = await render(<LandOpportunityDossier listing={{}} canDecide {...{ onApprove, onAskAi }} />);
  await page.getByPlaceholder("House underwriting / distribution note…").fill("Go");
  await page.getByRole("button", { name: "APPROVE & DISTRIBUTE" }).click();
  expect(onApprove).toHaveBeenCalledWith("Go");
  expect(decline.elements()).toEqual([]);
  await page.getByRole("button", { name: "ASK DESK AI ABOUT THIS PLOT" }).click();
  // There is no assessment here, so the handler gets undefined and not the click event.
  expect(onAskAi).toHaveBeenCalledWith(undefined);
  // The reverse case: a handler without canDecide shows no button either.
  await view.rerender(<LandOpportunityDossier listing={{}} onDecline={vi.fn()} />);
  expect(decline.elements()).toEqual([]);
});
