import { expect, test } from "vitest";
import { readDeploymentSettings } from "../deploymentSettings";
import { clampInset, isTrustedZorvOrigin } from "./parentSafeArea";

test.each([
  [44.4, 44],
  ["44", 44],
  [161, 160],
  [-3, 0],
  ["44px", 0],
  [undefined, 0],
  [null, 0],
  [Number.POSITIVE_INFINITY, 0],
])("an inset given as %j is %j pixels", (given, pixels) => {
  expect(clampInset(given)).toBe(pixels);
});

const settings = readDeploymentSettings({
  ZQ_PORTAL_DOMAIN: "house.example",
  ZQ_HOSTED_APP_PREFIX: "qent",
  ZQ_HOSTED_APP_DOMAINS: "apps.test,sites.test",
  ZQ_HOSTED_PUBLIC_SITE: "the-house",
});

test.each([
  ["https://house.example", true],
  ["https://gate.house.example", true],
  ["https://house.example.evil.test", false],
  ["https://evilhouse.example", false],
  ["http://gate.house.example", false],
  ["https://qent-gate.apps.test", true],
  ["https://qent-client--pr-12.sites.test", true],
  ["https://the-house--pr-12.apps.test", true],
  ["https://qent-evil.apps.test", false],
  ["https://qent-gate--PR_1.apps.test", false],
  ["https://evil.qent-gate.apps.test", false],
  ["https://--pr.apps.test", false],
  ["https://apps.test", false],
  ["http://localhost:5195", false],
  ["ftp://house.example", false],
  ["null", false],
  [undefined, false],
])("messages from %s: trusted %s", (origin, trusted) => {
  expect(isTrustedZorvOrigin(origin, settings)).toBe(trusted);
});

test.each([
  ["http://localhost:5195", true],
  ["http://127.0.0.1", true],
  ["http://[::1]:5195", true],
  ["https://localhost", false],
  ["http://localhost.evil.test", false],
])("on a developer's machine, messages from %s: trusted %s", (origin, trusted) => {
  expect(isTrustedZorvOrigin(origin, readDeploymentSettings({}))).toBe(trusted);
});

test("without a hosted public site a nameless one isn't trusted", () => {
  expect(isTrustedZorvOrigin("https://--pr.apps.example", readDeploymentSettings({}))).toBe(false);
});
