/*
 * Feeds finished replies through `parseDirectives` and `followDirectives` and checks which panels
 * they open and what they add to the message. `follow` sets up a store, a thread and a turn, and
 * collects panel wishes in `opened` and patches in `added`. Nothing tells when the directives are
 * done, so tests wait wherever a handler asks the House first. Whether a panel opens depends on
 * the member's words, on presses during the turn, on the window's width and on an open proposal.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { parseDirectives } from "../../../chat/directives/parseDirectives";
import type { ChatMessage } from "../../../chat/memory/chatMessage";
import { storeMember } from "../../../session/sessionStore";
import { refused, standInHouse } from "../../../session/standInHouse";
import { liveValue } from "../../../shell/liveValue";
import type { OpenOperation } from "../../../workspace/capabilities/operationReview";
import type { PanelWish } from "../../../workspace/splitView/panelCommand";
import { newConciergeThread } from "../../state/conciergeThreads";
import { changePanel, createTerminalStore } from "../../state/terminalStore";
import { readTurnFlags } from "../turn/turnFlags";
import { toTurnInput } from "../turn/turnInput";
import { followDirectives } from "./directiveHandlers";

/**
 * The member's ref "CL 1" contains a space, which has to arrive encoded in the address.
 */
const MANDATES = "GET /client/mandates/CL%201";
const mandates = [
  {
    id: "CM-1",
    brief: "A villa",
    cls: "property",
    budget_max: 5_000_000,
    status: "under_offer",
    created: "2026-12-01",
  },
  { id: "CM-2", brief: "A plot", cls: "land", budget_max: null, status: "submitted" },
];

beforeEach(() => {
  storeMember({ ref: "CL 1" });
  // The `view` handler opens nothing while this global flag is set, so no test may inherit it.
  globalThis.__zqZeroMatchTurn = false;
});
afterEach(() => void vi.unstubAllGlobals());

function follow(
  said: string,
  reply: string,
  {
    isPanelOpen = false,
    source = "" as "" | "followup",
    pressed = "" as "" | "before" | "meanwhile",
    text = "Certainly.",
    ask = null as ChatMessage["ask"],
    proposal = "",
    webResults = [] as ChatMessage["webResults"],
  } = {},
) {
  const opened: PanelWish[] = [];
  const added: Partial<ChatMessage>[] = [];
  const store = createTerminalStore({ seat: { role: "client", clientId: "CL 1" } });
  const thread = { id: newConciergeThread(store, "CL 1"), convId: "c1" };
  // The `web` handler collects known pages from the web results of the thread's messages, so they
  // have to stand in an earlier message.
  store.messagesOf(thread.id).append({ who: "agent", text: "Two reports speak of it.", webResults });
  const begunAt = 100;
  // The turn begins at 100, so a press counts as 99 or 101. Only 101 is later than the turn and
  // keeps the reply from opening something else; without a press it is 0.
  const pressedAt = { "": 0, before: begunAt - 1, meanwhile: begunAt + 1 }[pressed];
  // A press implies an open panel, as a late press holds a reply back only while the panel is
  // still open.
  changePanel(store, { open: isPanelOpen || pressedAt > 0, pressedAt });
  const input = toTurnInput(said, source);
  const openPanel = (wish: PanelWish) => void opened.push(wish);
  if (proposal) changePanel(store, { open: true, command: { type: "custom", key: "chat_operation", seq: 1 } });
  const operation = liveValue({ receipt: { status: proposal } } as OpenOperation);
  const capabilities = { handle: vi.fn(), applyUiDirective: vi.fn(), openPanel, operation };
  // Returns before the asynchronous handlers have finished. What needs no request, such as `web`,
  // `nav` and found homes, has already reached `opened` by then.
  followDirectives({
    turn: { store, thread, input, flags: readTurnFlags(input, false), isOffice: false, begunAt, capabilities },
    text,
    ask,
    directives: parseDirectives(`Certainly.\n${reply}`),
    requirement: null,
    patchReply: (parts) => void added.push(parts),
  });
  // Both arrays go on filling after the return, so a test can wait for them to change.
  return { opened, added };
}

