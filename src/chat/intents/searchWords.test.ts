import { expect, test } from "vitest";
import { searchWordsIn, withoutRefusals } from "./searchWords";

test.each([
  ["No apartments, please", ", please"],
  ["No, apartments", "No, apartments"],
  ["Don’t show me off-plan. Villas for 2.5 million", ". Villas for 2.5 million"],
  ["Show me villas, but not in the Marina", "Show me villas, but "],
  ["Not a flat for 1,200,000 or so but a villa", "but a villa"],
  ["Nothing but villas", "but villas"],
  ["Villa no 14 with no tenant", "Villa no 14 with no tenant"],
  ["Villas, no more than AED 40 million in JVC", "Villas, up to AED 40 million in JVC"],
  ["I don't want to spend over 5m on it", "I up to 5m on it"],
  ["Sell my villa, but not below 4 million", "Sell my villa, but at least 4 million"],
])("%j asks for %j", (text, asked) => {
  expect(withoutRefusals(text)).toBe(asked);
});

test.each([
  ["Show me my villa on the Palm", ""],
  ["My tenant pays rent on the 5th", ""],
  ["Our 2 bed flat is let, show me villas", " show me villas"],
  ["Flats near my office", "Flats near my office"],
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
