import { expect, test } from "vitest";
import { searchWordsIn } from "./searchWords";

test.each([
  ["Our 2 bed flat is let, show me villas", " show me villas"],
  ["I rent my flat and want a villa", "and want a villa"],
  ["Flats near my office", "Flats near "],
  ["Find my dream villa", "Find my dream villa"],
  ["The cheapest villa", "The cheapest villa"],
  ["My wife called and she wants a villa", "and she wants a villa"],
  ["Something with its own beach", "Something with its own beach"],
  ["It should have 3 bedrooms", "It should have 3 bedrooms"],
])("%j looks for %j", (text, wanted) => {
  expect(searchWordsIn(text)).toBe(wanted);
});

test.each([
  "My tenant pays rent on the 5th",
  "Send it to my office",
  "The plot next door is empty",
  "I just moved to Business Bay",
  "The second one in JVC",
  "Sell or rent?",
  "List my flat for rent",
  "My brother has a villa in JVC",
  "They live in a 3 bed flat in the Marina",
  "Those villas are ugly",
])("%j looks for no home", (text) => {
  expect(searchWordsIn(text)).toBe("");
});

test.each(["no ", "not over ", "don't show me ", "my flat ", "my "])(
  "a long text of %j is read only once",
  { timeout: 5_000 },
  (piece) => {
    expect(searchWordsIn(`${piece.repeat(100_000 / piece.length)}1`)).toBeDefined();
  },
);
