/*
 * Pins down what a reader sees of one stored reply, given the stored message right before it and
 * the reader's own name: which visibility a filing receipt tells, and where a stored forecast ends
 * up.
 */
import { expect, test } from "vitest";
import { readStoredMessage } from "./storedMessages";

const stored = { id: "r1", who: "assistant", text: "Judged by sales.", partial: false, clipped: false, by_name: "" };

// The reader is Layla. An empty asker name counts as the reader's own question, so "private"
// stands; under Yusuf's question it becomes undefined, while "firm" holds for both.
test.each([
  ["", "private", "private"],
  ["", "firm", "firm"],
  ["Yusuf", "private", undefined],
  ["Yusuf", "firm", "firm"],
])("a receipt of “%s” that says “%s” tells its reader “%s”", (by_name, visibility, told) => {
  const filing = { filed: [{ kind: "doc", ok: true, name: "deed.pdf", id: "d1" }], visibility };
  const asked = { ...stored, id: "q1", who: "user", by_name, context: {} };
  const [receipt] = readStoredMessage({ ...stored, context: { filing } }, asked, "Layla");
  expect(receipt?.card).toMatchObject({ type: "filing", visibility: told });
});

test("a forecast that was stored among the cards is a part of the answer again, not a card to confirm", () => {
  const inline_cards = [
    { card_type: "market_forecast_card", data: { record: { entry_price_aed: 2_000_000 } } },
    { card_type: "confirmation", seq: 4, status: "processing" },
  ];
  const asked = { ...stored, id: "q1", who: "user", context: {} };
  const [message] = readStoredMessage({ ...stored, context: { inline_cards } }, asked);
  expect(message).toMatchObject({
    forecast: { entry_price_aed: 2_000_000 },
    inlineCards: [{ seq: 4, status: "pending_confirmation" }],
  });
});
