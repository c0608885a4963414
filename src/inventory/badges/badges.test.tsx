import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { InventoryBadges } from "./InventoryBadges";
import { InventoryGroupFilterBar } from "./InventoryGroupFilterBar";

const withheld = { ref: "LI-1", withheld: "no permit", org_name: "Harbour", completion_status: "ready" };
const owned = { ref: "LI-2", is_zorv_qent_owned: true, saved: true };
const steward = { stewardship_only: true, stewardship_label: "SETTLED TITLE" };

test.each([
  ["client", withheld, {}, ["ZORV QENT LISTING", "READY"]],
  ["broker", withheld, {}, ["WITHHELD · NO PERMIT", "READY"]],
  ["house", withheld, {}, ["Harbour", "WITHHELD · NO PERMIT"]],
  ["house", owned, {}, ["ZORV QENT-OWNED", "PUBLISHED · ZORV QENT LISTING", "ZORV QENT-OWNED", "SAVED"]],
  ["agent", owned, {}, ["PUBLISHED · ZORV QENT LISTING", "SAVED"]],
  ["client", steward, {}, ["SETTLED TITLE"]],
  ["investor", steward, { showPublication: true }, ["ZORV QENT LISTING"]],
  ["client", { stewardship_only: true }, {}, []],
  ["client", {}, { showPublication: null, saved: true }, ["SAVED"]],
  [
    "staff",
    { inventory_groups: ["developer", "broker", "agent", "client_resale", "zorv_qent_owned"], channel: "csv" },
    {},
    ["DEVELOPER", "BROKER", "AGENT", "+2", "VIA IMPORT"],
  ],
])("as %s sees it: %o %o", async (audience, item, options, chips) => {
  const { container } = await render(<InventoryBadges item={item} audience={audience} {...options} />);
  const shown = [...container.querySelectorAll("span:not(:has(span))")].map((chip) => chip.textContent);
  expect(shown).toEqual(chips);
});

test("the House narrows its book by group, and sees that reviews wait", async () => {
  const onChange = vi.fn();
  const counts = { all: 12, agent: 0, source_review: 3 };
  const view = await render(<InventoryGroupFilterBar value="agent" counts={counts} onChange={onChange} />);
  const buttons = page.getByRole("button").elements();
  expect(buttons.map((button) => button.textContent)).toEqual([
    ...["All · 12", "Developer", "Zorv Qent-Owned", "Broker", "Agent · 0", "Client Resale"],
    ...["Capital Investor Resale", "Source Review · 3"],
  ]);
  await expect.element(page.getByRole("button", { pressed: true })).toHaveTextContent("Agent · 0");
  await page.getByRole("button", { name: "Source Review" }).click();
  expect(onChange).toHaveBeenCalledWith("source_review");
  await view.rerender(<InventoryGroupFilterBar audience="broker" counts={counts} />);
  expect(page.getByRole("button").elements()).toEqual([]);
});
