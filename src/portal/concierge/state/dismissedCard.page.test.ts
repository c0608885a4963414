import { afterEach, expect, test, vi } from "vitest";
import { buildMandateCard } from "../../../mandates/drafts/mandateCard";
import { standInHouse } from "../../../session/standInHouse";
import type { ConciergeThread } from "../../state/terminalRecords";
import { createTerminalStore } from "../../state/terminalStore";
import { forgetCard } from "./dismissedCard";

afterEach(() => vi.unstubAllGlobals());

const HISTORY = "GET /workspace/chat-history?surface=client-concierge&conv_id=c1";

// r2 has no cards, so nothing is filtered out of it and no PATCH for it is expected. r3 keeps its
// other card and its filing; r1 is left with an empty list.
test("a dismissed card leaves every reply that the House keeps it with, and the rest of them stays as it was", async () => {
  const card = buildMandateCard({ mandateType: "disposal", dedupKey: "sale", threadId: "c1" });
  const other = buildMandateCard({ mandateType: "purchase", dedupKey: "search", threadId: "c1" });
  const filing = { filed: [{ kind: "doc", ok: true, name: "Deed", id: "d1" }] };
  const reply = (id: string, more: object) => ({
    id,
    who: "house",
    text: `${id} §ASK§{}§/ASK§`,
    partial: false,
    ...more,
  });
  const sent = standInHouse({
    [`${HISTORY}&limit=500`]: {
      conv_id: "c1",
      has_more: true,
      messages: [reply("r2", { context: {} }), reply("r3", { context: { inline_cards: [card, other], filing } })],
    },
    // Older replies may have the context as its JSON text.
    [`${HISTORY}&before=r2&limit=500`]: {
      conv_id: "c1",
      messages: [reply("r1", { partial: true, context: JSON.stringify({ inline_cards: [card] }) })],
    },
    "PATCH /workspace/chat-turn/r1": {},
    "PATCH /workspace/chat-turn/r3": {},
  });
  const thread = { id: "t1", surface: "client-concierge", convId: "c1", clientId: "CL-9" } as ConciergeThread;
  await forgetCard(createTerminalStore({ seat: { role: "client", clientId: "CL-9" } }), thread, card);
  // The last character of the route is the reply's number. The other card goes through JSON once,
  // because a field that is undefined doesn't survive in a request's body.
  expect(sent.filter(({ route }) => route.startsWith("PATCH")).map(({ route, body }) => [route.at(-1), body])).toEqual([
    [
      "3",
      {
        assistant_text: "r3 §ASK§{}§/ASK§",
        partial: false,
        context: { filing, inline_cards: [JSON.parse(JSON.stringify(other))], card_dismissed: true },
      },
    ],
    ["1", { assistant_text: "r1 §ASK§{}§/ASK§", partial: true, context: { inline_cards: [], card_dismissed: true } }],
  ]);
});
