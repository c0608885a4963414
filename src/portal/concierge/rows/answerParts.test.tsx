/*
 * Checks what stands with the messages of a thread by drawing the whole MessageList in a browser.
 * threadOf fills a store with messages, actions supplies mocked callbacks, and thread joins the
 * two through the context. The tests then click, patch the store or draw again, and compare the
 * calls made and the records left in the store.
 */
import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import type { ChatMessage } from "../../../chat/memory/chatMessage";
import { buildMandateCard } from "../../../mandates/drafts/mandateCard";
import { heldAnswer, standInHouse } from "../../../session/standInHouse";
import { hear } from "../../../shell/houseEvents";
import { normalizeInlineCard } from "../../../workspace/cards/normalizeInlineCard";
import { type ThreadActions, ThreadActionsContext } from "../../../workspace/conversation/threadActions";
import { createThreadMessages, type ThreadMessages } from "../../../workspace/conversation/threadMessages";
import { MessageList } from "../layout/MessageList";

/**
 * The mocks are new at each call, so no test counts another's clicks. openBook is left out unless
 * a test gives it.
 */
const actions = (more: Partial<ThreadActions> = {}): ThreadActions => ({
  client: { id: "CL-9", name: "Layla Haddad" },
  convId: "C-1",
  busy: false,
  allowUnsure: false,
  panelKind: "",
  onAnswer: vi.fn(),
  onFollowUp: vi.fn(),
  onWrite: vi.fn(),
  onAskAgain: vi.fn(),
  onConfirmCard: vi.fn(),
  onDismissCard: vi.fn(),
  openPanel: vi.fn(),
  ...more,
});

function threadOf(...said: ChatMessage[]): ThreadMessages {
  const messages = createThreadMessages();
  for (const message of said) messages.append(message);
  return messages;
}

const thread = (messages: ThreadMessages, given: ThreadActions) => (
  <ThreadActionsContext value={given}>
    <MessageList messages={messages} busy={given.busy} />
  </ThreadActionsContext>
);

test("a stopped reply leads back to its question, unless that has no words or another reply is under way", async () => {
  const given = actions();
  const references = { attachments: [], mentions: [{ kind: "vault", id: "d2", title: "Map", badge: "VAULT" }] };
  const messages = threadOf(
    { who: "client", text: "What is by the creek?", references },
    { who: "agent", text: "", partial: true },
    { who: "client", text: " " },
    { who: "agent", text: "Two ho", partial: true },
  );
  const screen = await render(thread(messages, given));
  await expect.element(screen.getByRole("log").getByText("Stopped before the House said anything.")).toBeVisible();
  // Both stopped replies carry these buttons, so first and last are two of them. The last belongs
  // to the question that is a single space, and its click has to do nothing: the calls below must
  // number exactly one.
  for (const name of ["Edit question", "Ask again"]) {
    const buttons = screen.getByRole("button", { name });
    await buttons.first().click();
    await buttons.last().click();
  }
  expect(given.onWrite).toHaveBeenCalledExactlyOnceWith("What is by the creek?", references);
  expect(given.onAskAgain).toHaveBeenCalledExactlyOnceWith("What is by the creek?", references);

  await screen.rerender(thread(messages, { ...given, busy: true }));
  await expect.element(screen.getByRole("button", { name: "Ask again" })).not.toBeInTheDocument();
});

test("questions to go on with stand below the newest message alone, and not under a reply", async () => {
  // The kind "url" is what brings the button to summarise the open page, which is offered along
  // with the questions.
  const given = actions({ panelKind: "url" });
  const messages = threadOf(
    { who: "agent", text: "One.", followups: ["And the first?"] },
    // Its words may all have been a chart.
    { who: "agent", text: "", followups: ["And the second?"] },
  );
  const screen = await render(thread(messages, given));
  await expect.element(screen.getByRole("button", { name: "Summarise the open page" })).toBeVisible();
  await expect.element(screen.getByText("And the first?")).not.toBeInTheDocument();
  await screen.getByRole("button", { name: "And the second?" }).click();
  expect(given.onFollowUp).toHaveBeenCalledExactlyOnceWith("And the second?");
  await screen.rerender(thread(messages, { ...given, busy: true }));
  await expect.element(screen.getByText("And the second?")).not.toBeInTheDocument();
});

