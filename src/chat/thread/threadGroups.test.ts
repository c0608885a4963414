/*
 * Feeds each result of groupThread back in as `before` for the next call. The sizes show where
 * groups of 25 are cut, and toBe that an unchanged group is the very same object.
 */
import { expect, test } from "vitest";
import { groupThread } from "./threadGroups";

const messages = (name: string, count: number) => Array.from({ length: count }, (_, at) => `${name}${at}`);
const sizes = ({ groups }: ReturnType<typeof groupThread>) => groups.map(({ ids }) => ids.length);

test("a group that stands is left alone, whatever comes before, behind or goes", () => {
  const first = groupThread(messages("m", 60));
  expect(sizes(first)).toEqual([25, 25, 10]);

  // Counted down from m0 at 0, the older ones take −30 to −1: five fall under key −2 and 25 under
  // −1, while m0 to m24 stay under key 0.
  const older = groupThread([...messages("older", 30), ...first.ids], first);
  expect(sizes(older)).toEqual([5, 25, 25, 25, 10]);
  expect(older.groups.slice(2)).toEqual(first.groups);
  expect(older.groups[2]).toBe(first.groups[0]);

  const answered = groupThread([...older.ids, "question", "answer"], older);
  expect(answered.groups.slice(0, 4).every((group, at) => group === older.groups[at])).toBe(true);

  const removed = groupThread(
    answered.ids.filter((id) => id !== "m3"),
    answered,
  );
  expect(sizes(removed)).toEqual([5, 25, 24, 25, 12]);
  expect(removed.groups.map(({ key }) => key)).toEqual(answered.groups.map(({ key }) => key));
});

test("a message that arrives late takes its place among the others", () => {
  const before = groupThread(messages("m", 60));
  // It gets 24 + 1 = 25, the place that m25 has already; both share it, and the middle group grows
  // to 26.
  const ids = before.ids.toSpliced(25, 0, "late");
  const { groups } = groupThread(ids, before);
  expect(groups.flatMap((group) => group.ids)).toEqual(ids);
  expect(groups[0]).toBe(before.groups[0]);
  expect(groups[2]).toBe(before.groups[2]);
});
