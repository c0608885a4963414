/*
 * Pins down the spacing around dictated words and the caret's place after them.
 */
import { expect, test } from "vitest";
import { composeDictationSlices, joinTranscriptSegments } from "./transcriptText";

test.each([
  ["ok", ", thanks", "ok, thanks"],
  ["ok ", "thanks ", "ok thanks"],
  ["ok ", " ", "ok "],
  ["  ", "thanks", "thanks"],
])("%j and %j make %j", (text, segment, joined) => expect(joinTranscriptSegments(text, segment)).toBe(joined));

// The bar marks the caret. In the first row "world" gets a space before it and none after, as "
// again" brings its own, so the caret stands at 11.
test.each([
  [["Hello", "world", "", " again"], "Hello world| again"],
  [["Hello", "big", "world", "again"], "Hello big world| again"],
  [["Hello\n", "", "world", ""], "Hello\nworld|"],
  [["Hello", "!", "", ", he said"], "Hello!|, he said"],
  [["Hello", "", "", " again"], "Hello| again"],
])("%j is written as %j", ([prefix = "", committed = "", interim = "", suffix = ""], written) => {
  const { text, caret } = composeDictationSlices({ prefix, committed, interim, suffix });
  expect(`${text.slice(0, caret)}|${text.slice(caret)}`).toBe(written);
});
