import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { AttachmentChips } from "./AttachmentChips";
import { type VaultPack, VaultPackChips } from "./VaultPackChips";

const actions = {
  onRemove: vi.fn(),
  onOpenVault: vi.fn(),
  onOpenMember: vi.fn(),
  onCreateListing: vi.fn(),
  onSendPackToHouse: vi.fn(),
};

const member = (name: string, status = "filed") => ({ name, path: name, status });

const pack: VaultPack = {
  kind: "folder",
  folder_name: "Marina Heights",
  vault_ids: ["1", "2", "3"],
  members: [
    member("a/deeds/Title deed.pdf"),
    member("b.pdf", "skipped"),
    member("c"),
    member("d"),
    member("e", "extracted"),
  ],
  property_pack: {
    is_property_related: true,
    is_property_media: false,
    file_count: 3,
    image_count: 0,
    detected_facts: {},
    fields: {},
    units: [],
    media_vault_ids: [],
    all_vault_ids: [],
  },
};

test.each([
  ["agent", ["Submit Pack to House", "Express Send to House"], "PROPERTY PACK"],
  ["developer", ["Submit Pack to House", "Express Send to House"], "DEVELOPER PACK"],
  ["client", ["Create Live Listing"], "PROPERTY PACK"],
])("a property pack offers the %s seat its own ways on", async (role, offered, badge) => {
  const screen = await render(<VaultPackChips {...actions} items={[pack]} role={role} />);
  const buttons = screen.getByRole("button").elements();
  expect(buttons.map((button) => (button.getAttribute("aria-label") ?? button.textContent ?? "").trim())).toEqual([
    "FOLDER Marina Heights (3/5 IN VAULT)",
    "Title deed.pdf",
    "c",
    "d",
    "e",
    ...offered,
    "Remove Marina Heights",
  ]);
  await expect.element(screen.getByText(badge)).toBeVisible();
});

test("an archive tells its own counts, and each action says which pack it is for", async () => {
  const asAgent = { ...actions, role: "agent" };
  const archive: VaultPack = { kind: "zip", zip_name: "photos.zip", counts: { total: 14, extracted: 12 } };
  const screen = await render(<VaultPackChips {...asAgent} packs={[pack, archive]} />);
  await screen.getByRole("button", { name: "ZIP photos.zip (12/14 IN VAULT)" }).click();
  expect(actions.onOpenVault).toHaveBeenLastCalledWith(archive);
  await screen.getByRole("button", { name: "Express Send to House" }).nth(1).click();
  expect(actions.onSendPackToHouse).toHaveBeenLastCalledWith(archive);
  await screen.getByRole("button", { name: "Remove photos.zip" }).click();
  expect(actions.onRemove).toHaveBeenLastCalledWith(1);
});

test("an attachment shows its kind and the start of its name, and is removed by its place", async () => {
  const deed = { kind: "pdf", name: "Title deed of Villa 12, signed.pdf" } as const;
  const onRemove = vi.fn();
  const screen = await render(<AttachmentChips attachments={[deed, deed]} onRemove={onRemove} />);
  await expect.element(screen.getByText("PDF · Title deed of Villa 12, si…", { exact: true }).first()).toBeVisible();
  await screen
    .getByRole("button", { name: `Remove ${deed.name}` })
    .nth(1)
    .click();
  expect(onRemove).toHaveBeenCalledExactlyOnceWith(1);
});
