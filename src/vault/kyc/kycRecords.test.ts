/*
 * Checks when a rejected paper still counts as a gap: a pending or verified paper of the same kind
 * takes its place, an expired one or one of another kind doesn't.
 */
import { expect, test } from "vitest";
import { listKycGaps, readKycFile } from "./kycRecords";

const refused = { doc_kind: "passport", status: "rejected", review_note: "Blurred" };

test.each([
  ["alone", [], true],
  ["beside one that is being read", [{ doc_kind: "passport", status: "pending" }], false],
  ["beside a verified one", [{ doc_kind: "passport", status: "verified" }], false],
  ["beside one that has expired", [{ doc_kind: "passport", status: "verified", is_expired: true }], true],
  ["beside another kind", [{ doc_kind: "visa", status: "verified" }], true],
])("a refused paper %s: is the buyer still asked for it?", (_beside, others, isAsked) => {
  // When asked for, the passport is also listed as missing, yet one line is expected: the
  // rejection, which carries the reason, replaces "not yet uploaded".
  const readiness = { ready: false, missing_mandatory: isAsked ? ["passport"] : [] };
  expect(listKycGaps(readKycFile({ items: [refused, ...others], readiness }))).toEqual(
    isAsked ? ["Passport — rejected: Blurred"] : [],
  );
});
