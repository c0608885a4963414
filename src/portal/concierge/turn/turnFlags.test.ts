import { expect, test } from "vitest";
import { saleFacts } from "../../../mandates/sales/toldOfSale";
import { ordersSale, readTurnFlags, speaksOfSale } from "./turnFlags";
import { toTurnInput } from "./turnInput";

test("an ordinary order to sell one's home is one, however it begins, names the home and ends", () => {
  const openings = [
    ...["Sell", "I'm selling", "pls sell", "could u sell", "Can you please help me sell", "How do I sell"],
    ...[
      "I instruct the House to sell",
      "My wife and I want to sell",
      "Me and my husband want to sell",
      "After my retirement we’d like to sell",
    ],
    "good morning team I would like to sell",
  ];
  const homes = ["my apartment", "our late father’s villa", "unit 302", "my off-plan flat no. 45", "two of my flats"];
  const places = ["", " Heron Tower 1204", " in Meydan"];
  const endings = ["", " for 2.4 million", " privately", " because we need the money, what is it worth?"];
  const orders = openings.flatMap((opening) =>
    homes.flatMap((home) => places.flatMap((place) => endings.map((ending) => `${opening} ${home}${place}${ending}`))),
  );
  expect(orders.filter((order) => !ordersSale(order))).toEqual([]);
});

test("whatever home a member lists or puts on the market is for sale, unless it is to let", () => {
  const orders = ["flat", "2-bed apartment", "late mother's villa", "house in JVC"].flatMap((home) =>
    ["", "Please ", "I'd like to ", "Me and my wife want to "].flatMap((opening) => [
      `${opening}list my ${home}`,
      `${opening}put my ${home} on the market`,
    ]),
  );
  expect(orders.filter((order) => !ordersSale(`${order} for 3.1 million`))).toEqual([]);
  for (const lets of ["for rent", "to let", "to rent for 120k a year", "for long-term rent"]) {
    expect(orders.filter((order) => ordersSale(`${order} ${lets}`))).toEqual([]);
  }
});

test.each([
  ["5 bedrooms, Dubai Hills, 9 million", true],
  ["Actually make it 3.5 million", true],
  ["2 bed under 2m", false],
  ["I'm interested in buying an apartment in Downtown, two bedrooms, around 3 million", false],
  ["We need 3 bedrooms now", false],
  ["villas in JVC", false],
  ["a plumber in JVC", false],
  ["3 million?", false],
  ["for rent", false],
])("%j belongs to the home whose sale has its card right above, and is no sale elsewhere: %s", (text, isTold) => {
  const input = toTurnInput(text);
  expect([readTurnFlags(input, false, true).sells, readTurnFlags(input, false).sells]).toEqual([isTold, false]);
});

