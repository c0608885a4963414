/*
 * Checks the plain functions behind the panel, without drawing anything: how a loose reply is
 * read, how the search narrows the list and what note a pass carries.
 */
import { expect, test } from "vitest";
import {
  INVITATION_COMPARE_ROWS,
  invitationSpecLine,
  invitationTitle,
  passNote,
  readInvitation,
} from "./invitationRecords";
import { type InvitationSearch, narrowInvitations } from "./narrowInvitations";

test("what the desk hasn't released yet reads as nothing, whichever name the rest comes under", () => {
  // A null figure in the presentation gives way to the record's own, so baths is 1, while beds of
  // 0 is a real value and must not be taken for missing.
  const bare = readInvitation({ id: 7, presentation: { baths: null, beds: 0, size_sqft: 460 }, baths: 1, media: [3] });
  expect([bare.id, invitationTitle(bare), invitationSpecLine(bare.presentation)]).toEqual([
    "7",
    "Private opportunity",
    "0 BR · 1 BA · ~460 sqft",
  ]);
  const compared = (presentation: object) =>
    INVITATION_COMPARE_ROWS.map(({ value }) => value(readInvitation({ presentation })));
  expect(compared({})).toEqual(["", "", "", "", "", ""]);
  // A yield given as a number gains its percent sign; a location with the project alone has no
  // stray separator.
  expect(
    compared({ price: 1500, yield_pct: 6.5, risks: ["Noise", "Heat"], handover: "Q3 2027", project: "Frond" }),
  ).toEqual(["AED 1,500", "", "Frond", "6.5%", "Q3 2027", "Noise; Heat"]);
  // slice(3) leaves yield, completion and risks. A yield given as text is shown unchanged, and a
  // single risk need not be a list.
  expect(compared({ yield: "5 to 6%", key_risks: "Noise" }).slice(3)).toEqual(["5 to 6%", "", "Noise"]);
});

const invitations = [
  { id: "INV-1", status: "sent", presentation: { beds: 0, community: "Marina" } },
  { id: "INV-2", status: "stale", saved: true, presentation: { beds: 6, project: "Frond House" } },
  { id: "INV-3", status: "passed", presentation: {} },
].map(readInvitation);

// The digits are the ends of the ids expected. Note that "5" finds the home with 6 beds, and that
// text ignores case and outer spaces and also matches the id.
test.each<[Partial<InvitationSearch>, string]>([
  [{}, "123"],
  [{ tab: "new" }, "1"],
  [{ tab: "open" }, "2"],
  [{ tab: "concluded" }, "3"],
  [{ savedOnly: true }, "2"],
  [{ beds: "0" }, "1"],
  [{ beds: "5" }, "2"],
  [{ text: " FROND " }, "2"],
  [{ text: "inv-3" }, "3"],
  [{ tab: "new", text: "frond" }, ""],
])("%j finds %s", (search, found) => {
  const all = { tab: "all", savedOnly: false, beds: "", text: "" };
  // Drops "INV-", so INV-2 becomes "2".
  const ids = narrowInvitations(invitations, { ...all, ...search }).map(({ id }) => id.slice(4));
  expect(ids.join("")).toBe(found);
});

test.each([
  ["price", " Too dear ", "Reason: Price — Too dear"],
  ["price", " ", "Reason: Price"],
  ["", "Not now", "Not now"],
  ["", "", ""],
])("a pass for %j with %j tells the desk %j", (reason, word, note) => {
  expect(passNote(reason, word)).toBe(note);
});
