import { expect, test } from "vitest";
import { searchWordsIn } from "./searchWords";

test.each([
  ["Show me my villa on the Palm", ""],
  ["My tenant pays rent on the 5th", ""],
  ["Our 2 bed flat is let, show me villas", " show me villas"],
  ["Flats near my office", "Flats "],
  ["Send it to my office", ""],
  ["Find my dream villa", "Find my dream villa"],
  ["I rent my flat and want a villa", "and want a villa"],
  ["I want to buy the first one", ""],
  ["The plot next door is empty", ""],
  ["I just moved to Business Bay", ""],
  ["The second one in JVC", ""],
  ["The cheapest villa", "The cheapest villa"],
  ["The agent from Business Bay called again", ""],
  ["My wife called and she wants a villa", "My wife called and she wants a villa"],
  ["Sell or rent?", ""],
  ["Schools near JVC", ""],
  ["Buy home insurance", ""],
  ["Something near a school", "Something near a school"],
  ["My brother has a villa in JVC", ""],
  ["It should have 3 bedrooms", "It should have 3 bedrooms"],
  ["Is there a villa in JVC", "Is there a villa in JVC"],
  ["My wife likes villas", "My wife likes villas"],
])("%j looks for %j", (text, wanted) => {
  expect(searchWordsIn(text)).toBe(wanted);
});

test.each(["no ", "not over ", "don't show me ", "my flat ", "my "])(
  "a long text of %j is read only once",
  { timeout: 5_000 },
  (piece) => {
    expect(searchWordsIn(`${piece.repeat(100_000 / piece.length)}1`)).toBeDefined();
  },
);
