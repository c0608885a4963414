/*
 * Pins down the sizes and places that the gallery grid and the small picture get, and when a video
 * is shown in full or cropped to fill its tile.
 */
import { expect, test } from "vitest";
import { fitGalleryGrid } from "./galleryLayout";
import { pipCornerAt, pipRect, videoFitMode } from "./stageBox";

// A stage without height or without tiles must still give a grid, with sizes of 0.
test.each([
  [4, 1280, 720, { cols: 2, rows: 2, w: 632 }],
  [9, 1280, 720, { cols: 3, rows: 3, w: 417 }],
  [4, 1000, 600, { cols: 2, rows: 2 }],
  [2, 400, 0, { cols: 1, rows: 2, w: 0, h: 0 }],
  [0, 400, 300, { rows: 0, w: 0 }],
])("%i tiles in %i by %i make the grid %j", (tiles, width, height, grid) => {
  expect(fitGalleryGrid(tiles, width, height, 16 / 9)).toMatchObject(grid);
});

test("the small picture keeps to its corner and to a size that can be seen", () => {
  // The picture keeps 10 pixels from the edges: 1000 - 200 - 10 is 790, and 600 - 113 - 10 is 477.
  expect(pipRect(1000, 600, false)).toEqual({ x: 790, y: 477, width: 200, height: 113 });
  expect(pipRect(320, 640, true, "tl")).toEqual({ x: 10, y: 10, width: 96, height: 128 });
  expect([pipCornerAt(10, 10, 320, 640), pipCornerAt(200, 400, 320, 640)]).toEqual(["tl", "br"]);
});

test.each([
  ["a shared screen", { screen: true, role: "strip" }, "contain"],
  ["an upright video on a wide stage", { role: "stage", videoHeight: 640, boxHeight: 300 }, "contain"],
  ["an upright video on an upright stage", { role: "stage", videoHeight: 640, boxHeight: 900 }, "cover"],
  ["an upright video in the strip", { role: "strip", videoHeight: 640, boxHeight: 300 }, "cover"],
  ["a video whose size isn't known yet", { role: "stage", videoWidth: 0, videoHeight: 640, boxHeight: 300 }, "cover"],
])("%s is shown in full or fills its tile", (_what, tile, fit) => {
  // Each case overrides these defaults: 480 by 640 is upright, and a box 500 wide is wide at a
  // height of 300 and upright at 900.
  expect(videoFitMode({ videoWidth: 480, boxWidth: 500, ...tile })).toBe(fit);
});