test.each([
  ["What do villas in Dubai Hills sell for?", false],
  ["What can I sell my villa for?", false],
  ["how much could i get if i sell my villa", false],
  ["If I sell my apartment, what price would you ask?", false],
  ["Tell me what I can sell my villa for.", false],
  ["List my papers", false],
  ["Add this villa to my shortlist", false],
  ["Add this villa to my portfolio", false],
  ["Add this villa to my mandate", true],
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
  ["Any offers for my disposal mandate?", false],
  ["For sale in JVC", false],
  ["Any unit for sale in the Marina", false],
  ["My broker wants me to sell", false],
  ["The bank told us to sell our villa", false],
  ["Thanks for selling my flat", false],
  ["I want to sell my car", false],
  ["Sell dollars for dirhams", false],
  ["Sell the paintings in my flat", false],
  ["Sell me a villa", false],
  ["We sell furniture in Al Quoz", false],
  ["My partner insists that we sell", false],
  ["My broker says we have to sell my villa", false],
  ["Sell everything", false],
  ["I want to buy an apartment that I can sell in two years", false],
  ["Provide a status and buyer-interest update on my disposal mandate DP-1010 (Heron Tower 1204).", false],
  ["I would like to update the asking expectation for my disposal mandate DP-1010 (Villa) to AED 3,200,000", false],
  ["sell it or keep it, what do you think", false],
  ["sell or rent out the ironwood office, whats better", false],
  ["Keep the villa or put it on the market?", false],
  ["remind me to sell the yas flat next year", false],
  ["Sell my villa in JVC for 3m or more, or let me know what it is worth", true],
  ["My tenant may stay or leave, sell the flat", true],
  ["I think we have to sell our flat", true],
  ["I want to sell in March", true],
  ["I have two villas for sale in JVC", true],
  ["My villa isn't rented and I want to sell it", true],
  ["I can't wait any longer, sell my villa", true],
  ["Sell my villa, but not below 4 million", true],
  ["How do I sell my villa?", true],
  ["how to sell my villa", true],
  ["I was wondering if you could sell my villa", true],
  ["I'd like to sell my villa, should I ask 4 million?", true],
  ["I'd sell for 8 million", true],
  ["I want to sell my villa. What is it worth?", true],
  ["I'd like to sell my villa, what would it go for?", true],
  ["Sell my flat for what it is worth.", true],
  ["List my villa in Meydan", true],
  ["Selling: 3BR villa, Arabian Ranches, AED 4.5m", true],
  ["For sale: my 2 bed in JLT", true],
  ["Office unit 1204 in Business Bay for sale", true],
  ["Could you put our flat on the market?", true],
  ["When my tenant leaves I want to sell the flat", true],
])("%j is a wish to sell: %s", (text, isWish) => {
  expect(ordersSale(text)).toBe(isWish);
});

const DEED = { community: "Dubai Marina", building: "Marina Gate 1", unit_no: "1807", expectation_aed: "2200000" };

test.each<[said: string, isMeant: boolean, papers?: object]>([
  ["Sell / Dispose of an Asset | it's in JVC", true],
  ["My villa's title deed is 12345/2024 | 4 bedrooms", true],
  ["I want to sell my flat | who will handle it? | thanks | 2 beds", true],
  ["I want to sell my flat | what do studios in JVC cost? | make it 2m", true],
  ["I want to sell my villa | we renovated the kitchen last year | 6 million", true],
  ["I want to sell my flat | what do studios in JVC cost? | 2 beds", false],
  ["I want to sell my flat | show me villas in Meydan | make it 2m", false],
  ["I want to sell my flat | any villas in Mirdif? | 5 million", false],
  ["I want to sell my flat | do you have something bigger? | 5 million", false],
  ["I want to sell my flat | is there anything else you need? | 2 million", true],
  ["I want to sell my flat | the kitchen was redone last year | 2 beds", true],
  ["I want to sell my flat | I need the money by June | 2 beds", true],
  ["I want to sell my flat | then we'll need something bigger | 3 beds", false],
  ["List my flat | for rent | 110k", false],
  ["Sell my studio in JLT for 900k | Sell my office in DIFC | Lower the price of the studio in JLT to 850k", true],
  ["Sell my studio in JLT for 900k | Sell my office in DIFC | Lower the price of my villa to 8 million", false],
  ["I want to sell my flat in JVC | also my villa in Dubai Hills | 10 million", false],
  ["I want to sell my flat in JVC | my villa in Dubai Hills as well, 10 million", false],
  ["I want to sell my flat in JVC | and our townhouse, 4 million", false],
  ["I want to sell my flat | I'd like to make an offer on Heron Tower | 2m", false],
  ["I want to sell my flat | What can I buy? | 2m", false],
  ["Sell this for 2.2m | Sell my villa in Meydan for 9m | Make the Marina flat 2.1 million", true, DEED],
  ["Sell this for 2.2m | Sell my villa in Meydan for 9m | The flat in Marina Gate for 2.1 million", true, DEED],
  ["Sell this for 2.2m | Sell my villa in Meydan for 9m | Lower the flat in JVC to 2.1 million", false, DEED],
])("what is said last in “%s” may mean the sale: %s", (said, isMeant, papers = {}) => {
  const told = said.split(" | ");
  const [first, ...others] = told.slice(0, -1).filter(ordersSale).map(saleFacts);
  expect(speaksOfSale(told, [{ ...first, ...papers }, ...others])).toBe(isMeant);
});
