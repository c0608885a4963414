import { expect, test } from "vitest";
import { gateAddressFor } from "./leaveToGate";
import { wrongSeatMessage } from "./signInReply";

test.each([
  ["", false, "seat=client"],
  ["?panel=messages&seat=broker", false, "panel=messages&seat=broker"],
  ["?declined=1&install=1", false, "install=1&seat=client"],
  ["?declined=1", true, "seat=client&declined=1"],
])("leaves %s for the gate", (query, declined, expected) => {
  expect(new URL(gateAddressFor(query, declined)).search).toBe(`?${expected}`);
});

test.each([
  ["developer", "Partner & Agent Desk"],
  ["investor", "Capital LP Desk"],
  ["gardener", "another Zorv Qent terminal"],
  ["constructor", "another Zorv Qent terminal"],
])("tells a %s where their code belongs", (role, terminal) => {
  expect(wrongSeatMessage(role, "Client Terminal")).toMatch(
    new RegExp(`^This code belongs to ${terminal}\\. Enter a Client Terminal code or install ${terminal} at \\S+\\.$`),
  );
});