const VIEW = '§VIEW§{"dataset":"Mandates","filter":{"min":1}}';
const VAULT = '§NAV§{"route":"vault"}';
const DEED = '§OPEN§{"query":"deed"}';
const SITE = '§WEB§{"url":"https://gulf-review.example/monthly"}';
const PLACES = '§PLACES§{"query":"schools in JVC"}';

// Each row has the member's words, the directive, the type of panel expected ("" for none) and the
// situation. The same directive often comes twice, once asked for and once not, or with a press
// before and during the turn. "clients" is neither a listing nor the mandates, and "calendar" goes
// to a view instead of a panel.
test.each([
  ["show my mandates", VIEW, "table", {}],
  ["and the budget?", VIEW, "", {}],
  ["and the budget?", VIEW, "table", { isPanelOpen: true }],
  ["show my mandates", '§VIEW§{"dataset":"clients","filter":{}}', "", {}],
  ["open my vault", VAULT, "open-mode", {}],
  ["open my vault", VAULT, "open-mode", { pressed: "before" }],
  ["open my vault", VAULT, "", { pressed: "meanwhile" }],
  ["open my vault", '§NAV§{"route":"calendar"}', "", {}],
  ["open my title deed", DEED, "doc-search", {}],
  ["what is a title deed?", DEED, "", {}],
  ["open my title deed", DEED, "", { source: "followup" }],
  ["open the site", SITE, "url", {}],
  ["what is new?", SITE, "", {}],
  ["show schools on the map", PLACES, "places", {}],
  ["which schools are good?", PLACES, "", {}],
] as const)("%s, answered with %s, opens %j", async (said, reply, type, situation) => {
  standInHouse({ [MANDATES]: mandates, "POST /workspace/places/search": { results: [] } });
  const { opened } = follow(said, reply, situation);
  const types = () => opened.map((wish) => wish.type);
  if (type) await vi.waitFor(() => expect(types()).not.toEqual([]));
  // What asks the House first comes later.
  await new Promise((resolve) => setTimeout(resolve, 20));
  // Compares the whole list, so a second panel fails the test as much as a missing one.
  expect(types()).toEqual(type ? [type] : []);
});

// An address that was among the citations opens as it is. The other one is known only from the
// search query, so it is cut back to the site's front page.
test.each([
  ["https://gulf-review.example/monthly?page=2", "https://gulf-review.example/monthly?page=2"],
  ["https://gulf-review.example/owns-ZQ-1807", "https://gulf-review.example/"],
])("of the pages below an answer, %s opens %s", (url, page) => {
  const citations = [{ url: "https://registry.example/" }, { url: "https://gulf-review.example/monthly?page=2" }];
  // The model has written what was searched for.
  const query = "https://gulf-review.example/owns-ZQ-1807";
  const webResults = [{ kind: "web_results" as const, query, blocks: [{ kind: "google" as const, query, citations }] }];
  const { opened } = follow("Open the second link", `§WEB§${JSON.stringify({ url })}`, { webResults });
  expect(opened).toEqual([{ type: "url", url: page }]);
});

const CARD: ChatMessage["ask"] = { rid: "r", request: { introduction: "", questions: [] } };
const FOUND = '§PROPERTY_DOSSIER§{"areas":["JVC"]}';
// The first reply ends in a question but brings homes by a dossier, so its text isn't held against
// it. A question card does keep the panel shut at 390 pixels, and no longer at 1280.
test.each([
  [390, "Here they are. Shall I narrow them?", null, FOUND, true],
  [390, "Where shall I look?", CARD, FOUND, false],
  [1280, "Where shall I look?", CARD, FOUND, true],
])("in a window of %i pixels, %j", async (width, text, ask, reply, opens) => {
  vi.stubGlobal("innerWidth", width);
  const { opened } = follow("villas in JVC", reply, { text, ask });
  expect(opened.length > 0).toBe(opens);
});

