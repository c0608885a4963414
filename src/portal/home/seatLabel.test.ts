/*
 * Pins which of label, surface and role wins in seatLabel, first at the Private Office and then at
 * the real-estate house.
 */
import { expect, test } from "vitest";
import { seatLabel } from "./seatLabel";

// "constructor" guards the lookup: in a plain object it would find an inherited member instead of
// nothing.
test.each([
  ["", "investor", "corporate", "CAPITAL · PRIVATE OFFICE"],
  ["PARTNER DESK", "agent", "corporate", "THE QENT · PRIVATE OFFICE"],
  ["PARTNER DESK", "broker", "corporate", "PARTNER · PRIVATE OFFICE"],
  [" Family Desk ", "client", "corporate", "FAMILY DESK"],
  ["Family Desk", "investor", "client-corporate-concierge", "PRIVATE CLIENT · PRIVATE OFFICE"],
  ["client_corporate", "", "", "PRIVATE CLIENT · PRIVATE OFFICE"],
  ["family_desk", "developer", "", "DEVELOPER · PRIVATE OFFICE"],
  ["constructor", "", "", "CONSTRUCTOR"],
])("at the Private Office %j of a %j on %j is %j", (label, role, surface, shown) => {
  expect(seatLabel(label, role, surface, true)).toBe(shown);
});

// A label of blanks counts as none, and "mlro" shows the fallback for unlisted roles.
test.each([
  ["capital_desk", "client", "CAPITAL · DESK"],
  ["", "agent", "AGENT DESK"],
  ["  ", "client", "PRIVATE CLIENT"],
  ["", "mlro", "THE QENT DESK"],
])("at the real-estate house %j of a %j is %j", (label, role, shown) => {
  expect(seatLabel(label, role, "", false)).toBe(shown);
});
