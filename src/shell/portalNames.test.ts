import { expect, test } from "vitest";
import { inferPortalFromLocation } from "./portalNames";

test.each([
  ["  Broker ", "https://client.example/", "broker"],
  ["staff", "https://capital.example/", "capital"],
  ["constructor", "https://site.example/", "client"],
  ["", "http://localhost:5173/", "desk"],
  ["", "https://gate-desk.example/", "desk"],
  ["", "https://gate.example/Broker/inbox", "broker"],
  ["", "https://GATE.example/", "gate"],
  ["", "https://site.example/", "client"],
])("a page named %j at %s belongs to the portal %s", (explicit, address, portal) => {
  expect(inferPortalFromLocation(explicit, new URL(address))).toBe(portal);
});

test("a module outside a page belongs to the client portal", () => {
  expect(inferPortalFromLocation()).toBe("client");
});
