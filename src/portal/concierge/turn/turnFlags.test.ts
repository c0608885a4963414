import { expect, test } from "vitest";
import { readTurnFlags } from "./turnFlags";
import { toTurnInput } from "./turnInput";

test.each([
  ["What do villas in Dubai Hills sell for?", false],
  ["What can I sell my villa for?", false],
  ["how much could i get if i sell my villa", false],
  ["If I sell my apartment, what price would you ask?", false],
  ["Tell me what I can sell my villa for.", false],
  ["List my papers", false],
  ["Don't sell my villa", false],
  ["I don’t want to sell", false],
  ["I no longer want to sell my villa", false],
  ["Should I sell my villa?", false],
  ["Can I sell my villa now or should I wait", false],
  ["Is now a good time to sell my villa?", false],
  ["I might sell my villa next year", false],
  ["Do you think I should sell my villa?", false],
  ["What happens if I sell my flat with a tenant in it?", false],
  ["I can't sell my villa before June", false],
  ["I changed my mind about selling the flat", false],
  ["did you sell my villa", false],
  ["is it time to sell", false],
  ["I'd like to know how long it takes to sell my flat", false],
  ["Sell my villa?", false],
  ["For sale in JVC", false],
  ["I have two villas for sale in JVC", true],
  ["My villa isn't rented and I want to sell it", true],
  ["I can't wait any longer, sell my villa", true],
  ["Sell my villa, but not below 4 million", true],
  ["How do I sell my villa?", true],
  ["I'd like to sell my villa, should I ask 4 million?", true],
  ["I'd sell for 8 million", true],
  ["I want to sell my villa. What is it worth?", true],
  ["I'd like to sell my villa, what would it go for?", true],
  ["Can you sell my villa for 8.1 million?", true],
  ["Sell my flat for what it is worth.", true],
  ["List my villa in Meydan", true],
])("%j is a wish to sell: %s", (text, isWish) => {
  const { sells, mandate } = readTurnFlags(toTurnInput(text), false);
  expect(sells || mandate === "disposal").toBe(isWish);
});
