/*
 * Drives the whole workspace in a browser against a stubbed House, to see what becomes of typed
 * text when its mandate is withdrawn meanwhile. In the first test the House keeps one record for
 * each `dedup_key`, so the text can only reach a new record if the page submits it under a new
 * key. The second starts from a draft that was over before the workspace was rendered.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { standInHouse } from "../../session/standInHouse";
import { raise } from "../../shell/houseEvents";
import { touchMandate, upsertMandateDraft } from "../drafts/mandateDraftStore";
import { submitMandate } from "../submissions/mandateSubmissions";
import { MandateWorkspace } from "./MandateWorkspace";

// The cases share client C-1 and ids such as CM-1, so records or stubs left from one would be met
// by the next.
afterEach(() => {
  clearAllClientSessionCaches();
  vi.unstubAllGlobals();
});

/**
 * A step takes two clicks within the same row: the first asks, the second confirms.
 */
const act = async (id: string, step: string) => {
  const row = page.getByTestId(`mandate-row-${id}`);
  await row.getByRole("button", { name: step }).click();
  await row.getByRole("button", { name: "Confirm" }).click();
};

// The cases differ in what happens between the withdrawal and the submission: nothing, an event
// raised on the page, or a pause of DP-1.
test.each([
  ["at once", undefined],
  ["once the page has heard of it", () => raise("zorv:house-news")],
  ["once another one was paused here", () => act("DP-1", "Pause")],
])("a draft that was withdrawn elsewhere is submitted as another mandate, %s", async (_when, hear) => {
  /** As the House has them, one for each key. */
  const kept = new Map<unknown, ReplyRecord>();
  standInHouse({
    "GET /client/requirements/C-1": () => [...kept.values()],
    "GET /client/disposals/C-1": [{ id: "DP-1", pausable: true }],
    "POST /client/disposals/DP-1/pause": {},
    "GET /client/mandates/C-1": [],
    "POST /client/requirements": (given) => {
      const lifecycle_state = given.auto_activate ? "active" : "draft";
      // A known key gives back its record as it stands, even a withdrawn one, and drops the new
      // fields. Ids follow the size of the map: the first key gets CM-1, the second CM-2.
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
  await page.getByLabelText("Payment Plan Preference").fill("60/40");
  // Changes the House's record without telling the page, which by now holds a payment plan that
  // CM-1 was saved without.
  withdraw("CM-1");
  if (hear) {
    await hear();
    // Waits until the row shows the withdrawal, so that the submission below starts from a page
    // that knows of it.
    await expect.element(page.getByTestId("mandate-row-CM-1")).toHaveTextContent(/withdrawn/i);
  }
  await page.getByTestId("workspace-submit-purchase-btn").click();
  await expect.element(page.getByText("Purchase Mandate Active · CM-2")).toBeVisible();
  const sent = [...kept.values()].map((record) => [record.budget_max, record.payment_plan_pref || ""]);
  // CM-1 keeps just the budget it was saved with, while CM-2 has the budget and the plan, so the
  // new mandate took over all that was typed.
  expect(sent).toEqual([
    [4_000_000, ""],
    [4_000_000, "60/40"],
  ]);

  await act("CM-2", "Withdraw");
  await expect.element(page.getByText("Mandate Withdrawn · CM-2")).toBeVisible();
  // The sentence that calls the mandate active has to go as well, not just the title.
  expect(page.getByText(/is active/).elements()).toEqual([]);
});

test("a requirement that is asked for in words begins with what was typed for one that was withdrawn meanwhile", async () => {
  const record = { id: "CM-1", dedup_key: "over", lifecycle_state: "withdrawn" };
  standInHouse({
    "GET /client/requirements/C-1": [record],
    "GET /client/disposals/C-1": [],
    "GET /client/mandates/C-1": [],
    "POST /client/requirements": record,
  });
  touchMandate("purchase", "C-1", "over");
  upsertMandateDraft("over", { typed: { payment_plan_pref: "60/40" } });
  // The stub answers with a withdrawn record, so this draft is finished before the first render.
  await submitMandate("purchase", "C-1", { dedup_key: "over" });
  await render(<MandateWorkspace client={{ id: "C-1" }} opensComposer words="Add a requirement" seq={1} />);
  // The plan was typed only into the old draft and isn't in the House's record, so the new form
  // can have it from nowhere else.
  await expect.element(page.getByLabelText("Payment Plan Preference")).toHaveValue("60/40");
});