// "in JVC" may be an answer to the proposal, so homes stay away while approval is awaited. Asking
// to be shown them, or a proposal already settled, lets them open.
test.each([
  ["in JVC", "approval_required", false],
  ["show me villas in JVC", "approval_required", true],
  ["in JVC", "succeeded", true],
] as const)("%j opens homes over a proposed mandate that is %s: %j", (said, status, opens) => {
  const { opened } = follow(said, FOUND, { proposal: status });
  expect(opened.length > 0).toBe(opens);
});

test("the member's mandates come as a table, or the reply says that they can't be read", async () => {
  standInHouse({ [MANDATES]: mandates });
  const { opened } = follow("show my mandates", VIEW);
  await vi.waitFor(() => expect(opened).toHaveLength(1));
  // The view asks for a minimum of 1: CM-1 with 5,000,000 passes, CM-2 without a budget does not.
  // An array here has to match in length too, so a second row would fail.
  expect(opened).toMatchObject([
    {
      clear: true,
      table: { rows: [{ id: "CM-1", budget: "AED 5,000,000", state: "under offer", created: "01 Dec 2026" }] },
    },
  ]);
  standInHouse({ [MANDATES]: refused(503, "") });
  const { added } = follow("show my mandates", VIEW);
  // A patch replaces the text, so the handler writes the reply's own words again before its note.
  await vi.waitFor(() => expect(added).toEqual([{ text: expect.stringMatching(/^Certainly\.\n\n· Your mandates/) }]));
});

test("an off-plan home's next payment is shown, whether or not its values make a curve", () => {
  const next_milestone = { name: "Second floor", due_date: "2027-03-01", amount_aed: 250_000, escrow: "" };
  const trajectory = [2, 3].map((value) => ({ stage: `Q${value}`, value }));
  // A full curve, an empty one and none at all: `JSON.stringify` drops a property that is
  // undefined, so the third reply has no `trajectory`.
  for (const points of [trajectory, [], undefined]) {
    const reply = `§OFFPLAN_VALUATION§${JSON.stringify({ trajectory: points, next_milestone })}`;
    const { added } = follow("When is my next payment due?", reply);
    expect(Object.assign({}, ...added)).toMatchObject({ offplanValuation: { next_milestone } });
  }
});

test("registered figures come at once and what is reported later, and a register that refuses adds nothing", async () => {
  const COMPS = "GET /market/comps?area=JVC&emirate=Dubai";
  const ASKED = '§MARKET§{"kind":"comps","emirate":"Dubai","area":"JVC"}';
  const summary = { registered_sales: 2 };
  const REPORTED = "GET /market/public?emirate=Dubai&focus=comps&area=JVC";
  standInHouse({ [COMPS]: { summary }, [REPORTED]: { answer: "About 5%." } });
  const { added } = follow("What do homes cost?", ASKED);
  // The summary is patched in before the public report is asked for. The second patch repeats it,
  // because it replaces `market` as a whole.
  await vi.waitFor(() => expect(added).toHaveLength(2));
  expect(added).toMatchObject([{ market: { summary } }, { market: { summary, public: { answer: "About 5%." } } }]);

  standInHouse({ [COMPS]: refused(503, "Later.") });
  const refusedReply = follow("What do homes cost?", `${ASKED}\n§NEXT§{"questions":["And in DIFC?"]}`);
  await new Promise((resolve) => setTimeout(resolve, 20));
  // The failed request is swallowed for its own directive alone, so the follow-up question still
  // arrives. The wait before this would let a late market patch show up.
  expect(refusedReply.added).toEqual([{ followups: ["And in DIFC?"] }]);
});
