/*
 * Plays whole conversations through composeReply and checks which of the member's words end up as
 * an open note for the Desk. A conversation is written as one string and run turn by turn, each
 * reply going back into the transcript, so that a later "yes" or "no" is read against what the
 * House has just said. All tests share one test house, so enquiries outlive the test that made
 * them. The tables therefore go through a helper that first closes what still waits, while the
 * tests after them look at replies, or at what is left open, directly.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { stripDirectives } from "../../../src/chat/directives/stripDirectives";
import { findMember, findSeatByCode } from "../../accounts";
import { enquiries } from "../../requests/enquiries";
import { openTestHouse, type TestHouse } from "../../testHouse";
import { addMessage, openConversation } from "../conversations";
import { composeReply } from "./composeReply";

/**
 * Set only once beforeAll has run. The tables of test.each are built earlier, while the module
 * loads, so their rows must not touch it.
 */
let house: TestHouse;
beforeAll(async () => {
  house = await openTestHouse();
});
afterAll(() => house.close());

function laylasSeat() {
  const { store } = house.house;
  const seat = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  const member = seat && findMember(store, seat.member_id);
  // One check covers both: without a seat, member is undefined too. Callers may then use either
  // without asking again.
  if (!member) throw new Error("Layla has left");
  return { store, seat, member };
}

/** Says one thing after the other, parted by " | ", in a new conversation; "[po]" says it at the Private Office. */
function converse(said: string): string {
  // What remains beside the store, seat and member, is the speaker that composeReply takes.
  const { store, ...speaker } = laylasSeat();
  // The mark counts only at the very start and holds for the whole conversation; it is cut off
  // before the turns are split.
  const surface = said.startsWith("[po]") ? "client-corporate-concierge" : "client-concierge";
  const messages: object[] = [];
  let last = "";
  for (const content of said.replace("[po] ", "").split(" | ")) {
    messages.push({ role: "user", content });
    // The transcript ends with the member's turn here. It is handed over as a copy because the
    // array grows right afterwards, and the reply is kept without its directives, as the next turn
    // will find it.
    last = stripDirectives(composeReply(store, speaker, { messages: [...messages], surface }).text);
    messages.push({ role: "assistant", content: last });
  }
  // Only the reply to the last turn comes back; the earlier ones have their effect through the
  // transcript alone.
  return last;
}

/** What the Desk has yet to see to. */
const waiting = () => {
  const { store, seat } = laylasSeat();
  // Enquiries that carry a ref are left out, and so are closed ones.
  return enquiries.of(store, seat).filter(({ ref, status }) => !ref && status === "open");
};

function afterwards(said: string): string[] {
  const { store } = house.house;
  // Without this, notes from earlier cases would be counted as this conversation's.
  for (const { id } of waiting()) enquiries.change(store, id, { status: "closed" });
  converse(said);
  return waiting().map(({ note }) => note);
}

