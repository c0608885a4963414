import { expect, test } from "vitest";
import { toPlainHouseText } from "../../ui/formats/plainHouseText";
import { briefLines } from "./houseBrief";
import { formatQuotePrice } from "./QuoteChip";

test("mark-up and dashes go, line ends stay", () => {
  expect(toPlainHouseText("**Villas** rose — up 4%\n_Rents_ held –\n#1 , again")).toBe(
    "Villas rose, up 4%\nRents held, \n1, again",
  );
});

test.each([
  [
    "a list without what stands around it",
    "This *morning*:\n\n- Villas rose. [1]\n• Rents held [2, 3] [4].\n◆ Rates fell. [5][6]",
    ["Villas rose.", "Rents held [2, 3] [4].", "Rates fell."],
  ],
  ["paragraphs", "Villas rose\nRents held.", ["Villas rose", "Rents held."]],
  [
    "what was broken off in its second sentence",
    "- Villas rose.\n- Rents held in Deira. The doll",
    ["Villas rose.", "Rents held in Deira."],
  ],
  ["nothing of a single broken sentence", "- Villas rose.\n- Rents held in", ["Villas rose."]],
  ["an initial ends no sentence", "- Villas rose.\n- Rents, says J. Odeh of the", ["Villas rose."]],
  [
    "a closing quotation mark ends one",
    "- Villas rose.\n- They call it “a pause.”",
    ["Villas rose.", "They call it “a pause.”"],
  ],
  ["the only line, however it ends", "Rents held in", ["Rents held in"]],
  ["nothing", "- [1]\n\n", []],
])("a brief shows %s", (_what, body, lines) => {
  expect(briefLines(body)).toEqual(lines);
});

test.each([
  [12_345.6, "12,346"],
  [999.5, "999.50"],
  [87.5, "87.50"],
  [7, "7.00"],
  [3.6725, "3.673"],
  [0.5, "0.50"],
  [-5, "-5.00"],
  [undefined, ""],
])("a price of %s is written %j", (price, written) => {
  expect(formatQuotePrice(price)).toBe(written);
});
