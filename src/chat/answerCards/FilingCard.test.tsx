/*
 * Checks in a real browser what the receipt for filed items says and which buttons it offers. The
 * samples above the tests cover an archive, a folder with a property pack, a web page and a file
 * that was not filed; each test mixes those it needs. The three actions are shared mocks, so calls
 * from one test may still be recorded in the next, and most checks look at the last call only.
 */
import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { maybeTaken } from "../../session/requests/askHouse";
import type { FiledArchive, FiledPage, UnfiledItem } from "../../vault/filing/turnFiling";
import { FilingCard } from "./FilingCard";

/**
 * An archive that is filed but has no property pack, so the card has no reason to prefer it when
 * the vault is opened.
 */
const plans: FiledArchive = {
  kind: "zip",
  ok: true,
  name: "plans.zip",
  folder_id: null,
  members: [],
  counts: {},
  vault_ids: ["1"],
  property_pack: null,
};
/**
 * Takes the rest from plans, the vault id included. What sets it apart is its folder and its
 * property pack.
 */
const deeds: FiledArchive = {
  ...plans,
  kind: "folder",
  name: "Deeds",
  folder_id: "F1",
  property_pack: {
    is_property_related: true,
    is_property_media: false,
    file_count: 1,
    image_count: 0,
    detected_facts: {},
    fields: {},
    units: [],
    media_vault_ids: [],
    all_vault_ids: [],
  },
};
/**
 * Two facts, one of them uncertain, to show how the card marks a doubt.
 */
const page: FiledPage = {
  kind: "link",
  ok: true,
  name: "Frond K 14",
  url: "https://homes.example/42",
  id: "2",
  fields: { community: "Palm Jumeirah", size_sqft: 8400 },
  uncertain: ["size_sqft"],
  rungs_used: [],
};
const scan: UnfiledItem = { kind: "doc", ok: false, name: "scan.tiff", error: "not filed" };
const actions = { onVault: vi.fn(), onSell: vi.fn(), onCreateListing: vi.fn() };

test("a receipt tells what was filed and what was not, and opens the vault where the property's documents are", async () => {
  const card = await render(<FilingCard {...actions} card={{ filed: [plans, deeds, page, scan] }} />);
  await expect.element(card.getByText("Filed to your Vault — with exceptions")).toBeVisible();
  await expect.element(card.getByText("Not filed — scan.tiff: not filed")).toBeVisible();
  await expect.element(card.getByText("PROPERTY PACK")).toBeVisible();
  // Underscores in field names become spaces, and the uncertain size_sqft ends in a question mark.
  expect(
    card
      .getByRole("term")
      .elements()
      .map((fact) => fact.textContent),
  ).toEqual(["community", "size sqft ?"]);
  // Pins the order as well as the words. The web page and the unfiled scan bring no button of
  // their own.
  expect(
    card
      .getByRole("button")
      .elements()
      .map((button) => button.textContent?.trim()),
  ).toEqual(["plans.zip", "Deeds · OPEN IN VAULT", "Open the Vault", "Sell through the House"]);
  // The general button passes deeds although plans was filed first: the item with the property
  // pack goes before. The item's own button passes that item.
  await card.getByRole("button", { name: "Open the Vault" }).click();
  expect(actions.onVault).toHaveBeenLastCalledWith(deeds);
  await card.getByRole("button", { name: "plans.zip" }).click();
  expect(actions.onVault).toHaveBeenLastCalledWith(plans);
});

test("a receipt says who sees what was filed", async () => {
  // No actions are given here: the words about who can see it must not depend on them.
  const card = await render(<FilingCard card={{ filed: [deeds], visibility: "firm" }} />);
  await expect.element(card.getByText("You and your firm can see this in the Vault.")).toBeVisible();
  await card.rerender(<FilingCard card={{ filed: [deeds], visibility: "private" }} />);
  await expect.element(card.getByText("Only you can see this in the Vault.")).toBeVisible();
});

test("only the House's own people may make a listing of it", async () => {
  // The spaces and the capital are deliberate: the role must be recognised in spite of them.
  const card = await render(<FilingCard {...actions} card={{ filed: [deeds] }} viewerRole=" Staff " />);
  await card.getByRole("button", { name: "Create Live Listing" }).click();
  // Exactly once can be asked here because no other test presses this button.
  expect(actions.onCreateListing).toHaveBeenCalledExactlyOnceWith(deeds);
  await card.rerender(<FilingCard {...actions} card={{ filed: [deeds] }} viewerRole="investor" />);
  await expect.element(card.getByRole("button", { name: "Create Live Listing" })).not.toBeInTheDocument();
});

test("nothing can be sold from a message of which nothing was filed", async () => {
  const card = await render(<FilingCard {...actions} card={{ filed: [scan] }} />);
  await expect.element(card.getByText("Not filed", { exact: true })).toBeVisible();
  // Opening the vault is all that remains; with no item to show, it is called with null.
  expect(card.getByRole("button").elements()).toHaveLength(1);
  await card.getByRole("button", { name: "Open the Vault" }).click();
  expect(actions.onVault).toHaveBeenLastCalledWith(null);
  // When the House gave no answer, the filing may have happened all the same. The card must then
  // give that message with the file's name, and must not claim "Not filed".
  const lost = { ...scan, error: maybeTaken().message };
  await card.rerender(<FilingCard {...actions} card={{ filed: [lost] }} />);
  await expect.element(card.getByText(/^The House did not answer\..*\(scan\.tiff\)$/)).toBeVisible();
  await expect.element(card.getByText(/Not filed/)).not.toBeInTheDocument();
});
