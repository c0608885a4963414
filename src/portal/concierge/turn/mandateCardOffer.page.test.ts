import { afterEach, expect, test, vi } from "vitest";
import { buildMandateCard } from "../../../mandates/drafts/mandateCard";
import { upsertMandateDraft } from "../../../mandates/drafts/mandateDraftStore";
import { clientDisposals } from "../../../mandates/records/clientLists";
import { clearAllClientSessionCaches } from "../../../session/sessionCaches";
import { standInHouse } from "../../../session/standInHouse";
import type { InlineCard } from "../../../workspace/cards/inlineCard";
import { createThreadMessages } from "../../../workspace/conversation/threadMessages";
import type { PanelCommand } from "../../../workspace/splitView/panelCommand";
import { changePanel, createTerminalStore } from "../../state/terminalStore";
import type { Turn } from "./conciergeTurn";
import { mandateCardNote } from "./mandateCardOffer";
import { readTurnFlags } from "./turnFlags";
import { toTurnInput } from "./turnInput";

afterEach(() => {
  clearAllClientSessionCaches();
  vi.unstubAllGlobals();
});

const purchase = buildMandateCard({ mandateType: "purchase", threadId: "c1" });
const sale = buildMandateCard({ mandateType: "disposal", threadId: "c1" });
const confirmed = { ...sale, status: "confirmed" } as const;

interface Standing {
  /** In the conversation above the message. */
  above?: InlineCard[];
  /** Brought by what the message files. */
  brought?: InlineCard[];
  proposal?: "approval_required" | "rejected";
  /** The member has closed the panel with it. */
  isClosed?: boolean;
}

function noteOn(text: string, { above = [], brought = [], proposal, isClosed }: Standing = {}) {
  const messages = createThreadMessages();
  messages.append({ who: "agent", text: "", inlineCards: above });
  const input = toTurnInput(text);
  const operation = { get: () => ({ receipt: proposal && { status: proposal } }) };
  const store = createTerminalStore();
  const command = { type: "custom", key: "chat_operation" } as PanelCommand;
  if (proposal) changePanel(store, { open: !isClosed, command });
  const seat = { store, thread: { convId: "c1" }, clientId: "CL-1" };
  const turn = { ...seat, messages, input, flags: readTurnFlags(input, false), capabilities: { operation } };
  return mandateCardNote(turn as unknown as Turn, { cards: brought });
}

const NONE = /^This chat has no card/;

test.each<[string, Standing | undefined, RegExp]>([
  ["What taxes do I pay on a flat?", undefined, NONE],
  ["Let's go ahead", undefined, NONE],
  ["Open a purchase mandate", undefined, /^A card for the client's purchase comes/],
  ["Sell my flat in Marina Gate", { above: [purchase] }, /^A card for the client's sale comes/],
  ["Here is the deed", { brought: [sale] }, /^A card for the client's sale comes/],
  ["I want to sell my flat and buy a villa", undefined, NONE],
  ["Change the budget of my purchase mandate to 25 million", undefined, NONE],
  ["Change the budget of my purchase mandate to 25 million", { above: [purchase] }, /^A card .* purchase comes/],
  ["Change my purchase mandate: budget 25 million", undefined, NONE],
  ["Pause my disposal mandate", { above: [confirmed] }, NONE],
  ["Pause my disposal mandate and sell my flat in JVC", undefined, /^A card for the client's sale comes/],
  ["Submit my purchase mandate", undefined, /^A card for the client's purchase comes/],
  ["Submit our disposal mandate", undefined, /^A card for the client's sale comes/],
  ["My purchase mandate: villa in Dubai Hills up to 9 million", undefined, /^A card .* purchase comes/],
  ["My purchase mandate is for a villa in Dubai Hills", undefined, /^A card .* purchase comes/],
  ["Let's go ahead", { above: [purchase] }, /has a card for a purchase above/],
  ["Let's go ahead", { above: [purchase, sale] }, /a purchase and one for a sale above/],
  ["When will it be listed?", { above: [confirmed] }, NONE],
  ["Make it 3.5 million and add JBR", { proposal: "approval_required" }, /^A proposed mandate waits/],
  ["Make it 3.5 million and add JBR", { proposal: "approval_required", isClosed: true }, NONE],
  ["Make it 3.5 million and add JBR", { proposal: "rejected" }, NONE],
])("“%s” with %o before the member", (text, standing, note) => expect(noteOn(text, standing)).toMatch(note));

test("a card that was confirmed in its form waits no more", () => {
  upsertMandateDraft(purchase.dedup_key, { status: "confirmed" });
  expect(noteOn("Thank you", { above: [purchase] })).toMatch(NONE);
});

test("the model is told which card comes: of a sale that is on record, or of a new one", async () => {
  standInHouse({ "GET /client/disposals/CL-1": [{ id: "DP-8", building: "Acacia Rise", unit_no: "907" }] });
  await clientDisposals.read("CL-1");
  expect(noteOn("Please sell Acacia Rise 907")).toMatch(/on record already/);
  expect(noteOn("Please sell Acacia Rise 908")).toMatch(/complete and confirm there/);
});