/**
 * next is spread last, so a case names only the fields it is about, and the others stay empty or
 * null.
 */
const milestone = (next: object) => ({
  project: "Creek Rise",
  unit: "1204",
  purchase_price: null,
  current_valuation: null,
  appreciation_pct: null,
  trajectory: [],
  next_milestone: { name: "Roof", due_date: "", amount_aed: null, escrow: "", ...next },
});

// Zero and null have to read differently: 0 gives "AED 0", null gives "Amount unavailable". The
// first case also keeps the empty due_date, and so gets the construction notice instead of a day.
test.each([
  [{ amount_aed: 0 }, ["Due: Upon Construction Notice", "AED 0"]],
  [
    { due_date: "2027-03-01", escrow: "AE07 0331" },
    ["Due: 2027-03-01", "Amount unavailable", "Escrow Account: AE07 0331"],
  ],
])("the next payment %j of an off-plan home reads %j", async (next, texts) => {
  const messages = threadOf({ who: "agent", text: "Soon.", offplanValuation: milestone(next) });
  const screen = await render(thread(messages, actions()));
  for (const text of texts) await expect.element(screen.getByText(text, { exact: true })).toBeVisible();
});

test("what the member sent along stands with their words: pictures as such, the rest by name", async () => {
  const dataUrl = "data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=";
  const items = [
    { kind: "image", name: "Terrace", dataUrl },
    { kind: "pdf", name: "", dataUrl: null },
  ];
  // The second file has neither name nor picture and is expected as DOCUMENT.PDF; the asterisks in
  // the words show that a member's text isn't read as markdown.
  const messages = threadOf({ who: "client", text: "Ours **today**", card: { type: "attachments", items } });
  const screen = await render(thread(messages, actions()));
  await expect.element(screen.getByText("Ours **today**")).toBeVisible();
  await expect.element(screen.getByText("Layla Haddad")).toBeVisible();
  await expect.element(screen.getByRole("img", { name: "Terrace" })).toBeVisible();
  await expect.element(screen.getByText("DOCUMENT.PDF")).toBeVisible();
});

// A purchase is told once, as a mandate; a disposal is told twice, first as a mandate and then as
// a disposal. The order counts, because heard is compared as a list.
test.each([
  ["disposal", "POST /client/disposals", ["mandates", "disposals"]],
  ["purchase", "POST /client/requirements", ["mandates"]],
] as const)("a confirmed %s marks every copy of its card and is told to the terminal", async (type, submit, told) => {
  const prefill = { community: "Downtown Dubai", areas: ["Downtown Dubai"], title_deed_ref: "DD-77120" };
  const card = buildMandateCard({ mandateType: type, threadId: "C-1", prefill });
  // Another dedup_key makes this a different proposal, which has to stay pending. The seq differs
  // on all three cards, since the rows use it as their key.
  const other = { ...card, dedup_key: `${card.dedup_key}::2`, seq: card.seq + 1 };
  standInHouse({
    "GET /client/disposals/CL-9": [],
    "GET /client/requirements/CL-9": [],
    [submit]: { id: "M-7" },
  });
  const heard: string[] = [];
  const stops = [
    hear("zq:mandates-updated", ({ record, mandate_type }) => {
      expect([record.id, mandate_type]).toEqual(["M-7", type]);
      heard.push("mandates");
    }),
    hear("zq:disposals-updated", ({ id }) => {
      expect(id).toBe("M-7");
      heard.push("disposals");
    }),
  ];
  // The first two cards share a dedup_key, so one click has to confirm both of them.
  const messages = threadOf({ who: "agent", text: "", inlineCards: [card, { ...card, seq: card.seq + 2 }, other] });
  const screen = await render(thread(messages, actions()));
  await screen.getByTestId("mandate-card-submit-btn").first().click();
  await vi.waitFor(() => expect(heard).toEqual(told));
  // Left in place, the listeners could take in events from later tests.
  for (const stop of stops) stop();
  const confirmed = { status: "confirmed", entity_id: "M-7", ref: "M-7", mandate_ref: "M-7" };
  expect(messages.all()[0]?.inlineCards).toMatchObject([confirmed, confirmed, { status: "pending_confirmation" }]);
});

