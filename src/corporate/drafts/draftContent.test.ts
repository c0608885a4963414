/*
 * Checks how `joinDraft` merges three states of a draft, what this window wants, what the House
 * had when last read and what was sent without an answer, with what the House has now. Single
 * fields, written lists, chosen lists and conversations each follow a rule of their own, so each
 * has its own cases. Small helpers build a draft around the one part under test.
 */
import { expect, it } from "vitest";
import { createEmptyCorporateBrief } from "../brief/sanitizeCorporateBrief";
import { type DraftContent, joinDraft } from "./draftContent";

/** A draft with this budget; an asterisk marks it as typed by hand. */
const budgeted = (budget: string): DraftContent => {
  const user_edited_fields = budget.endsWith("*") ? ["budget"] : [];
  return { blueprint: createEmptyCorporateBrief({ budget: budget.replace("*", ""), user_edited_fields }) };
};

// The mark is joined apart from the value. In the taken-back row the House now equals what was
// sent, 9m*, so this window's 1m wins although it equals `had`, and the mark goes too.
it.each<[string, { wanted: string; had: string; sent?: string }, now: string, joined: string]>([
  ["nothing was changed here", { wanted: "1m", had: "1m" }, "2m*", "2m*"],
  ["it was changed here", { wanted: "3m", had: "1m" }, "2m", "3m"],
  ["a reply changed it here that didn't know what was typed there", { wanted: "3m", had: "1m" }, "2m*", "2m*"],
  ["it was typed by hand in both", { wanted: "3m*", had: "1m" }, "2m*", "3m*"],
  ["a save without an answer arrived and was taken back", { wanted: "1m", had: "1m", sent: "9m*" }, "9m*", "1m"],
  ["it was given up here as the member's own", { wanted: "1m", had: "2m*" }, "2m*", "1m"],
])("a field that stands otherwise at the House: %s", (_case, { wanted, had, sent }, now, joined) => {
  const own = { wanted: budgeted(wanted), had: budgeted(had), sent: sent ? budgeted(sent) : null };
  const { budget, user_edited_fields } = joinDraft(own, budgeted(now)).blueprint;
  expect(budget + (user_edited_fields.includes("budget") ? "*" : "")).toBe(joined);
});

it("a list has what either window has added, and not what one has taken away", () => {
  const listing = (...deliverables: string[]): DraftContent => ({
    blueprint: createEmptyCorporateBrief({ deliverables }),
  });
  // Against `had`, this window dropped Site and added Crew list, while the other dropped Site and
  // added Booking page.
  const own = { wanted: listing("Site", "Charter", "Crew list"), had: listing("Site", "Charter"), sent: null };
  const joined = joinDraft(own, listing("Charter", "Booking page")).blueprint.deliverables;
  expect(joined).toEqual(["Charter", "Booking page", "Crew list"]);
});

it("a service that was taken back here goes, also where another window has taken it back and chosen it again", () => {
  const choosing = (...services: string[]): DraftContent => ({ blueprint: createEmptyCorporateBrief({ services }) });
  // Residency is in `had` but not in `wanted`, which counts as taken back here, so its return at
  // the House doesn't revive it.
  const own = { wanted: choosing("Banking"), had: choosing("Residency", "Banking"), sent: null };
  const joined = joinDraft(own, choosing("Banking", "Residency", "Structuring")).blueprint.services;
  expect(joined).toEqual(["Banking", "Structuring"]);
});

// New messages from the House go in where the two conversations part. In the third row `be`
// differs from `b` at 1, but `had` matches the House up to 2, so only x is inserted, giving a x
// be.
it.each([
  ["both have gone on", "a b", "a", "a x y", "a x y b"],
  ["what was said here arrived already", "a b c", "a", "a b", "a b c"],
  ["the last one has grown here", "a be", "a b", "a b x", "a x be"],
  ["only the other window has gone on", "a", "a", "a x", "a x"],
  ["the House hadn't been read", "a b", "", "a x", "a x b"],
])("a conversation follows what the House has: %s", (_case, wanted, had, now, joined) => {
  const { blueprint } = budgeted("");
  // Splitting "" gives one empty word, which is dropped so that it stands for no messages.
  const holding = (words: string): DraftContent => ({
    blueprint,
    messages: words.split(" ").flatMap((text) => (text ? { who: "member", text } : [])),
  });
  const own = { wanted: holding(wanted), had: holding(had), sent: null };
  expect(
    joinDraft(own, holding(now))
      .messages?.map(({ text }) => text)
      .join(" "),
  ).toBe(joined);
});
