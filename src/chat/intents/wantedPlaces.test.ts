import { expect, test } from "vitest";
import { placesWanted } from "./wantedPlaces";

test.each([
  ["I want to buy a flat in Jumeirah village circle or business bay", "Business Bay, Jumeirah Village Circle"],
  ["I want to buy an apartment in Jumeirah Lakes Towers", "Jumeirah Lakes Towers"],
  ["i want to buy a villa in damac hills", "Damac Hills"],
  ["Buy a villa in Palm Jebel Ali for me", "Palm Jebel Ali"],
  // No list knows these.
  ["I want to buy a villa for my parents in Nad Al Sheba or the Valley up to 4 million", "Nad Al Sheba, The Valley"],
  ["I want to buy a flat in Heron Tower", "Heron Tower"],
  ["I want to buy a flat in Heron Tower, Dubai Marina", "Dubai Marina"],
  ["I want to buy a flat, ideally in JLT or Barsha Heights", "JLT, Barsha Heights"],
  ["I want to buy a flat overlooking Palm Jumeirah in Dubai Harbour", "Dubai Harbour"],
  ["I want to buy a flat in abu dhabi", "Abu Dhabi"],
  ["I want to buy a flat in Emaar South, Dubai", "Emaar South"],
  ["I live in JVC and want to buy a villa in Mudon", "Mudon"],
  ["I rent in JVC and want to buy there", "JVC"],
  ["I want to buy a villa in JVC but not in Mudon", "JVC"],
  ["I want to buy a villa with palm trees and a Palm Jumeirah view", ""],
  ["I want to buy a villa in March and pay in US Dollars", ""],
  ["I want to buy a villa in Daniel's name. Thanks, Layla", ""],
  ["I WANT TO BUY A VILLA IN CASH", ""],
  ["Looking To Buy A Villa In Good Condition", ""],
])("%j wants a home in %j", (text, places) => {
  expect(placesWanted(text).join(", ")).toBe(places);
});
