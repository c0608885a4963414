import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { standInHouse } from "../../session/standInHouse";
import { MandateWorkspace } from "./MandateWorkspace";

afterEach(() => {
  clearAllClientSessionCaches();
  vi.unstubAllGlobals();
});

test("a draft that was withdrawn elsewhere is submitted as another mandate, which is active until it is withdrawn", async () => {
  /** As the House has them, one for each key. */
  const kept = new Map<unknown, ReplyRecord>();
  standInHouse({
    "GET /client/requirements/C-1": () => [...kept.values()],
    "GET /client/disposals/C-1": [],
    "GET /client/mandates/C-1": [],
    "POST /client/requirements": (given) => {
      const lifecycle_state = given.auto_activate ? "active" : "draft";
      const record = kept.get(given.dedup_key) ?? { ...given, id: `CM-${kept.size + 1}`, lifecycle_state };
      kept.set(given.dedup_key, record);
      return record;
    },
    "PATCH /client/requirements/CM-2": ({ status }) => withdraw("CM-2", status),
  });
  const withdraw = (id: string, lifecycle_state: unknown = "withdrawn") => {
    for (const [key, record] of kept) if (record.id === id) kept.set(key, { ...record, lifecycle_state });
    return {};
  };

  await render(<MandateWorkspace client={{ id: "C-1" }} opensComposer />);
  await page.getByLabelText("Budget · Maximum *").fill("4,000,000");
  await page.getByRole("button", { name: "Save as Draft" }).click();
  await expect.element(page.getByText("Draft saved as CM-1")).toBeVisible();
  withdraw("CM-1");
  await page.getByTestId("workspace-submit-purchase-btn").click();
  await expect.element(page.getByText("Purchase Mandate Active · CM-2")).toBeVisible();
  expect([...kept.values()].map(({ budget_max }) => budget_max)).toEqual([4_000_000, 4_000_000]);

  const row = page.getByTestId("mandate-row-CM-2");
  await row.getByRole("button", { name: "Withdraw" }).click();
  await row.getByRole("button", { name: "Confirm" }).click();
  await expect.element(page.getByText("Mandate Withdrawn · CM-2")).toBeVisible();
  expect(page.getByText(/is active/).elements()).toEqual([]);
});
