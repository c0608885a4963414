/*
 * Checks how a view's opening words enter the concierge draft: they replace earlier opening words
 * left untouched, but go before a text that the member has continued, with a blank line between.
 */
import { expect, test } from "vitest";
import { changeKeptText } from "../../../session/useKeptText";
import { beginDraft } from "./conciergeDraft";
import { CONCIERGE_DRAFT } from "./draftFiles";

/**
 * Returns the text to the store as it came, so reading changes nothing.
 */
function written(): string {
  let text = "";
  changeKeptText(CONCIERGE_DRAFT, (now) => {
    text = now;
    return now;
  });
  return text;
}

test("words that a view begins a message with give way to the next, unless the member has gone on with them", () => {
  beginDraft("About ZQ-1: ");
  beginDraft("About ZQ-2: ");
  expect(written()).toBe("About ZQ-2: ");
  changeKeptText(CONCIERGE_DRAFT, "About ZQ-2: is it vacant?");
  beginDraft("About ZQ-3: ");
  expect(written()).toBe("About ZQ-3: \n\nAbout ZQ-2: is it vacant?");
});
