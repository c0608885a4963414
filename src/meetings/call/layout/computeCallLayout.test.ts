/*
 * Checks who gets the stage and where the other tiles go, for calls from empty to ten people and
 * for wide and narrow stages. The comparisons are partial, so a case names just the fields it is
 * about. The last test steps the choice of speaker through time by hand, without a timer.
 */
import { expect, test } from "vitest";
import { type CallTile, computeCallLayout } from "./computeCallLayout";
import { advanceStageSpeaker } from "./stageSpeaker";

const tile = (id: string, more: Partial<CallTile> = {}): CallTile => ({
  id,
  name: id,
  stream: null,
  me: id === "__me",
  screen: false,
  sharing: false,
  muted: false,
  camOff: false,
  rearCam: false,
  quality: "good",
  ...more,
});
/**
 * The member comes on top of the count: people(3) gives four tiles, "__me" and p1 to p3.
 */
const people = (count: number) => [tile("__me"), ...Array.from({ length: count }, (_, at) => tile(`p${at + 1}`))];

test.each([
  ["nobody", [], 1280, 720, { mode: "empty", rects: {} }],
  ["the member alone", people(0), 1280, 720, { mode: "solo", stageId: "__me" }],
  [
    "two",
    people(1),
    1280,
    720,
    { mode: "duo", stageId: "p1", rects: { __me: { w: 256, h: 144, x: 1014, role: "pip" } } },
  ],
  ["two, one sharing", [tile("__me"), tile("p1", { sharing: true })], 1280, 720, { mode: "speaker", stageId: "p1" }],
  [
    "seven, with a strip of four",
    people(6),
    1200,
    700,
    { more: { count: 3 }, rects: { p2: { x: 940, w: 260, h: 146 } } },
  ],
  [
    "four on a phone",
    people(3),
    390,
    700,
    { more: undefined, rects: { p2: { w: 105, h: 140, y: 560, role: "strip" } } },
  ],
  ["five on a phone held sideways", people(4), 844, 390, { stripHidden: true, more: { id: undefined, count: 4 } }],
])("%s", (_who, tiles, width, height, layout) => {
  // The numbers of the rest add up: of five on a phone held sideways one has the stage and 4 are
  // counted as more.
  expect(computeCallLayout({ tiles, width, height })).toMatchObject(layout);
});

test("ten in a gallery take two pages, the last of which fills the stage", () => {
  const wish = { tiles: people(9), width: 1280, height: 720, view: "gallery" as const };
  // Page 5 doesn't exist and becomes 1, the last. Nine tiles fill the first page, which leaves the
  // member's own alone on the second.
  const last = computeCallLayout({ ...wish, page: 5 });
  expect(last).toMatchObject({ page: 1, pages: 2, rects: { __me: { w: 1280, h: 720 }, p1: { role: "hidden" } } });
  expect(computeCallLayout(wish).rects.p9).toMatchObject({ w: 417, role: "grid" });
});

test("a shared screen has the stage unless somebody is pinned; the member's own never has", () => {
  const tiles = [...people(2), tile("p1#screen", { screen: true }), tile("local#screen", { screen: true })];
  const stageWith = (pinnedId?: string) => computeCallLayout({ tiles, width: 1280, height: 720, pinnedId }).stageId;
  // Pinning the member's own screen has no effect: the other shared screen keeps the stage.
  expect([stageWith(), stageWith("p2"), stageWith("local#screen")]).toEqual(["p1#screen", "p2", "p1#screen"]);
});

test("a speaker keeps the stage for a while, and silence takes it from nobody", () => {
  // Each step takes the state the former one returned. C is first heard at 1500, is still waiting
  // at 1800 and has the stage at 1850; B, heard once at 1000, never gets it.
  let stage = advanceStageSpeaker(undefined, "A", 0);
  for (const [now, speaker, id] of [
    [1000, "B", "A"],
    [1500, "C", "A"],
    [1800, "C", "A"],
    [1850, "C", "C"],
    [9000, undefined, "C"],
  ] as const) {
    stage = advanceStageSpeaker(stage, speaker, now);
    expect(stage.id).toBe(id);
  }
});
