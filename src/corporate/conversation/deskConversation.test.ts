/*
 * Takes one conversation through a refused message, a full reply and a failed one, and checks both
 * the messages it keeps and the requests that went out. The steps build on each other: the card
 * from the first reply supplies the id for the answer, and the second request shows what was
 * remembered.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { answerToText } from "../../chat/questions/questionAnswers";
import { asList, asRecord, asText } from "../../session/requests/replyFields";
import { heldAnswer, standInHouse } from "../../session/standInHouse";
import { askDesk, openDeskConversation } from "./deskConversation";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const stream = (text: string) => new Response(`data: ${JSON.stringify({ delta: { text } })}\n\ndata: [DONE]\n\n`);
const question = { id: "scale", prompt: "Who will use it?", options: ["Staff", "Clients"], mode: "single" as const };
const CARD = { introduction: "One thing:", questions: [{ ...question, free_text_placeholder: "Others" }] };

test("one message at a time goes out with those before it, and its reply brings words, a card and the blueprint", async () => {
  // Held back so that the first message is still unanswered when the next one is tried.
  const reply = heldAnswer();
  const sent = standInHouse({ "POST /ai/stream": reply.answer });
  const conversation = openDeskConversation("What have you in mind?");
  let blueprint: CorporateBrief | null = null;
  const ask = async (text: string) => {
    const brief = await askDesk(conversation, {
      text,
      surface: "corporate",
      system: "Be brief.",
      remembers: 2,
      activity: "SCOPING YOUR BRIEF",
      project: () => ({ blueprint, submittedId: null, project: 0 }),
      mayDesign: true,
    });
    // A refused or failed message gives null, which must not wipe out the blueprint from an
    // earlier reply.
    blueprint = brief ?? blueprint;
    return brief;
  };

  const first = ask("Forty vans to keep track of");
  // While a reply is pending, a further message resolves to null at once, and the pending one
  // stays last in the list.
  expect(await ask("And boats")).toBeNull();
  expect(conversation.messages.all().at(-1)).toMatchObject({ streaming: true, activity: "SCOPING YOUR BRIEF" });
  // One text carries three things: the words, the brief after its mark and the card as JSON on the
  // next line. Only "Noted." may remain as the message's text.
  reply.give(stream(`Noted.\n§BRIEF§{"title":"Fleet ERP","budget":"AED 1m"}\n${JSON.stringify(CARD)}`));
  await vi.runAllTimersAsync();
  expect(await first).toMatchObject({ title: "Fleet ERP", budget: "AED 1m" });
  const answered = conversation.messages.all().at(-1);
  expect(answered).toMatchObject({ text: "Noted.", streaming: false, ask: { request: CARD } });

  const answers = [{ question_id: "scale", selected_options: ["Staff"], free_text: "" }];
  // The answer travels as ordinary text that includes the card's rid; the conversation reads the
  // answers back out of it and shows a readable list instead.
  const second = ask(answerToText(CARD, answers, answered?.ask?.rid ?? ""));
  await vi.runAllTimersAsync();
  expect(conversation.messages.all().at(-2)).toMatchObject({ answer: { answers } });
  expect(conversation.messages.all().at(-2)?.text).toBe("My answers:\n- Who will use it? → Staff");
  // The stand-in's first reply is used up: this one fails.
  expect([await second, conversation.messages.all().at(-1)?.text]).toEqual([null, "…"]);

  expect(sent).toHaveLength(2);
  // Only first lines are compared, since an answer runs over several. Two earlier messages
  // accompany the new one, in line with remembers: 2; neither the opening question nor the refused
  // "And boats" is among them.
  const contents = asList(sent[1]?.body.messages)
    .map(asRecord)
    .map(({ role, content }) => [role, asText(content).split("\n")[0]]);
  expect(contents).toEqual([
    ["user", "Forty vans to keep track of"],
    ["assistant", "Noted."],
    ["user", "My answers:"],
  ]);
});
