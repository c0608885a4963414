/*
 * Puts the tabs in a browser page under a block 500 pixels high, and checks where their row stands
 * after a choice and where the focus goes when the pressed control disappears. `Room` holds the
 * selected tab, which both the row and the button inside the first panel can change.
 */
import { useState } from "react";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { Tabs } from "./Tabs";

const TABS = [
  { id: "summary", label: "Summary" },
  { id: "offer", label: "Offer" },
] as const;

/** The offer is read only once its tab is chosen. */
function Room({ offerHeight }: { offerHeight: number }) {
  const [tab, setTab] = useState<"summary" | "offer">("summary");
  return (
    <>
      <div style={{ height: 500 }}>Ironwood Court</div>
      <Tabs label="The room" tabs={TABS} selected={tab} onSelect={setTab}>
        <div style={{ height: tab === "offer" ? offerHeight : 300 }}>{tab}</div>
        {tab === "summary" ? (
          <button type="button" onClick={() => setTab("offer")}>
            Make one
          </button>
        ) : null}
      </Tabs>
    </>
  );
}

test.each([
  [390, 0],
  [1200, 500],
])("in a window of %i pixels a chosen tab's row is at %i, however late its content comes", async (width, top) => {
  // The row is as wide as the window here, so 390 lies below the limit of 520 in `Tabs` and 1200
  // above it, where nothing scrolls.
  await page.viewport(width, 700);
  const screen = await render(<Room offerHeight={20} />);
  const row = () => Math.round(screen.getByRole("tablist").element().getBoundingClientRect().y);
  await screen.getByRole("tab", { name: "Offer" }).click();
  // With 20 pixels of content the page is too short to scroll the row up by 500, so it can reach 0
  // only after this growth.
  await screen.rerender(<Room offerHeight={2000} />);
  await expect.poll(row).toBe(top);
});

test("a press that leads to another tab, and goes with its own, leaves the focus in what has opened", async () => {
  const screen = await render(<Room offerHeight={20} />);
  (screen.getByRole("button", { name: "Make one" }).element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  await expect.element(screen.getByRole("tabpanel", { name: "Offer" })).toHaveFocus();
});
