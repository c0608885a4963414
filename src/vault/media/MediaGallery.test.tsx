/*
 * Renders the gallery, and the hook `useProgressiveMedia` by itself, over a mocked `contentBlob`
 * whose answer depends on the id asked for. One id is refused, one is a PDF, one is a broken
 * image, and the others give a real picture, so a test picks its cases through the ids in its
 * media list.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { HouseRefusal } from "../../session/requests/askHouse";
import { MediaGallery } from "./MediaGallery";
import { clearProgressiveMediaCache } from "./progressiveMedia";
import { useProgressiveMedia } from "./useProgressiveMedia";

const DOT = "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==";
/**
 * `atob` gives one character for each byte. A Blob made of that string would encode characters
 * above 127 as two bytes and spoil the image.
 */
const photo = new Blob([Uint8Array.from(atob(DOT), (letter) => letter.charCodeAt(0))], { type: "image/png" });

const contentBlob = vi.fn<(id: string) => Promise<Blob>>();
const api = { contentBlob };

beforeEach(() => {
  // Loaded pictures are cached outside the components, so one test's result could otherwise answer
  // the next.
  clearProgressiveMediaCache();
  contentBlob.mockReset().mockImplementation(async (id) => {
    if (id === "hidden") throw new HouseRefusal("Not yours", 403);
    if (id === "deed") return new Blob(["x"], { type: "application/pdf" });
    return id === "damaged" ? new Blob(["x"], { type: "image/png" }) : photo;
  });
});

afterEach(() => vi.restoreAllMocks());

test("floor plans come before photos, and each tile tells what it can't show", async () => {
  const onOpen = vi.fn();
  const media = [
    { id: "view" },
    { name: "no id" },
    { id: "hidden" },
    { id: "deed" },
    { id: "damaged" },
    { id: "p", name: "Ground floor" },
  ];
  const screen = await render(<MediaGallery api={api} media={media} onOpen={onOpen} />);
  await expect.element(screen.getByRole("img", { name: "Ground floor" })).toBeVisible();
  // The broken image is typed as a PNG and fails only when the browser decodes it. The tiles below
  // are read once, without retrying, so this must have happened first.
  await expect.element(screen.getByText("Load failed")).toBeVisible();
  const tiles = [...screen.container.querySelectorAll("[data-media-tile]")];
  // Five tiles for six records: the one without an id, url or src is dropped. "Ground floor" comes
  // last in the list but counts as a floor plan and moves to the front, while the photos keep
  // their order.
  expect(tiles.map((tile) => tile.textContent?.trim())).toEqual([
    "FLOOR PLAN",
    "PHOTO",
    "NOT VISIBLE TO THIS SEATPHOTO",
    "DOCUMENT · OPEN",
    "Load failedPHOTO",
  ]);
  await screen.getByRole("button", { name: "DOCUMENT · OPEN" }).click();
  expect(onOpen).toHaveBeenCalledExactlyOnceWith("deed");
});

test("a chosen picture moves to the stage and opens from there", async () => {
  // Keeps a real tab from opening, and still gives the caller a window to work with.
  const opened = vi.spyOn(window, "open").mockReturnValue(window);
  const media = [
    { id: "a", name: "Sea" },
    { id: "b", name: "Garden" },
  ];
  const screen = await render(<MediaGallery api={api} media={media} stage />);
  const stage = () => screen.container.querySelector("[data-media-stage]")?.getAttribute("data-media-stage");
  // Nothing is chosen yet, so the first item stands on the stage.
  expect(stage()).toBe("a");
  await screen.getByRole("button", { name: "Garden" }).click();
  expect(stage()).toBe("b");
  await screen.getByRole("button", { name: "Garden PHOTO · STAGE" }).click();
  // The picture is opened by an asynchronous action, so the call may come after the click has
  // returned.
  await vi.waitFor(() => expect(opened).toHaveBeenCalledOnce());
});

test("a gallery without pictures says so", async () => {
  const screen = await render(<MediaGallery media={[{ name: "x" }]} />);
  await expect.element(screen.getByText("NO PHOTOS OR FLOOR PLANS YET")).toBeVisible();
});

/**
 * Prints the hook's state as text: the status of "a", the error of "hidden", the status on the
 * stage, and whether anything is loading.
 */
function Strip({ at }: { at: number }) {
  const { getEntry, activeStageEntry, isLoading } = useProgressiveMedia(["a", "hidden"], {
    api,
    activeIndex: at,
    preloadStage: true,
  });
  const states = [getEntry("a").status, getEntry("hidden").err, activeStageEntry?.status, isLoading];
  return <p>{states.join(" ")}</p>;
}

test("a list tells how far each picture is, and what stands on its stage", async () => {
  const screen = await render(<Strip at={0} />);
  await expect.element(screen.getByText("ready NOT VISIBLE TO THIS SEAT ready false")).toBeVisible();
  // Moving the stage to the refused picture changes only the third word, from ready to failed.
  await screen.rerender(<Strip at={1} />);
  await expect.element(screen.getByText("ready NOT VISIBLE TO THIS SEAT failed false")).toBeVisible();
});
