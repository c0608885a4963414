import { afterEach, expect, test, vi } from "vitest";
import { standInHouse } from "../../session/standInHouse";
import { attachVaultDocToMandate, saveMandateEdits } from "./mandateDetail";

afterEach(() => void vi.unstubAllGlobals());

test("saving a mandate sends only what was edited, and a paper joins those that are there by now", async () => {
  const sent = standInHouse({
    "GET /client/requirements/CM-1/detail": { id: "CM-1", doc_node_ids: ["D-1", "D-2"] },
  });
  await saveMandateEdits("purchase", "CM-1", { budget_max: "5000000", completion_by: " " });
  await saveMandateEdits("purchase", "CM-1", {});
  await attachVaultDocToMandate("purchase", "CM-1", "D-3");
  expect(sent.filter(({ route }) => route.startsWith("PATCH")).map(({ body }) => body)).toEqual([
    { budget_max: 5_000_000, completion_by: null },
    { doc_node_ids: ["D-1", "D-2", "D-3"] },
  ]);
});
