/*
 * Renders the workspace beside a conversation and checks that a higher `openSeq` brings the asked
 * tab back, though `initialTab` is the same as before.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { standInHouse } from "../../session/standInHouse";
import { ClientCorporateWorkspace } from "./ClientCorporateWorkspace";

afterEach(() => vi.unstubAllGlobals());

test("news of the House leads to the list that tells it, also where the workspace is open already", async () => {
  standInHouse({
    "GET /corporate/mandates": { mandates: [] },
    "GET /corporate/proposals": { proposals: [] },
    "GET /corporate/projects": { projects: [] },
  });
  const tab = (name: RegExp) => page.getByRole("tab", { name });
  const opened = (initialTab: string, openSeq: number) => (
    <ClientCorporateWorkspace section="services" initialTab={initialTab} openSeq={openSeq} />
  );
  const { rerender } = await render(opened("proposals", 1));
  await expect.element(page.getByText("NO PROPOSALS FROM THE HOUSE YET")).toBeVisible();
  // Leaves the proposals by hand, so that the last check can pass only if the second opening has
  // set the tab again.
  await tab(/^BUILD/).click();
  await rerender(opened("proposals", 2));
  await expect.element(tab(/^FROM THE HOUSE/)).toHaveAttribute("aria-selected", "true");
});
