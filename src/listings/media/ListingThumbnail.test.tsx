/*
 * Checks what a listing card shows when its photograph is refused.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { refused, standInHouse } from "../../session/standInHouse";
import { ListingThumbnail } from "./ListingThumbnail";

afterEach(() => vi.unstubAllGlobals());

test("a card whose photograph can't be had says that there is none", async () => {
  const picture = "GET /client/zorv-listings/ZQ-1/media/0?w=480";
  standInHouse({ [picture]: refused(404, "Gone") });
  // A count above zero is needed, or the thumbnail would say "NO PHOTO" without requesting
  // anything.
  const card = { base: "/client/zorv-listings", refId: "ZQ-1", unitType: "Penthouse", mediaCount: 3 };
  const view = await render(<ListingThumbnail {...card} cardMode />);
  await expect.element(page.getByText("NO PHOTO")).toBeVisible();
  await expect.element(page.getByRole("img", { name: "ZQ-1 (PEN monogram)" })).toBeVisible();
  // Without `cardMode` the tag goes, though the picture is still missing.
  await view.rerender(<ListingThumbnail {...card} />);
  expect(page.getByText("NO PHOTO").elements()).toEqual([]);
});
