/*
 * Puts questions straight to the console's answering function, and sends proposals and tool runs
 * through the routes as signed-in seats. One test house is opened for the whole suite and closed
 * after it, so whatever a test stores or changes stands for those that follow. The first tests
 * judge an answer by its words, its tool events and the closing data that goes with it. The last
 * two follow stored state from request to decision, where who asks and the order of the calls
 * matter.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { parseQuestionDirective } from "../../../src/chat/questions/questionDirective";
import { buildMarketPayloadFromToolResults } from "../../../src/market/data/toolResultPayload";
import { asList, asRecord, asText } from "../../../src/session/requests/replyFields";
import { findMember, findSeatByCode } from "../../accounts";
import { findListing } from "../../homes/listings";
import { openTestHouse, type TestHouse } from "../../testHouse";
import { answerConsole } from "./answerConsole";

let house: TestHouse;
beforeAll(async () => {
  house = await openTestHouse();
});
afterAll(() => house.close());

/**
 * Returns the answer at once, without a stream. `request` is spread last, so it can add a field
 * such as `surface` and would also replace `messages` or `context`.
 */
function ask(words: string, module: string, request: object = {}) {
  const { store } = house.house;
  const seat = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  // Without a seat `member` is undefined too, so the one check below covers both lookups.
  const member = seat && findMember(store, seat.member_id);
  if (!member) throw new Error("Layla has left");
  const messages = [{ role: "user", content: words }];
  return answerConsole(house.house, { seat, member }, { messages, context: { module }, ...request });
}

test.each([
  ["signatures", /^(Nothing waits|\d+ documents? waits?) for your signature/],
  ["calendar", /^(In|Nothing stands in) your calendar/],
  ["messages", /messages/],
  ["account", /passport|papers/],
  ["notices", /notices? (is|are) unread/],
  ["invitations", /invitations? waits? for your answer/],
  ["deals", /^- DR-/],
  ["mandates", /^The House (looks for|has no mandate)/],
  ["re_intelligence", /ninety days/],
  ["home", /signature.*calendar.*messages.*invitations/],
])("under %s it tells what waits there", (view, answer) => {
  // Two wordings of one question must both lead to what the view holds.
  for (const words of ["What waits for me here?", "Is there anything new?"]) {
    expect(ask(words, view).text).toMatch(answer);
  }
  // A question about prices gets the same kind of answer under each view: the open view decides
  // only what a vague question means.
  expect(ask("What do homes in Dubai Marina cost?", view).text).toMatch(/^The median price/);
});

test("a payment that is due under the portfolio can be confirmed below the words that say so", () => {
  const { text, closing = [] } = ask("What waits for me here?", "portfolio");
  expect(text).toContain("confirm it below");
  expect(closing).toContainEqual(expect.objectContaining({ ui_directive: expect.anything() }));
});

test("it writes words and a question card, and its figures come from tools", () => {
  const { text, events = [] } = ask("How did prices in Dubai Marina move this year?", "calendar");
  expect(text).not.toContain("§");
  // The events are brought into the name and data pairs that the app's own market code takes, so
  // the figures must be readable there and not merely present.
  const results = events.map(({ tool }) => ({ tool: asText(asRecord(tool).name), data: asRecord(tool).result }));
  expect(buildMarketPayloadFromToolResults(results).market?.kind).toBe("comps");
  const asked = ask("I am looking for a home", "calendar").text;
  // The question card travels inside the text, and the app's own parser must find more than one
  // question in it.
  expect(parseQuestionDirective(asked).request?.questions.length).toBeGreaterThan(1);

  const compared = ask("Should I keep or sell Creek Lanterns 1804?", "portfolio");
  // `.` stops at a line break, so both amounts must stand in one line, keeping before selling.
  expect(compared.text).toMatch(/In 5 years keeping comes to AED.* and selling today to AED/);
  // An absent `closing` would fail here: the comparison has to give an empty list.
  expect(compared.closing).toEqual([]);
});

test("the mandate of a sale is drafted in the concierge, and that of a purchase stands below the answer", () => {
  expect(ask("I want to sell my flat", "calendar").text).toMatch(/^The concierge drafts the mandate/);
  expect(ask("Open a purchase mandate", "calendar")).toMatchObject({
    text: expect.stringContaining("mandate below"),
    closing: [{ ui_directive: expect.anything() }],
  });
});

