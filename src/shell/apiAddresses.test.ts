import { afterEach, expect, test, vi } from "vitest";
import { absoluteApiBase, resolveGateOrigin } from "./apiAddresses";
import { deployment } from "./deploymentSettings";

afterEach(() => vi.unstubAllGlobals());

test.each([
  [" HTTPS://api.example/v1// ", "https://client.example", "HTTPS://api.example/v1"],
  ["api", "https://client.example", "https://client.example/api"],
  ["/api/", "https://client.example", "https://client.example/api"],
  ["", "https://client.example", "https://client.example"],
  ["/api", "null", deployment.publicSite],
])("the API base %j on a page of %s is %s", (base, origin, expected) => {
  vi.stubGlobal("location", { origin });
  expect(absoluteApiBase(base)).toBe(expected);
});

test.each([
  ["https://gate.example:8443/enter?seat=client", "https://gate.example:8443"],
  ["/gate", "https://client.example"],
  ["https://", "https://"],
])("messages to the gate at %j go to %s", (gateUrl, origin) => {
  vi.stubGlobal("location", { href: "https://client.example/home" });
  expect(resolveGateOrigin(gateUrl)).toBe(origin);
});
