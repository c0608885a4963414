/*
 * Drives the strip in a real browser together with useWorkspaceOpenItems, through a small surface
 * that shows the open panel's key and stored state as text. The first test covers the keyboard and
 * what survives unmounting; the second covers the question about unsaved changes. The open panels
 * live in session caches outside the component, so the tests clear these by hand where a fresh
 * start is needed.
 */
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { OpenItemsStrip } from "./OpenItemsStrip";
import { useWorkspaceOpenItems } from "./useWorkspaceOpenItems";

const button = (name: string) => page.getByRole("button", { name, exact: true });

const calendar = page.getByTestId("open-item-panel:calendar");
const threads = [{ id: "T1", label: "Villas by the sea" }];
/**
 * Read when "Write" is clicked, so a test that wants its own save must assign it before that
 * click.
 */
let save = vi.fn<() => Promise<void>>();

/** A surface with one conversation and whatever panels the member opens. */
function Surface() {
  const [panel, setPanel] = useState<{ key: string; left: ReplyRecord } | null>(null);
  const open = useWorkspaceOpenItems({
    threadItems: threads,
    activeThreadItemId: "T1",
    activePanelKey: panel?.key,
    panelOpen: panel !== null,
    initialPanels: [{ key: "calendar" }],
    onSelectPanel: (key, left) => setPanel({ key, left }),
    onSelectThread: () => setPanel(null),
  });
  return (
    <>
      <OpenItemsStrip
        items={open.items}
        activeId={open.activeId}
        onSelect={open.handleSelectItem}
        onClose={open.handleCloseItem}
      />
      <button
        type="button"
        onClick={() => {
          open.openPanel("notes");
          open.setPanelState("notes", { search: "lift" });
          open.setPanelUnsaved("notes", true, save);
          // Reads the state back in the same handler that stored it. The first test expects
          // {"search":"lift"} here, so the stored value has to be readable before the next render.
          setPanel({ key: "notes", left: open.getPanelState("notes") });
        }}
      >
        Write
      </button>
      <p>{panel ? `${panel.key} ${JSON.stringify(panel.left)}` : "conversation"}</p>
    </>
  );
}

test("panels are opened, left and closed from the keyboard, and come back as they were left", async () => {
  const view = await render(<Surface />);
  await button("Write").click();
  await expect.element(page.getByText('notes {"search":"lift"}')).toBeVisible();
  await page.getByTestId("open-item-T1").click();
  // One step left from the thread's tab reaches notes and a second reaches calendar, so Delete
  // closes the calendar panel, which isn't the one shown.
  await userEvent.keyboard("{ArrowLeft}");
  await expect.element(page.getByTestId("open-item-panel:notes")).toHaveFocus();
  await userEvent.keyboard("{ArrowLeft}{Delete}");
  await expect.element(calendar).not.toBeInTheDocument();
  // The focused tab has gone with its panel; focus must land on the shown tab instead of being
  // lost to the page.
  await expect.element(page.getByTestId("open-item-T1")).toHaveFocus();

  await view.unmount();
  const again = await render(<Surface />);
  // The surface names calendar in initialPanels again, yet the member's closing of it outlasts the
  // remount.
  await expect.element(calendar).not.toBeInTheDocument();
  await page.getByTestId("open-item-panel:notes").click();
  await expect.element(page.getByText('notes {"search":"lift"}')).toBeVisible();

  await again.unmount();
  // With the caches empty the surface starts afresh: calendar is back from initialPanels, and
  // notes is gone.
  clearAllClientSessionCaches();
  await render(<Surface />);
  await expect.element(calendar).toBeVisible();
  expect(page.getByTestId("open-item-panel:notes").query()).toBeNull();
});

test("a tab with unsaved changes asks, stays when the save fails, and makes room for the next", async () => {
  // The first save fails and the second succeeds, so the same button is tried twice.
  save = vi.fn<() => Promise<void>>().mockRejectedValueOnce(new Error("no")).mockResolvedValueOnce();
  await render(<Surface />);
  await button("Write").click();
  await button("Close Notes").click();
  const guard = page.getByRole("alertdialog", { name: "Unsaved changes before closing" });
  await expect.element(guard).toHaveTextContent("Unsaved edits on Notes. Save before closing?");
  await expect.element(button("Cancel")).toHaveFocus();
  await userEvent.keyboard("{Escape}");
  await expect.element(guard).not.toBeInTheDocument();

  await button("Close Notes").click();
  await button("Save & Close").click();
  // Waits for the failed save to finish. The guard is still there and its button works again,
  // after one call so far.
  await expect.element(button("Save & Close")).toBeEnabled();
  expect(save).toHaveBeenCalledOnce();
  await button("Save & Close").click();
  await expect.element(guard).not.toBeInTheDocument();
  // Notes was the shown tab, so closing it has to choose another: calendar becomes current, not
  // the thread.
  await expect.element(calendar).toHaveAttribute("aria-current", "true");
  clearAllClientSessionCaches();
});