test("in the Private Office it speaks of no homes", () => {
  const office = { surface: "desk-corporate" };
  for (const view of ["home", "signatures", "calendar", "messages", "account"]) {
    // An answer may quote the question, whose own words would then match the pattern below. The
    // quoted question is therefore taken out first.
    const answers = ["What waits for me here?", "Show me villas in Palm Jumeirah", "How are prices in JVC?"].map(
      (words) => ask(words, view, office).text.replace(`“${words}”`, ""),
    );
    expect(answers.join(" ")).not.toMatch(/villa|apartment|\bhomes?\b|Palm|JVC|purchase|§/i);
  }
});

test("two members may have a conversation of one name, and neither sees the other's", async () => {
  // `Promise.all` keeps the order of the codes, so each sign-in lands under its own name.
  const [layla, daniel] = await Promise.all(["ZQ-LAYLA-FAMILY", "ZQ-DANIEL-CREEK"].map(house.signIn));
  const proposal = {
    capability_id: "client.mandate.create",
    conversation_id: "cons-account",
    request_id: "r1",
    arguments: { brief: "A villa on the Palm", cls: "property", budget_max: 40_000_000, areas: ["Palm Jumeirah"] },
  };
  expect((await house.post("/ai/capabilities/proposals", proposal, layla)).status).toBe(200);
  const list = "/ai/capabilities/proposals?conversation_id=cons-account";
  expect((await house.get(list, layla)).body.proposals).toHaveLength(1);
  // A `cons-` name belongs to nobody in particular, so the second member gets an empty list and no
  // refusal. `chat-other` lacks that form and has to be a conversation the seat can read, hence
  // the 404 below.
  expect((await house.get(list, daniel)).body.proposals).toEqual([]);
  expect((await house.get("/ai/capabilities/proposals?conversation_id=chat-other", layla)).status).toBe(404);
});

test("one of the House's people has a home marked on their approval, once; a client gets no run", async () => {
  const [nadia, layla] = await Promise.all(["ZQ-NADIA-DESK", "ZQ-LAYLA-FAMILY"].map(house.signIn));
  // Gives back the raw body of the stream, so the checks look for pieces of text in it, such as
  // `"approval"` with its quotation marks.
  const say = async (words: string, token = "") => {
    const request = { messages: [{ role: "user", content: words }], tools: true, conversation_id: "cons-1" };
    const headers = { authorization: `Bearer ${token}` };
    const reply = await house.app.inject({ method: "POST", url: "/api/ai/stream", headers, payload: request });
    return reply.body;
  };
  const runs = async () => asList((await house.get("/ai/tools?conversation_id=cons-1", nadia)).body.runs).map(asRecord);
  // Read from the store at each call, so it tells the home's standing at that moment.
  const standing = () => findListing(house.house.store, "ZQ-2101")?.availability.toLowerCase();
  expect(await say("Mark ZQ-2101 reserved", layla)).not.toContain("approval");
  expect((await house.get("/ai/tools?conversation_id=cons-1", layla)).status).toBe(403);
  expect(await runs()).toEqual([]);

  expect(await say("Please mark ZQ-2101 as reserved", nadia)).toContain('"approval"');
  const [run] = await runs();
  expect(run).toMatchObject({ status: "approval_required", summary: expect.stringContaining("ZQ-2101") });
  // Has to be read ahead of the approval, which changes it.
  const before = standing();
  const approve = () => house.post(`/ai/tools/${run?.run_id}/approve`, undefined, nadia);
  expect(await approve()).toMatchObject({ status: 200, body: { id: run?.run_id, status: "succeeded" } });
  // The first approval moved the run on from `approval_required`, and a run is decided only in
  // that status.
  expect((await approve()).status).toBe(409);
  expect([before, standing()]).toEqual(["available", "reserved"]);

  await say("mark ZQ-2101 available", nadia);
  // Orders how the next operation ends. The approval then leaves the run at `running` and does not
  // touch the home, which stays reserved until the Desk completes the run.
  await house.atDesk("/operations/next", { status: "running" });
  // The succeeded run is still listed, so the new one is taken from the end.
  const second = asText((await runs()).at(-1)?.run_id);
  expect((await house.post(`/ai/tools/${second}/approve`, undefined, nadia)).body.status).toBe("running");
  expect(standing()).toBe("reserved");
  await house.atDesk(`/runs/${second}/complete`, {});
  expect(standing()).toBe("available");
});