test.each([
  ["can someone call me tomorrow at 10 | yes", "can someone call me tomorrow at 10"],
  ["cancel my offer | Yes, please.", "cancel my offer"],
  ["cancel my offer | ok thanks | ok", "cancel my offer"],
  ["find me a tenant | of course", "find me a tenant"],
  ["I want to complain | sure, go ahead", "I want to complain"],
  [
    "I'd like to let my flat | 95,000 a year | from 1 March | please do",
    "I'd like to let my flat, 95,000 a year, from 1 March",
  ],
  ["Call me back please | yes | no, that's all | ok", "Call me back please"],
  ["Are pets allowed? | I want to rent out my flat | yes", "I want to rent out my flat"],
  ["My AC is broken | call me please | yes", "My AC is broken, call me please"],
  ["My AC is broken | it's on the 14th floor | yes", "My AC is broken, it's on the 14th floor"],
  ["rent out my flat | yes | 95k a year | yes", "rent out my flat, 95k a year"],
  ["Call me back please | yes | on my mobile | yes", "Call me back please, on my mobile"],
  ["My sink leaks | yes please do so, and thank you very much", "My sink leaks"],
  ["I want to complain | yes please, about the lift | yes", "I want to complain, about the lift"],
  ["find me a tenant for my appartment | Dubai Marina | yes", "find me a tenant for my appartment, Dubai Marina"],
  ["I want to complain. He said “no”. | yes", "I want to complain. He said “no”"],
  ["Are pets allowed? | Ask the Desk", "Are pets allowed?"],
  ["Are pets allowed? | yes", "Are pets allowed?"],
  ["what did I miss | where do I find the recording | yes", "where do I find the recording"],
  ["Can I have a key? | can you sign out my phone | yes", "can you sign out my phone"],
  ["Can I have a key? | and one for my wife? | yes", "Can I have a key? and one for my wife?"],
  ["Are pets allowed? | what about cats? | yes", "Are pets allowed? what about cats?"],
  ["Are dogs allowed? | even if the dog is big? | yes", "Are dogs allowed? even if the dog is big?"],
  [
    "my AC is broken | who pays, me or my tenant? | when can somebody come? | yes",
    "my AC is broken, who pays, me or my tenant? when can somebody come?",
  ],
  ["book a meeting with the house on wednesday at 11 | yes", "book a meeting with the house on wednesday at 11"],
  [
    "my AC is broken | book a meeting with the house on friday | yes",
    "my AC is broken, book a meeting with the house on friday",
  ],
  ["speak to someone | about the service charge | yes", "speak to someone, about the service charge"],
  ["find me a tenant | how much rent can I ask? | yes | yes", "find me a tenant"],
  ["cancel my offer | yes, because it's too expensive | yes", "cancel my offer, because it's too expensive"],
  [
    "I want to sell my flat | can you rent it out instead? | yes",
    "I want to sell my flat, can you rent it out instead?",
  ],
  ["take my offer back | 👍", "take my offer back"],
  ["find me a tenant | yeah, go for it", "find me a tenant"],
  ["find me a tenant | yes, that's right", "find me a tenant"],
  ["I want to complain | no one came to the viewing | yes", "I want to complain, no one came to the viewing"],
  ["are dogs allowed? | are cats allowed too? | yes", "are dogs allowed? are cats allowed too?"],
  ["How much is a villa in Dubai Hills? | ask the desk | yes", "How much is a villa in Dubai Hills?"],
  ["Are pets allowed? | Ask the Desk | Ask the Desk", "Are pets allowed?"],
  [
    "The AC in my flat is broken | who pays, me or my tenant? | ask the desk",
    "The AC in my flat is broken, who pays, me or my tenant?",
  ],
  [
    "Which papers do you need from me? | I can't make it to the notary on Thursday | yes",
    "I can't make it to the notary on Thursday",
  ],
  [
    "show me ZQ-2148 | I can't make it to the notary on Thursday, please tell them | yes",
    "I can't make it to the notary on Thursday, please tell them",
  ],
  ["my AC is broken | no | please tell the desk: I can't make it today | yes", "I can't make it today"],
  ["[po] how long does it take to open a company | Ask the Desk", "how long does it take to open a company"],
])("“%s” lets the Desk read “%s”", (said, note) => {
  // The list must hold exactly one note. A detail agreed to after a first "yes", as in "95k a
  // year", may not leave the shorter note open beside the fuller one.
  expect(afterwards(said)).toEqual([note]);
});

/**
 * One order is the beginning of the other, so comparing only how they begin would take two orders
 * for one.
 */
const VILLA = "withdraw my offer on the villa";
// The repeat in capitals must count as the same order, and "no wait, don't" takes back only the
// latest of two.
test.each([
  ["another that begins alike", `${VILLA} | yes | ${VILLA} in Meydan | yes`, [VILLA, `${VILLA} in Meydan`]],
  ["a shorter one", `${VILLA} in Meydan | yes | ${VILLA} | yes`, [`${VILLA} in Meydan`, VILLA]],
  ["the same again", `${VILLA} | yes | ${VILLA.toUpperCase()} | yes`, [VILLA]],
  ["another, taken back", `${VILLA} | yes | ${VILLA} in Meydan | yes | no wait, don't`, [VILLA]],
])("after an order the Desk is told %s", (_, said, notes) => {
  // The order of the notes counts as well: what was told first stands first.
  expect(afterwards(said)).toEqual(notes);
});

