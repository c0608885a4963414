import { afterEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { VaultPickerModal } from "./VaultPickerModal";

afterEach(() => {
  vi.unstubAllGlobals();
});

test("documents are listed, searched for and chosen by the keyboard; records help out where the vault finds none", async () => {
  const asked: string[] = [];
  vi.stubGlobal("fetch", async (address: string) => {
    const { pathname, searchParams } = new URL(address.replace(API_BASE_URL, "https://house.example"));
    asked.push(`${pathname} ${searchParams.get("q")}`);
    if (pathname === "/workspace/context-search") {
      return Response.json({ items: [{ id: 9, name: "Palm brochure", category: "Marketing" }, { name: "Nameless" }] });
    }
    return Response.json(searchParams.get("q") ? [] : { documents: [{ vault_id: "D1", filename: "Deed.pdf" }] });
  });
  const onSelect = vi.fn();
  const onClose = vi.fn();
  const screen = await render(<VaultPickerModal open onSelect={onSelect} onClose={onClose} />);
  await expect.element(screen.getByRole("button", { name: /Deed\.pdf/ })).toBeVisible();
  const field = screen.getByPlaceholder("Search Vault documents by title, reference, or category…");
  await expect.element(field).toHaveFocus();
  await field.fill(" palm ");
  await expect.element(screen.getByRole("button", { name: /Palm brochure/ })).toBeVisible();
  expect(asked).toEqual(["/documents/search ", "/documents/search palm", "/workspace/context-search palm"]);
  await userEvent.keyboard("{ArrowDown}{Enter}");
  expect(onSelect.mock.calls).toEqual([
    [{ kind: "vault", id: "9", title: "Palm brochure", subtitle: "Marketing", badge: "VAULT" }],
  ]);
  expect(onClose).toHaveBeenCalledOnce();
});

test.each([
  ["can't be reached", () => Promise.reject(new TypeError("Failed to fetch"))],
  ["can't be read", async () => Response.json({ detail: "Database is locked" }, { status: 500 })],
])("an empty vault is told apart from one that %s, and typing tries again", async (_how, fail) => {
  vi.stubGlobal("fetch", fail);
  const screen = await render(<VaultPickerModal open onSelect={vi.fn()} onClose={vi.fn()} />);
  await expect.element(screen.getByRole("alert")).toHaveTextContent("Unable to load Vault documents right now.");
  vi.stubGlobal("fetch", async () => Response.json([]));
  await userEvent.keyboard("a");
  await expect.element(screen.getByText("No matching Vault documents found.")).toBeVisible();
  await expect.element(screen.getByRole("alert")).not.toBeInTheDocument();
});
