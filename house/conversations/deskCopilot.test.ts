import { expect, test } from "vitest";
import { createDeskBook } from "../../src/portal/houseDesk/deskBook";
import { draftDeskNote, draftMailReply, writeMorningBriefing } from "../../src/portal/houseDesk/office/copilotDrafts";
import { readStructured, structureSupply } from "../../src/portal/houseDesk/supply/structureSupply";
import { asList, asRecord, asText } from "../../src/session/requests/replyFields";
import { standInHouse } from "../../src/session/standInHouse";
import { draftForDesk } from "./deskCopilot";

const book = createDeskBook().get();
/**
 * The checks rest on the order of the inbox: the first letter names a deal, the second asks a
 * question.
 */
const [mail, question] = book.mail.inbox;
const draft = { onText: () => {} };

/** What the House drafts for the instruction that the desk's page really sends. */
async function drafted(ask: () => Promise<unknown>): Promise<string> {
  // Must stand before `ask` runs, or there would be no record of the request.
  const sent = standInHouse();
  await ask();
  return draftForDesk(asText(asRecord(asList(sent[0]?.body.messages)[0]).content))?.text ?? "";
}

test("the desk's drafts are made of what their instructions carry", async () => {
  if (!mail || !question) throw new Error("The desk has no mail.");
  const answer = await drafted(() => draftMailReply(book, mail, draft));
  expect(answer).toMatch(/^We have your letter “ZQ-2207 · Leg-2 NOC — issued”\. ZQ-2207 waits for “Leg-2 NOC in hand”/);
  expect(answer).toMatch(/\n\n— Nadia Farouk, The Desk$/);
  expect(await drafted(() => draftMailReply(book, question, draft))).toContain("position in writing");
  // The note holds quotation marks of its own, which must not cut it short, and names no deal, so
  // it gets the general ending.
  expect(await drafted(() => draftDeskNote(book, 'the seller of "Frond" is motivated', draft))).toBe(
    'The seller of "Frond" is motivated. The Desk follows it up.',
  );
  const briefing = await drafted(() => writeMorningBriefing(book, draft));
  expect(briefing).toMatch(/^No request waits.*ZQ-2207 waits for.*P\. Moreau\. Two letters are unread\..*trustee/);
  expect(briefing).not.toMatch(/[§{]/);
});

test.each([
  ["secured 12 units at Marsa launch, 11 under list", "12 units at Marsa launch", "offplan"],
  ["Frond plot on the Palm\n8 below market", "Frond plot on the Palm", "land"],
  ["a villa", "A villa", "property"],
])("a secured deal gets its title and class: %s", async (described, title, cls) => {
  // Read back by the page's own parser, so the marked-up line has to be in the form it expects.
  const item = readStructured(await drafted(() => structureSupply(described, () => {})));
  expect(item).toMatchObject({ title, cls, basis: expect.stringContaining(title.slice(3)) });
});

test("any other question is left to the concierge", () => {
  // Opens with "You are" as the real instructions do, yet fits none of them.
  expect(draftForDesk("You are kind. What does the Desk cost?")).toBeUndefined();
});
