import { expect, test, vi } from "vitest";
import { deployment } from "../../shell/deploymentSettings";
import { isAllowedPortalOrigin, resolvePortalBaseUrl } from "./portalOrigins";

const { portalDomain: domain, hostedAppPrefix: prefix } = deployment;
const [first, second] = deployment.hostedAppDomains;

test.each([
  [`https://desk.${domain}/some/page`, true],
  [`https://AUTH.${domain}`, true],
  [`https://${prefix}-client.${first}`, true],
  [`https://${prefix}-desk--review-7.${second}`, true],
  ["http://localhost:5190", true],
  ["http://127.0.0.1", true],
  ["https://localhost:5190", false],
  [`http://desk.${domain}`, false],
  [`https://${domain}`, false],
  [`https://www.${domain}`, false],
  [`https://desk.${domain}.stranger.example`, false],
  [`https://desk.${domain}@stranger.example`, false],
  [`https://stranger-desk.${first}`, false],
  [`https://${prefix}-deskx.${first}`, false],
  [`https://${prefix}-desk.stranger.${first}`, false],
  [`javascript:"https://desk.${domain}"`, false],
  ["", false],
])("%s may receive a session: %s", (address, allowed) => {
  expect(isAllowedPortalOrigin(address)).toBe(allowed);
});

test.each([
  [" Desk ", `https://client.${domain}`, `https://desk.${domain}`],
  ["client", "http://localhost:5173", "http://localhost:5190"],
  ["capital", "https://127.0.0.1", "https://127.0.0.1:5192"],
  ["desk", `https://${prefix}-client--review-7.${second}`, `https://${prefix}-desk.${first}`],
  ["desk", `https://www.${domain}`, `https://${prefix}-desk.${first}`],
  ["broker", "https://elsewhere.example", `https://${prefix}-broker.${first}`],
  ["staff", `https://client.${domain}`, ""],
  ["constructor", `https://client.${domain}`, ""],
])("the portal %j seen from %s is %j", (portal, page, address) => {
  expect(resolvePortalBaseUrl(portal, { location: new URL(page) })).toBe(address);
});

test("an override counts only where a session may go", () => {
  const page = { location: new URL("http://localhost:5190") };
  expect(resolvePortalBaseUrl("desk", page, { desk: `https://gate.${domain}/x` })).toBe(`https://gate.${domain}`);
  expect(resolvePortalBaseUrl("desk", page, { desk: "https://stranger.example" })).toBe("http://localhost:5173");
});

test.each([
  ["client", "https://desk.house.example", "https://members.example"],
  ["desk", "https://members.example", "https://desk.house.example"],
])("a portal of its own place: %s, seen from %s, is %s", async (portal, page, address) => {
  vi.resetModules();
  vi.stubEnv("ZQ_PORTAL_DOMAIN", "house.example");
  vi.stubEnv("ZQ_CLIENT_URL", "https://members.example/terminal");
  const origins = await import("./portalOrigins");
  vi.unstubAllEnvs();
  expect(origins.resolvePortalBaseUrl(portal, { location: new URL(page) })).toBe(address);
  expect(origins.isAllowedPortalOrigin(address)).toBe(true);
});
