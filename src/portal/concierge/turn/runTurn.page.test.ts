/*
 * Takes whole turns through a stubbed `fetch` and checks three things: what the thread shows,
 * which requests went out, and what the turn hands back. A test replaces single entries of
 * `answers` before it calls `send`, and reads `requests` afterwards. Both are renewed before each
 * test, so an override doesn't reach the next one.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { answerToText } from "../../../chat/questions/questionAnswers";
import { serializeQuestionBlock } from "../../../chat/questions/questionDirective";
import type { HandleResult } from "../../../workspace/capabilities/chatCapabilities";
import { createThreadMessages } from "../thread/threadMessages";
import { runTurn, type TurnContents } from "./runTurn";
import { toTurnInput } from "./turnInput";

const NOTHING: TurnContents = { attachments: [], references: null };
const CARD = {
  introduction: "One thing.",
  questions: [
    { id: "page", prompt: "Which home?", options: ["A", "B"], mode: "single" as const, free_text_placeholder: "Link" },
  ],
};
const CHAT_TURN = "/workspace/chat-turn";
const REPLY = "/workspace/chat-turn/reply-1";

/**
 * Replies by path. They are functions because the body of a `Response` can be read only once, and
 * because a test may want a rejection or a promise that stays open.
 */
let answers: Record<string, () => Response | Promise<Response>> = {};
let handled: HandleResult;
let requests: { path: string; body: Record<string, unknown> }[] = [];

beforeEach(() => {
  requests = [];
  handled = { handled: false };
  answers = {
    [CHAT_TURN]: () => Response.json({ conv_id: "c1", user_id: "user-1", reply_id: "reply-1" }),
    "/ai/stream": () => new Response('data: {"text":"Certainly."}\ndata: [DONE]\n'),
  };
  vi.stubGlobal("fetch", async (address: string, request?: RequestInit) => {
    // Drops all up to "/api", so "/api/ai/stream" is looked up as "/ai/stream". A path without an
    // entry gets an empty object with status 200.
    const path = address.replace(/^.*\/api/, "");
    requests.push({ path, body: JSON.parse(String(request?.body ?? "{}")) });
    return (answers[path] ?? (() => Response.json({})))();
  });
});
afterEach(() => void vi.unstubAllGlobals());

const bodiesOf = (wanted: string) => requests.filter(({ path }) => path === wanted).map(({ body }) => body);

async function send(text: string, contents = NOTHING) {
  const messages = createThreadMessages();
  const place = { apiBase: "/api", surface: "client-concierge" as const, convId: "c1", clientName: "", messages };
  // `handled` is read when the call comes, so a test can change it after `beforeEach`. By default
  // nothing is handled and the turn goes on to the model.
  const capabilities = { handle: async () => handled, applyUiDirective: () => undefined, openPanel: () => {} };
  const turn = { ...place, openPanel: null, isPanelOpen: () => false, capabilities };
  const end = await runTurn({ ...turn, input: toTurnInput(text), contents }, new AbortController().signal);
  return { end, shown: messages.all().map((message) => message.text) };
}

test("an answer to a question card files nothing, and ties itself to the card when the exchange is logged", async () => {
  // Without a receipt there is no reply id to store the answer under, so the exchange has to go to
  // the chat log as a whole.
  answers[CHAT_TURN] = () => new Response("", { status: 500 });
  const given = { question_id: "page", selected_options: [], free_text: "Save https://homes.example/villa-12" };
  const text = answerToText(CARD, [given], "card-1");
  answers["/ai/stream"] = () =>
    new Response(`data: ${JSON.stringify({ text: `Gladly. ${serializeQuestionBlock(CARD, "card-2")}` })}\n`);

  const { end, shown } = await send(text);
  expect(end).toEqual({});
  expect(shown).toEqual(["My answers:\n- Which home? → Save https://homes.example/villa-12", "Gladly."]);
  expect(requests.map(({ path }) => path)).toEqual([CHAT_TURN, "/ai/stream", "/workspace/chat-log"]);
  // The log gets `text` with its marker, which ties the answer to "card-1"; the thread showed only
  // the readable words.
  expect(bodiesOf("/workspace/chat-log")).toMatchObject([
    { conv_id: "c1", user_text: text, assistant_text: `Gladly.\n\n${serializeQuestionBlock(CARD, "card-2")}` },
  ]);
});

test("a message of references alone has words for the thread, the House's memory and the model", async () => {
  const deed = { kind: "vault", id: "d1", title: "Title deed", badge: "DOC" };
  const { shown } = await send("", { attachments: [], references: { attachments: [deed], mentions: [] } });
  expect(shown).toEqual(["[Attached: Title deed]", "Certainly."]);
  // The label travels as a note and the member's text stays empty, so the memory can tell the two
  // apart.
  expect(bodiesOf(CHAT_TURN)).toMatchObject([{ user_text: "", note: "[Attached: Title deed]" }]);
  expect(bodiesOf("/ai/stream")).toMatchObject([
    { messages: [{ role: "user", content: "(no text — see attachments)" }], context: { attachments: [deed] } },
  ]);
  expect(bodiesOf(REPLY)).toEqual([{ assistant_text: "Certainly.", partial: false }]);
});

test("a lost connection gives the message back at once, however long the storing takes", async () => {
  answers["/ai/stream"] = () => Promise.reject(new TypeError("network error"));
  // Never settles: a turn that waited for the storing would hang here until the test runs out of
  // time.
  answers[REPLY] = () => new Promise(() => {});
  const { end, shown } = await send("A villa on the Palm");
  expect(end).toEqual({ unsent: "A villa on the Palm" });
  expect(shown.at(-1)).toContain("Your message is back in the composer");
  // The turn is over before its storing is, so the request is waited for. Its text is empty and
  // partial, as no advice came and nothing was filed.
  await vi.waitFor(() => expect(bodiesOf(REPLY)).toEqual([{ assistant_text: "", partial: true }]));
});
