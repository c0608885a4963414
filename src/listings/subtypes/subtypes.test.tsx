/*
 * Renders the form and the summary in a browser and checks the asset class tests against a table
 * of names.
 */
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { CommercialSpecsSummary } from "./CommercialSpecsSummary";
import { isCommercialAssetClass, isLandAssetClass } from "./commercialSubtypes";
import { DynamicPropertyFormFields } from "./DynamicPropertyFormFields";

test("a form asks what its kind needs, and an unknown kind is an office", async () => {
  const onChange = vi.fn();
  const view = await render(
    <DynamicPropertyFormFields value={{ frontage_m: 8 }} subtype="retail_shop" onChange={onChange} />,
  );
  await expect.element(page.getByRole("spinbutton", { name: "Frontage (Meters)" })).toHaveValue(8);
  await page.getByRole("spinbutton", { name: "Unit BUA (SQFT) *" }).fill("2500");
  // Typed figures stay texts, and the built-up area is written under both its names.
  expect(onChange).toHaveBeenLastCalledWith({ frontage_m: 8, size_sqft: "2500", bua_sqft: "2500" });
  await page.getByRole("combobox", { name: "Occupancy Status" }).selectOptions("Tenanted");
  // The size typed before is absent because the mock never hands the new record back as the value.
  expect(onChange).toHaveBeenLastCalledWith({ frontage_m: 8, occupancy_status: "Tenanted" });
  await view.rerender(<DynamicPropertyFormFields subtype="castle" onChange={onChange} disabled />);
  // Only the office kind asks for a building grade, so finding it proves the fallback.
  await expect.element(page.getByLabelText("Building Grade")).toBeDisabled();
  // The office has eight fields, one child each.
  expect(page.getByTestId("dynamic-commercial-form-fields").element().children).toHaveLength(8);
});

test("a property is summed up by what is known of it", async () => {
  const view = await render(
    <CommercialSpecsSummary
      specs={{ frontage_m: 0, power_capacity_kw: 120, loading_bays_count: "0" }}
      subtype="castle"
    />,
  );
  // The number 0 counts as unknown and is left out, while the text "0" is kept. List items follow
  // each other without a space.
  await expect
    .element(page.getByTestId("commercial-specs-summary"))
    .toHaveTextContent("TYPE: castlePOWER: 120 kWBAYS: 0");
  await view.rerender(<CommercialSpecsSummary />);
  expect(page.getByTestId("commercial-specs-summary").elements()).toEqual([]);
});

test.each([
  ["Office ", true, false],
  ["retail", true, false],
  ["development_plot", true, true],
  ["permitted_land", false, true],
  ["villa", false, false],
  [undefined, false, false],
])("%s is commercial: %s, land: %s", (name, commercial, land) => {
  // Both answers are compared at once, as the land kinds may be true for both.
  expect([isCommercialAssetClass(name), isLandAssetClass(name)]).toEqual([commercial, land]);
});
