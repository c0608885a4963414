import { expect, test, vi } from "vitest";
import type { ActivePropertyContext } from "../../../workspace/activePropertyContext";
import type { HandleResult } from "../../../workspace/capabilities/chatCapabilities";
import { WORKFLOW_NOT_AVAILABLE } from "../../../workspace/capabilities/matching/capabilityResolution";
import type { DraftContents } from "../../../workspace/composer/messageDraft";
import { changePanel, createTerminalStore } from "../../state/terminalStore";
import { askCapabilities, followStreamed } from "./askCapabilities";
import { readTurnFlags } from "./turnFlags";
import { toTurnInput } from "./turnInput";

const NOTHING: DraftContents = { attachments: [], references: null };
const file = (name: string, kind: "file" | "folder" = "file") => ({ ...NOTHING, attachments: [{ kind, name }] });

function offer(
  text: string,
  contents = NOTHING,
  source: "" | "followup" = "",
  result: HandleResult = { handled: true },
  { key = "", ref = "" } = {},
) {
  const handle = vi.fn(async () => result);
  const openPanel = vi.fn();
  const capabilities = { handle, applyUiDirective: () => undefined, openPanel };
  const input = toTurnInput(text, source);
  const store = createTerminalStore();
  const activeProperty = ref ? ({ ref } as ActivePropertyContext) : null;
  changePanel(store, {
    open: true,
    context: { kind: "custom", key, name: "", title: "", excerpt: "", activeProperty },
  });
  const turn = {
    store,
    input,
    flags: readTurnFlags(input, false),
    contents,
    capabilities,
    reply: new AbortController().signal,
    isOffice: false,
  };
  return { handle, openPanel, answer: askCapabilities(turn) };
}

test.each<[string, DraftContents, "" | "followup", boolean]>([
  ["open my vault", NOTHING, "", true],
  ["open my vault", file("deed.pdf"), "", true],
  ["Can you open my vault?", NOTHING, "", true],
  ["Any villas by the creek?", NOTHING, "", false],
  ["I'm looking for a villa by the beach", NOTHING, "", false],
  ["I need a house with a garden and a pool for my family", NOTHING, "", false],
  ["Find me some options", NOTHING, "", true],
  ["Any homes available", NOTHING, "", true],
  ["any properties for sale", NOTHING, "", true],
  ["find me something nice", NOTHING, "", true],
  ["I need a flat in Marina for 120k a year", NOTHING, "", true],
  ["Find me a villa", NOTHING, "", true],
  ["sell my villa", NOTHING, "", false],
  ["sell it for 2.6 million", NOTHING, "", false],
  ["Put my flat up for sale", NOTHING, "", false],
  ["List my properties", NOTHING, "", true],
  ["I would like to update the asking expectation for my disposal mandate DP-1010 to 3m", NOTHING, "", false],
  ["open my vault", NOTHING, "followup", false],
  ['My answers: §ANSWER§{"rid":"q1"}§/ANSWER§', NOTHING, "", false],
  ["Save https://homes.example/villa-12", NOTHING, "", false],
  ["file these", file("Villa 12", "folder"), "", false],
  ["file these", file("Villa 12.ZIP"), "", false],
  ["start a video call with the desk", NOTHING, "", true],
])("%s is offered to the capabilities, with %j and from %j: %s", async (text, contents, source, isOffered) => {
  const { handle, answer } = offer(text, contents, source);
  expect([(await answer) !== null, handle.mock.calls.length]).toEqual([isOffered, isOffered ? 1 : 0]);
});

test.each([
  ["Compare this property", { key: "zqlistings", ref: "ZQ-1" }, true],
  ["Can you analyse this villa?", { key: "zqlistings", ref: "ZQ-1" }, true],
  ["Analyse this property", { key: "zqlistings" }, false],
  ["Analyse this property", { key: "invitations", ref: "INV-1" }, false],
  ["Compare this property with the one in JVC", { key: "zqlistings", ref: "ZQ-1" }, false],
])("%j, with %j on screen, is an order for the home's page: %s", async (text, panel, isOrder) => {
  const { handle, answer } = offer(text, NOTHING, "", undefined, panel);
  await answer;
  expect(handle).toHaveBeenCalledTimes(isOrder ? 1 : 0);
});

test.each([
  ["Open private invitations", "invitations"],
  ["Show me messages and email.", "messages"],
  ["Could you take me to my Market Intelligence?", "market_intel"],
  ["Go to my calendar", "calendar"],
  ["Open the sell / dispose of an asset", "disposal_mandate"],
  ["Open project blueprint", undefined],
  ["Open private banking", undefined],
])("%j opens the panel %j, whatever the House offers", async (text, key) => {
  const { openPanel, answer } = offer(text);
  await answer;
  expect(openPanel.mock.calls.map(([wish]) => wish.key)).toEqual(key ? [key] : []);
});

test("a workflow that isn't open to the member is no answer, any other refusal is", async () => {
  const refusal = (message: string) => ({ handled: true, error: true, message });
  expect(await offer("show my deals", NOTHING, "", refusal(WORKFLOW_NOT_AVAILABLE)).answer).toBeNull();
  const other = refusal("Ask the Desk first.");
  expect(await offer("show my deals", NOTHING, "", other).answer).toBe(other);
});

const open = (more: object = {}) => ({ type: "open_panel", open_panel: { panel_id: "notes", ...more } });

test.each([
  ["Show my notes", "", open(), true],
  ["What stands in my notes?", "", open(), false],
  ["What stands in my notes?", "", open({ clear: true }), true],
  ["Show my notes", "followup", open(), false],
  ["What stands in my notes?", "followup", { type: "inline_card" }, true],
] as const)("%s (%s): %j is followed: %s", (text, source, directive, isFollowed) => {
  const applyUiDirective = vi.fn();
  const input = toTurnInput(text, source);
  const capabilities = { handle: vi.fn(), openPanel: vi.fn(), applyUiDirective };
  followStreamed(directive, { input, flags: readTurnFlags(input, false), capabilities });
  expect(applyUiDirective).toHaveBeenCalledTimes(isFollowed ? 1 : 0);
});
