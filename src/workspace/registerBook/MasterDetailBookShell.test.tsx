/*
 * Renders the shell in a real browser, since the tests depend on width, scrolling and focus. They
 * cover the change between one pane and two, a selection held by the owner, records that outlast
 * loading and errors, and the choice of a row's id. Each rendering test goes on with a single view
 * through rerender, so its later steps rely on the state that earlier ones left.
 */
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { MasterDetailBookShell, masterRowId } from "./MasterDetailBookShell";

const rail = page.getByTestId("master-detail-rail");
const back = page.getByTestId("master-detail-back-btn");
/**
 * Sixty rows overflow the panel's height of 400, so the rail can really scroll.
 */
const clients = Array.from({ length: 60 }, (_, at) => ({
  client_key: `C${at}`,
  name: `Client ${at}`,
  tier: "Private",
}));

const inPanel = (width: number, shell: React.ReactNode) => <div style={{ width, height: 400 }}>{shell}</div>;

test("a narrow panel shows one pane at a time, and the way back leads to where the member was", async () => {
  // 719 is the widest panel that shows one pane; the rerender at 720 below shows both.
  const view = await render(inPanel(719, <MasterDetailBookShell items={clients}>Dossier</MasterDetailBookShell>));
  rail.element().scrollTo(0, 1500);
  const row = page.getByRole("button", { name: "Client 40" });
  await row.click();
  await expect.element(page.getByText("Dossier")).toBeVisible();
  await expect.element(rail).not.toBeVisible();
  // The way back is reached by keyboard alone: one Tab from the opened dossier, then Enter.
  await userEvent.tab();
  await userEvent.keyboard("{Enter}");
  await expect.element(rail).toBeVisible();
  await expect.element(row).toHaveFocus();
  expect(rail.element().scrollTop).toBe(1500);

  await row.click();
  await view.rerender(inPanel(720, <MasterDetailBookShell items={clients}>Dossier</MasterDetailBookShell>));
  await expect.element(rail).toBeVisible();
  await expect.element(page.getByText("Dossier")).toBeVisible();
  await expect.element(back).not.toBeVisible();
});

test("what the owner holds changes only by the owner, who hears every choice", async () => {
  const onSelectItem = vi.fn();
  const onDossierTabChange = vi.fn();
  const book = (selectedId: string | null) =>
    inPanel(
      900,
      <MasterDetailBookShell
        items={clients}
        selectedId={selectedId}
        onSelectItem={onSelectItem}
        dossierTabs={[
          { id: "facts", label: "Facts" },
          { id: "deals", label: "Deals", count: 0 },
        ]}
        onDossierTabChange={onDossierTabChange}
        renderDossier={({ item, activeTab }) => `${item?.name}: ${activeTab}`}
      />,
    );
  // A selectedId of null still counts as held by the owner: the click is reported, but nothing is
  // selected until the rerender passes "C3". The tab isn't held that way, so it changes at once.
  const view = await render(book(null));
  await page.getByTestId("master-rail-row-C3").click();
  await expect.element(page.getByTestId("master-detail-no-selection")).toBeVisible();
  expect(onSelectItem).toHaveBeenLastCalledWith("C3", clients[3], expect.anything());
  await view.rerender(book("C3"));
  await expect.element(page.getByText("Client 3: facts")).toBeVisible();
  // A count of 0 is still shown in the tab's label.
  await page.getByRole("tab", { name: "Deals · 0" }).click();
  await expect.element(page.getByText("Client 3: deals")).toBeVisible();
  expect(onDossierTabChange).toHaveBeenCalledWith("deals");
});

test("records stay listed while they are loaded again or that has failed", async () => {
  const items = [{ ref: "ZQ-1", name: "zq-1", email: "a@b.example", community: "Marina", subtitle: "Villa" }];
  const view = await render(<MasterDetailBookShell loading />);
  await expect.element(page.getByTestId("master-detail-loading")).toBeVisible();
  await view.rerender(
    <MasterDetailBookShell loading items={items} filters={[{ id: "a", label: "A" }]} scopePills={[]} />,
  );
  // The ref equals the title but for its case, so it is left out; subtitle and email fill the two
  // places, and community is cut off.
  await expect.element(page.getByTestId("master-rail-row-ZQ-1")).toHaveTextContent(/^zq-1Villa · a@b.example$/);
  expect(page.getByTestId("master-detail-loading").query()).toBeNull();
  expect(page.getByTestId("master-detail-filter-pills").query()).toBeNull();
  const onRetry = vi.fn();
  await view.rerender(<MasterDetailBookShell items={items} error="The book is closed." onRetry={onRetry} />);
  await page.getByRole("button", { name: "Retry" }).click();
  expect(onRetry).toHaveBeenCalled();
  await expect.element(page.getByTestId("master-rail-row-ZQ-1")).toBeVisible();
});

// An empty id is kept, null passes on to the next member, and a row without an identifier takes
// its position, 4.
test.each([
  [{ id: "", ref: "R" }, ""],
  [{ id: null, customer_id: 7 }, "7"],
  [{ name: "Layla" }, "4"],
  ["Layla", "4"],
])("%j is row %j", (item, id) => {
  expect(masterRowId(item, 4)).toBe(id);
});
