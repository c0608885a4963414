/*
 * Renders the list for one client with no mandates and one with a single disposal, presses the
 * Purchase filter and checks which sentence explains the empty list.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { standInHouse } from "../../session/standInHouse";
import { MandateListSection } from "./MandateListSection";

afterEach(() => vi.unstubAllGlobals());

// C-2 has one row, DP-1, which the Purchase filter hides; C-1 has no row that a filter could hide.
test.each([
  ["C-1", [], /^No mandates yet/],
  ["C-2", [{ id: "DP-1", status: "listed", active: true }], /^No mandates match the selected filter/],
])("a filter is blamed only for what it hides: %s", async (client, disposals, told) => {
  standInHouse({
    [`GET /client/requirements/${client}`]: [],
    [`GET /client/disposals/${client}`]: disposals,
  });
  await render(<MandateListSection clientId={client} open={() => {}} reload={async () => {}} />);
  await page.getByTestId("mandate-filter-purchase").click();
  await expect.element(page.getByText(told)).toBeVisible();
});
