/*
 * Follows a member's decision on a card into the replies that the House stores. Each test sets up
 * stored history by route, calls `keepDecision` and compares the bodies of the PATCH requests. The
 * first dismisses a card that two replies hold; the second lets a confirmation meet later writes
 * that know nothing of it.
 */
import { afterEach, expect, test, vi } from "vitest";
import { withCardDecisions } from "../../../chat/memory/cardDecisions";
import { closeChatTurn } from "../../../chat/memory/chatTurns";
import { buildMandateCard } from "../../../mandates/drafts/mandateCard";
import { asRecord } from "../../../session/requests/replyFields";
import { standInHouse } from "../../../session/standInHouse";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { normalizeInlineCard } from "../../../workspace/cards/normalizeInlineCard";
import type { ConciergeThread } from "../../state/terminalRecords";
import { createTerminalStore } from "../../state/terminalStore";
import { keepDecision } from "./decidedCard";

afterEach(() => vi.unstubAllGlobals());

/**
 * The start of the history's address. The tests append the limit, and `before` for an older page,
 * so each page is a route of its own.
 */
const HISTORY = "GET /workspace/chat-history?surface=client-concierge&conv_id=c1";

test("a dismissed card leaves every reply that the House keeps it with, and the rest of them stays as it was", async () => {
  const card = buildMandateCard({ mandateType: "disposal", dedupKey: "sale", threadId: "c1" });
  // Same conversation, another key: it has to survive the dismissal of the first card.
  const other = buildMandateCard({ mandateType: "purchase", dedupKey: "search", threadId: "c1" });
  const filing = { filed: [{ kind: "doc", ok: true, name: "Deed", id: "d1" }] };
  // The text carries a marked block, which has to go back to the House exactly as it was stored.
  const reply = (id: string, more: object) => ({
    id,
    who: "house",
    text: `${id} §ASK§{}§/ASK§`,
    partial: false,
    ...more,
  });
  // Two pages: the first says there is more and begins with r2, so the next is asked for before
  // r2. As r2 holds no cards, no PATCH is expected for it.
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
  // Null as the outcome stands for a dismissal.
  await keepDecision(createTerminalStore({ seat: { role: "client", clientId: "CL-9" } }), thread, card, null);
  // The last character of the route names the reply: "3" for r3, then "1" for r1, as the newer
  // page is handled first. Each keeps its own `partial`, and r1's context goes back as an object
  // though it came as text. The JSON round trip drops undefined fields from the expected card, as
  // sending does.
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

test("what was carried out stays so, whoever decides on the other card of its reply and however often a reply is stored", async () => {
  const lease = (dedup_key: string, more = {}) => ({ capability_id: "client.re.lease.record", dedup_key, ...more });
  const [first, second] = ["first", "second"].map((key) => normalizeInlineCard(lease(key), undefined, "c1"));
  // Normalizing may yield no card; this check also narrows both types for what follows.
  if (!first || !second) throw new Error("Two cards");
  const thread = { id: "t1", surface: "client-concierge", convId: "c1", clientId: "CL-9" } as ConciergeThread;
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL-9" } });
  // The reply's own storing has failed; another window has carried out the second card.
  standInHouse({ [`${HISTORY}&limit=500`]: { messages: [] } });
  // The history is empty, so there is no reply to write to yet. The decision has to be remembered
  // until one turns up.
  await keepDecision(store, thread, first, { status: "confirmed", entity_id: "LS-1" });
  // As the House has it, the first card is still open and the second confirmed, the reverse of
  // what this window knows.
  const kept = { inline_cards: [first, { ...second, status: "confirmed" }], project: "CP-1" };
  const sent = standInHouse({
    [`${HISTORY}&limit=500`]: { messages: [{ id: "r1", who: "house", text: "Two leases.", context: kept }] },
    "PATCH /workspace/chat-turn/r1": {},
    "PATCH /workspace/chat-turn/r2": {},
  });
  // The dismissal comes too late: the second card is already carried out, so it stays in the reply
  // as confirmed. The same write brings the first card its remembered "LS-1".
  await keepDecision(store, thread, second, null);
  // Stores another reply with the first card in its undecided form; the confirmation has to be
  // laid over it on the way out.
  await closeChatTurn(API_BASE_URL, "", "r2", "Two leases.", false, { inline_cards: [first] });
  const contexts = sent.filter(({ route }) => route.startsWith("PATCH")).map(({ body }) => asRecord(body).context);
  const done = { dedup_key: "first", status: "confirmed", entity_id: "LS-1" };
  expect(contexts).toMatchObject([
    { project: "CP-1", inline_cards: [done, { dedup_key: "second", status: "confirmed" }] },
    { inline_cards: [done] },
  ]);
  // The House proposes the first one anew.
  const anew = { ...first, changed_at: 1 };
  // With a `changed_at` of its own the card counts as a new proposal, so the old confirmation is
  // not applied and it comes back unchanged.
  expect(withCardDecisions({ inline_cards: [anew] }).inline_cards).toEqual([anew]);
});
