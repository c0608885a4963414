import { expect, test } from "vitest";
import { renderPace } from "./renderPace";

test("a slow device gets a coarser picture, then a simpler one, and all of it back when it is quick again", () => {
  const pace = renderPace();
  const seconds = (...rates: number[]) => rates.map((rate) => [pace.secondEnded(rate, true), pace.scale]);
  expect(seconds(17, 17, 17, 17)).toEqual([
    [false, 1],
    [false, 0.75],
    [false, 0.75],
    [false, 0.55],
  ]);
  // One better second in between doesn't count against the device, nor for it.
  expect(seconds(13, 13, 16, 13).map(([isHopeless]) => isHopeless)).toEqual([false, false, false, true]);
  expect(seconds(20, 13, 13).map(([isHopeless]) => isHopeless)).toEqual([false, false, false]);

  // Frames come in time, but drawing them takes nearly all of it.
  expect(seconds(30)).toEqual([[false, 0.55]]);
  for (let frame = 0; frame < 30; frame += 1) pace.frameTook(5);
  expect(seconds(30, 30, 30).map(([, scale]) => scale)).toEqual([0.75, 1, 1]);
});