test("a change of the book that was confirmed stays so in its message, and its figures lead into the book", async () => {
  const card = normalizeInlineCard({
    ...{ card_type: "operation_confirmation", capability_id: "client.re.lease.record", title: "Let Quay 9" },
    data: { dedup_key: "k1" },
  });
  const dues = normalizeInlineCard({ card_type: "re_obligations_card", data: { obligations: [] } });
  const matrix = normalizeInlineCard({
    card_type: "re_hold_vs_dispose_card",
    data: { asset_name: "Quay 9", property_id: "PRP-9" },
  });
  standInHouse();
  const messages = threadOf({ who: "agent", text: "", inlineCards: [dues, matrix, card] });
  const given = actions({ openBook: vi.fn() });
  const screen = await render(thread(messages, given));
  await screen.getByRole("button", { name: "Open Tenancy & Cashflows →" }).click();
  await screen.getByRole("button", { name: "Open Investment Lab & Disposals →" }).click();
  // The first button names only the part of the book, the second also the property that its card
  // was about.
  expect(vi.mocked(given.openBook)?.mock.calls).toEqual([["tenancy"], ["hold_or_sell", "PRP-9"]]);
  await screen.getByRole("button", { name: "Confirm Operation" }).click();
  await expect.element(screen.getByText("CONFIRMED", { exact: true })).toBeVisible();
  // The first two cards may hold anything here: an empty object in toMatchObject only asks that
  // they are there.
  expect(messages.all()[0]?.inlineCards).toMatchObject([{}, {}, { status: "confirmed" }]);

  // Taking the whole list away and drawing it anew drops the state of its components, so the mark
  // can only come from what is stored outside them.
  await screen.rerender(null);
  await screen.rerender(thread(messages, given));
  await expect.element(screen.getByText("CONFIRMED", { exact: true })).toBeVisible();
});

test.each([
  ["operation_confirmation", "Confirm Operation"],
  ["confirmation", "Confirm"],
])("what a card of kind %s has had done stays so where a reply has taken it meanwhile", async (card_type, confirm) => {
  const card = normalizeInlineCard({ card_type, capability_id: "client.re.lease.record", dedup_key: "k1" });
  const { answer, give } = heldAnswer();
  // Both endpoints share the held answer, so whichever one the card's kind calls stays open until
  // give.
  standInHouse({ "POST /ai/tools/execute": answer, "POST /ai/capabilities/execute": answer });
  const messages = threadOf({ who: "agent", text: "A lease.", inlineCards: [card] });
  const screen = await render(thread(messages, actions()));
  await screen.getByRole("button", { name: confirm }).click();
  // While the request is open, the card moves from the first message to a new one. The
  // confirmation then has to find it by what it is, not by where it was clicked.
  messages.patch(messages.ids()[0] ?? "", { inlineCards: [] });
  messages.append({ who: "agent", text: "Here it is.", inlineCards: [card] });
  give({});
  await vi.waitFor(() => expect(messages.all()[1]?.inlineCards).toMatchObject([{ status: "confirmed" }]));
});

test("a word that streams in redraws its own message and no other", async () => {
  const messages = threadOf({ who: "client", text: "Well?" }, { who: "agent", text: "One.", followups: ["More?"] });
  const { localId } = messages.append({ who: "agent", text: "Two", streaming: true });
  const drawn: string[] = [];
  // A row reads its record through get, so noting those calls tells which rows were drawn; the
  // other methods are the real store's own.
  const watched = {
    ...messages,
    get: (id: string) => {
      drawn.push(id);
      return messages.get(id);
    },
  };
  const screen = await render(thread(watched, actions({ busy: true })));
  // The first drawing reads all the messages and is not what is measured.
  drawn.length = 0;
  messages.patch(localId, { text: "Two homes" });
  await expect.element(screen.getByRole("log").getByText("Two homes")).toBeVisible();
  // Compared as a set, as React may read the same record several times for one change.
  expect(new Set(drawn)).toEqual(new Set([localId]));
});
