import { expect, test } from "vitest";
import { readStoredMessage } from "./storedMessages";

const stored = { id: "r1", who: "assistant", text: "Judged by sales.", partial: false, clipped: false, by_name: "" };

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
