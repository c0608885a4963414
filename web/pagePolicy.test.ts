import { expect, test } from "vitest";
import { readDeploymentSettings } from "../src/shell/deploymentSettings";
import type { SiteName } from "./pageBuild";
import { policyOf } from "./pagePolicy";

const sourcesOf = (page: SiteName, settings: object) =>
  policyOf(page, readDeploymentSettings({ ...settings }))
    .split("; ")
    .flatMap((directive) => {
      const [name, ...sources] = directive.split(" ");
      return sources.map((source) => `${name} ${source}`);
    });

const backEnd = { ZQ_API_BASE_URL: "http://house.test:7000/v1/" };

test.each<[SiteName, object, string[]]>([
  ["client", { ZQ_API_BASE_URL: "/v1" }, []],
  [
    "client",
    backEnd,
    [
      "script-src http://house.test:7000",
      "img-src http://house.test:7000",
      "media-src http://house.test:7000",
      "connect-src http://house.test:7000",
      "connect-src ws://house.test:7000",
    ],
  ],
  ["gate", backEnd, ["connect-src http://house.test:7000", "connect-src ws://house.test:7000"]],
  [
    "client",
    { ZQ_MAPS_SCRIPT_URL: "https://maps.test/script.js" },
    [
      "script-src https:",
      "script-src 'unsafe-eval'",
      "style-src https:",
      "font-src https:",
      "font-src data:",
      "connect-src data:",
      "connect-src blob:",
      "worker-src blob:",
    ],
  ],
  ["gate", { ZQ_MAPS_SCRIPT_URL: "https://maps.test/script.js" }, []],
  [
    "gate",
    { ZQ_CLIENT_URL: "http://client.test/app", ZQ_PUBLIC_SITE_URL: "https://public.test/en" },
    ["frame-src http://client.test", "connect-src https://public.test"],
  ],
])("the %s page allows for %o no more than it needs", (page, settings, added) => {
  const usual = sourcesOf(page, {});
  expect(sourcesOf(page, settings).filter((source) => !usual.includes(source))).toEqual(added);
});
