/*
 * Checks that `letterIn` strips a subject line, a code fence and a trailing block of questions
 * from a drafted mail, and leaves a plain letter alone.
 */
import { expect, test } from "vitest";
import { letterIn } from "./copilotDrafts";

const LETTER = "Dear Omar,\n\nSubject to contract, we accept.\n\n— Nadia";

test.each([
  `Subject: Re: Frond House\n\n---\n\n${LETTER}`,
  `\`\`\`text\n**Subject:** Re: Frond House\n${LETTER}\n\`\`\``,
  `${LETTER}\n\n§NEXT§{"questions":["What next?"]}`,
  LETTER,
])("a drafted mail is the letter alone: %j", (reply) => {
  expect(letterIn(reply)).toBe(LETTER);
});

// Only "subject" followed directly by a colon is a heading.
test("a letter may begin with a word like it", () => {
  for (const letter of ["Subject to contract: we accept.", "Re: Frond House\nDear Omar,"])
    expect(letterIn(letter)).toBe(letter);
});
