import { expect, test } from "vitest";
import { withoutRefusals } from "./refusals";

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
  ["We don't live there and want to sell our villa", "We and want to sell our villa"],
  ["My wife doesn't want the villa", ""],
  ["Only ones that aren't off-plan", "Only ones that "],
  ["Exclude apartments", ""],
  ["Anything but apartments", ""],
  ["Villas, anywhere but Dubai Marina", "Villas, "],
  ["Not just villas", "Not just villas"],
  ["Apartments aren’t for us. Villas", ". Villas"],
  ["Villas because flats are too small", "Villas "],
  ["We don’t have a car so a flat in JVC is fine", "We so a flat in JVC is fine"],
  ["JVC? Too far", ""],
  ["Since the rent is too low I want to sell my flat", "I want to sell my flat"],
  ["A flat that isn’t on a busy road in JVC", "A flat that in JVC"],
  ["Villas are nice but we can’t afford one", ""],
  ["Without villas", ""],
  ["My husband wants to sell the villa but i dont", ""],
  ["Villas, or maybe not", ""],
  ["I was going to sell but I changed my mind.", ""],
  ["I changed my mind, sell my villa", "I changed my mind, sell my villa"],
])("%j asks for %j", (text, asked) => {
  expect(withoutRefusals(text)).toBe(asked);
});
