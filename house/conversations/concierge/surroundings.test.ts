/*
 * Guards the map and place answers against patterns whose time explodes on long repetitive
 * messages.
 */
import { expect, test } from "vitest";
import type { Question } from "./question";
import { aboutMap, aboutPlaces } from "./surroundings";

test.each(["which of these suits ", "what about the "])(
  "a long text of %j is read at once",
  { timeout: 5_000 },
  (piece) => {
    // repeat drops the fraction: 21 characters go in 2,380 times, making 49,980.
    const words = piece.repeat(50_000 / piece.length);
    const question = { words, told: [], answered: "", onMap: [], areas: [], isPlaced: false, hasCards: true };
    expect(aboutMap(question as unknown as Question)).toBeUndefined();
    expect(aboutPlaces(question as unknown as Question)).toBeUndefined();
  },
);
