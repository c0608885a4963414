/*
 * Checks which words `beginDraft` replaces and which it keeps; the steps build on one another
 * under a single key.
 */
import { expect, test } from "vitest";
import { changeKeptText } from "../../session/keptText/useKeptText";
import { beginDraft } from "./messageDraft";

const DRAFT = "zq_some_draft";

function written(): string {
  let text = "";
  // Reads through an updater that changes nothing; it must run before `changeKeptText` returns.
  changeKeptText(DRAFT, (now) => {
    text = now;
    return now;
  });
  return text;
}

test("words that a view begins a message with give way to the next, unless the member has gone on with them", () => {
  beginDraft(DRAFT, "About ZQ-1: ");
  beginDraft(DRAFT, "About ZQ-2: ");
  expect(written()).toBe("About ZQ-2: ");
  changeKeptText(DRAFT, "About ZQ-2: is it vacant?");
  beginDraft(DRAFT, "About ZQ-3: ");
  expect(written()).toBe("About ZQ-3: \n\nAbout ZQ-2: is it vacant?");
});
