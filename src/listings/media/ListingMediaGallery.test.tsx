import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { storeToken } from "../../session/sessionStore";
import { refused, standInHouse } from "../../session/standInHouse";
import { hear } from "../../shell/houseEvents";
import { clearProgressiveMediaCache } from "../../vault/media/progressiveMedia";
import { type ListingRecord, readListing } from "../listingRecord";
import { ListingMediaGallery } from "./ListingMediaGallery";

/**
 * A function rather than one reply, because the body of a `Response` can be read only once.
 */
const drawing = () =>
  new Response('<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30"/>', {
    headers: { "Content-Type": "image/svg+xml" },
  });
const path = (index: number) => `/client/zorv-listings/ZQ-1/media/${index}`;
const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });

/**
 * Each role's position becomes the picture's index, and the caption shows that index plus one.
 */
function home(roles: readonly string[]): ListingRecord {
  const media = roles.map((role, index) => ({ index, role, url_path: path(index) }));
  return readListing({ ref: "ZQ-1", title: "Frond K 14", media }) as ListingRecord;
}

/**
 * The width of 480 is what the "thumb" variant asks for; an index in `lost` is answered with a
 * 404.
 */
const drawn = (count: number, lost: readonly number[] = []) =>
  Object.fromEntries(
    Array.from({ length: count }, (_, index) => [
      `GET ${path(index)}?w=480`,
      lost.includes(index) ? refused(404, "Gone") : drawing,
    ]),
  );

// Both tests use the path of index 0, so a picture cached by one could otherwise answer for the
// other.
beforeEach(() => {
  storeToken("a.b.c");
  clearProgressiveMediaCache();
});
afterEach(() => vi.unstubAllGlobals());

// Plans stand at 0 and 15, photographs at 1 to 14. The first twelve are 1 to 12; without the lost
// 1, eleven remain, captioned #3 to #13.
test("shows the first twelve photographs in their order without the lost ones, and goes round them enlarged", async () => {
  const sent = standInHouse(drawn(16, [1]));
  await render(
    <ListingMediaGallery d={home(["floor_plan", ...Array(14).fill(""), "floor_plan"])} filterRole="photo" />,
  );
  await expect.element(button(/GALLERY IMAGE #13/)).toBeVisible();
  const captions = () =>
    button(/GALLERY IMAGE/)
      .elements()
      .map((each) => each.textContent?.replace("ZOOM / EXPAND", ""));
  // Polled, because pictures may arrive in any order and #13 can be visible before the others.
  await expect.poll(captions).toEqual([3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13].map((at) => `GALLERY IMAGE #${at}`));
  // Index 13 is the thirteenth photograph, beyond the limit, so it mustn't even be requested.
  expect(sent.some(({ route }) => route.includes(path(13)))).toBe(false);

  await button(/GALLERY IMAGE #13/).click();
  await expect.element(page.getByText("GALLERY IMAGE — ENLARGED VIEW (11 / 11)")).toBeVisible();
  await button("200%").click();
  await button("Next →").click();
  // Next from the last goes to the first, (10 + 1 + 11) % 11 = 0, and puts the zoom back to 100.
  await expect.element(page.getByText("GALLERY IMAGE — ENLARGED VIEW (1 / 11)")).toBeVisible();
  await expect.element(button("100%")).toHaveAttribute("aria-pressed", "true");
  await expect.element(button("Next →")).toHaveFocus();
  await button("Close preview").click();
  // Focus returns to the picture shown last, not to #13, where the enlarging began.
  await expect.element(button(/GALLERY IMAGE #3/)).toHaveFocus();
});

// The record does name a plan, so the offer appears only once its loading has failed.
test("a home without plans offers to ask for them, also when none can be loaded", async () => {
  standInHouse(drawn(1, [0]));
  const asked = vi.fn();
  const stop = hear("zq:message-the-qent-property", asked);
  await render(<ListingMediaGallery d={home(["floor_plan"])} filterRole="floor_plan" />);
  await button("Message The Qent").click();
  expect(asked).toHaveBeenCalledWith({
    prompt: "Regarding Frond K 14 (ZQ-1): please share the architectural floor plate.",
  });
  stop();
});