// Some of these never get a "yes", some get one that answers another question or comes with a
// "but", and some are agreed to and then taken back.
test.each([
  "I want to speak to someone",
  "Can we meet the desk's deadline if we sign on Monday?",
  "I need to stop my tenant from selling the furniture in the sale",
  "I need to file a complaint with the police about my car",
  "can I speak to someone? | how much is the villa in Meydan? | yes",
  "call me please | no, my husband does it",
  "cancel my offer | thanks",
  "cancel my offer | let me think",
  "cancel my offer | wait",
  "my AC is broken | never mind, got it fixed | ok",
  "cancel my offer | it's fine",
  "cancel my offer | yes, but how much is the fee?",
  "I want to sell my villa | Is it better to let it?",
  "I want to sell my apartment | let it be vacant on transfer",
  "I want to sell my apartment | It was for rent until May",
  "I want to rent out my flat | hmm let me ask my husband",
  "Ask the Desk",
  "call me | yes | no wait, dont",
  "call me | yes | actually no, don't",
  "call me | yes | cancel that please",
  "call me | yes | Never mind",
  "My tap leaks. | Ask the Desk | no",
])("“%s” tells the Desk nothing", (said) => {
  // Only open notes are seen, so an order never told and one told and withdrawn both pass as an
  // empty list.
  expect(afterwards(said)).toEqual([]);
});

test("a no ends the matter", () => {
  for (const no of ["no", "don't", "not really", "later", "actually never mind", "no, I don't want to complain"]) {
    expect(converse(`I want to complain | ${no}`)).toMatch(/^As you wish/);
    // An "ok" after the refusal must not count as a late agreement to the question that was turned
    // down.
    expect(converse(`I want to complain | ${no} | ok`)).toMatch(/^Good\./);
  }
});

test("what waits for the Desk isn't told again from another conversation, and is taken back alone", () => {
  const told = "I want to speak to someone | yes";
  // The entries run from left to right: the first conversation tells the Desk, the second says the
  // same anew, and the last entry shows that still only one note waits.
  expect([afterwards(told), converse(told), waiting()]).toEqual([
    expect.any(Array),
    expect.stringMatching(/^I have told/),
    [expect.anything()],
  ]);
  // A second matter has to wait, or the "no" below could clear everything and still pass.
  converse("withdraw my listing | yes");
  expect(converse(`${told} | no`)).toMatch(/^I have taken that back/);
  expect(waiting().map(({ note }) => note)).toEqual(["withdraw my listing"]);
});

test("a question that an older window still asks tells the Desk nothing anew once it was answered in another", () => {
  const { store, ...speaker } = laylasSeat();
  const surface = "client-concierge";
  const conversation = openConversation(store, speaker.seat, surface);
  // Each call sends the same two messages, as a window would that has seen nothing since the
  // question.
  const agree = () => {
    const messages = [
      { role: "assistant", content: "Shall I tell the Desk “My tap leaks”?" },
      { role: "user", content: "yes" },
    ];
    return composeReply(store, speaker, { messages, surface, conversation_id: conversation.id }).text;
  };
  // The first agreement runs before its answer is stored, so only the second call finds that
  // answer in the conversation.
  addMessage(store, speaker.seat, conversation, { who: "house", text: agree() });
  // With nothing left open, the second "yes" can't be recognised by a waiting note, and any new
  // one would show in the last check.
  for (const { id } of waiting()) enquiries.change(store, id, { status: "closed" });
  expect(agree()).toMatch(/^The Desk knows already/);
  expect(waiting()).toEqual([]);
});

test("the Desk can be asked what nothing answers, but not after small talk", () => {
  expect(converse("Is the gym open on Fridays?")).toMatch(/Shall I tell the Desk “Is the gym/);
  for (const said of ["thanks", "how are you?", "lovely weather today", "just looking", "[po] haha"]) {
    // The check minds capitals and covers the whole reply, so even a passing mention of the Desk
    // fails it.
    expect(converse(said)).not.toContain("Desk");
  }
});
