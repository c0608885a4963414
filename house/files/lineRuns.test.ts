/*
 * Checks the text and order of the pieces into which lineRuns cuts a line, from left to right on
 * paper, and that a very long line keeps its length.
 */
import { expect, test } from "vitest";
import { lineRuns } from "./lineRuns";

test.each([
  ["Layla Haddad, 2026", ["Layla Haddad, 2026"]],
  ["كريم بن سمير", ["كريم بن سمير"]],
  ["Seller: ليلى حداد, Dubai", ["Seller: ", "ليلى حداد", ", Dubai"]],
  // An Arabic line ends at its left.
  ["برج (Heron Tower 12) في دبي", ["في دبي", " ", "(", "Heron Tower 12", ")", " ", "برج"]],
  ["شقة في Heron Tower (Dubai) الآن", ["الآن", " ", "Heron Tower (Dubai)", " ", "شقة في"]],
  ["Seller: ليلى (المالك)", ["Seller: ", "(", "المالك", ")", " ", "ليلى"]],
  ["Villa، شقة", ["Villa", " ،", "شقة"]],
  ["السعر 2,750.50 درهم", ["درهم", " ", "2,750.50", " ", "السعر"]],
  // The Arabic font turns its digits, too.
  ["الوحدة ٢٧٥٠", ["٠٥٧٢", " ", "الوحدة"]],
  ["Unit ٢٧٥٠", ["Unit ", "٠٥٧٢"]],
])("%s stands on paper as it is read", (line, runs) => {
  expect(lineRuns(line).map(({ text }) => text)).toEqual(runs);
});

// Each direction is the opposite of what the first letter would tell, so the dots follow a letter
// that starts a stretch of the other script. That is where a pattern that looks back from the end
// would be slow.
test.each([
  ["ش", false],
  ["a", true],
])("a line of dots behind %j is laid out at once", { timeout: 5_000 }, (letter, fromRight) => {
  const runs = lineRuns(letter.padEnd(50_000, "."), fromRight);
  expect(runs.map(({ text }) => text).join("")).toHaveLength(50_000);
});
