/*
 * Renders the dossier in a real browser page and reads it as a member would, going through the
 * tabs by their roles and names. The cases cover withheld figures, a fold that outlasts a change
 * of tab, and which status decides whether nearby places are listed.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { PropertyIntelligenceDossier } from "./PropertyIntelligenceDossier";

/**
 * The weight is a share of one: 0.1234 is expected as 12.3% in the table.
 */
const sale = {
  transaction_number: "T-1",
  area_sqft: 1200,
  size_diff_pct: 4.5,
  price_aed: 2_400_000,
  norm_weight: 0.1234,
};

test("what the evidence doesn't vouch for is withheld, whatever figures come with it", async () => {
  // The null among the comparables is dropped, which leaves two of the three required. The second
  // sale carries both weights, and its weight_pct of 12 is expected to win over norm_weight.
  await render(
    <PropertyIntelligenceDossier
      intel={{
        valuation: {
          valuation_status: "insufficient_evidence",
          estimated_value_aed: 2_345_678,
          confidence_low_aed: 2_300_001,
          confidence_high_aed: 2_400_001,
          weighted_psf_aed: 1987,
          qualifying_comps: [sale, null, { ...sale, price_aed: undefined, weight_pct: 12 }],
        },
        rental_roi: { status: "pending", gross_yield_pct: 6.54, basis_note: "Two leases only" },
        land_intelligence: { status: "verified_parameters" },
      }}
    />,
  );
  const told = () => document.body.textContent ?? "";
  // The same words stand twice, in the status chip and as the value of the valuation card.
  expect(page.getByText("Insufficient Qualifying Comps (2 of 3 Required)").elements()).toHaveLength(2);
  await expect.element(page.getByText("Two leases only")).toBeVisible();
  for (const name of ["DLD Evidence & Valuation", "Rental Yield & Ejari", "Illustrative Capital Sensitivity"]) {
    await page.getByRole("tab", { name }).click();
    // "FEASIBILITY" must be absent as well: land_intelligence is given, but asset_mode isn't
    // "land".
    for (const figure of ["2,345,678", "2,300,001", "1,987", "6.54", "FEASIBILITY"])
      expect(told()).not.toContain(figure);
    if (name.startsWith("DLD")) {
      expect(told()).toContain("(2 QUALIFYING SPOT SALE COMPARABLES)");
      // Both sales share the number T-1, so they are told apart by position.
      await expect
        .element(page.getByRole("row", { name: "T-1" }).first())
        .toHaveTextContent(/1,200 sqft\+4\.5%.*12\.3%$/);
      await expect.element(page.getByRole("row", { name: "T-1" }).last()).toHaveTextContent(/—.*12%$/);
    }
  }
});

test("registrations that were folded away stay so while the member looks elsewhere", async () => {
  // The records arrive as JSON text here, not as an array, and must still be read.
  await render(
    <PropertyIntelligenceDossier intel={{ valuation: { excluded_or_historical_records: JSON.stringify([sale]) } }} />,
  );
  const evidence = page.getByRole("tab", { name: "DLD Evidence & Valuation" });
  await evidence.click();
  await expect.element(page.getByRole("rowheader", { name: "T-1" })).toBeVisible();
  await page.getByRole("heading", { name: /\(1 RECORD NOT USED/ }).click({ force: true });
  await page.getByRole("tab", { name: "Rental Yield & Ejari" }).click();
  // Leaving the tab unmounts its content, so the fold survives only because the dossier itself
  // holds that state.
  await evidence.click();
  await expect.element(page.getByRole("button", { name: "SHOW" })).toBeVisible();
  expect(page.getByRole("rowheader", { name: "T-1" }).elements()).toEqual([]);
});

test("a group of places is listed unless its own status, or the whole index, says otherwise", async () => {
  // Schools have their own "verified" status, which outranks the index's "unavailable". Parks have
  // "none_within_radius", so Marina Park isn't listed although it is given. Metro has no status of
  // its own and follows the index.
  await render(
    <PropertyIntelligenceDossier
      intel={{
        location_intelligence: {
          status: "unavailable",
          categories: { schools: { status: "verified" }, parks: { status: "none_within_radius" } },
          schools: [
            { name: "Harbour School", straight_line_km: 1.2, rating: 4.5, user_ratings_total: 90 },
            "Bay School",
          ],
          parks: ["Marina Park"],
          metro_and_transit: ["Marina Station"],
        },
      }}
    />,
  );
  await expect.element(page.getByText("1.20 km straight-line · 4.5★ (90)")).toBeVisible();
  // Bay School is a bare name, without distance or rating.
  await expect.element(page.getByText("— · Rating N/A")).toBeVisible();
  await expect.element(page.getByText("0 within 3.0 km (straight-line)")).toBeVisible();
  expect(page.getByText("Unavailable / Pending Index").elements()).toHaveLength(3);
});
