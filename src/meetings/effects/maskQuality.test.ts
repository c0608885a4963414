/*
 * Gives `watchMaskQuality` twenty results, switching between two where the case asks for it, and
 * checks that it stays silent at first and what it says at the end.
 */
import { expect, test } from "vitest";
import { watchMaskQuality } from "./maskQuality";

const SIZE = 64;

/** A picture in which each pixel has the same value four times. */
const picture = (valueAt: (x: number, y: number) => number) =>
  Uint8ClampedArray.from({ length: SIZE * SIZE * 4 }, (_, at) => valueAt((at >> 2) % SIZE, (at >> 2) / SIZE));

const person = picture((x) => (x > 20 && x < 44 ? 255 : 0));
/**
 * Twelve columns to the right of `person`: each switch flips 24 columns against 23 covered, a
 * flicker of 1.04. A fifth of that, 0.21, already passes the limit of 0.14.
 */
const aside = picture((x) => (x > 32 && x < 56 ? 255 : 0));
const still = picture(() => 90);

test.each([
  ["a clear edge", () => [person, still], undefined],
  ["an empty chair", () => [picture(() => 0), still], "low-light subject visibility"],
  ["an edge that nobody can tell", () => [picture(() => 128), still], "unstable background lighting"],
  ["a mask that jumps while nothing moves", (odd) => [odd ? person : aside, still], "unstable background lighting"],
  ["a mask that follows the person", (odd) => (odd ? [person, person] : [aside, aside]), undefined],
] as [string, (odd: boolean) => [Uint8ClampedArray, Uint8ClampedArray], string | undefined][])(
  "%s is judged after a while",
  (_, resultOf, reason) => {
    const quality = watchMaskQuality();
    const judged = Array.from({ length: 20 }, (_, at) => quality.judge(...resultOf(at % 2 === 1)));
    // It takes twelve bad results in a row, so even the empty chair, bad from the start, isn't
    // named in the first eleven.
    expect(judged.slice(0, 11).filter(Boolean)).toEqual([]);
    expect(judged.at(-1)).toBe(reason);
  },
);
