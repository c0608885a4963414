/*
 * Pins the exact sentences wrongSettings returns, first for one bad value at a time, then for an
 * unknown name, then for settings that must pass. Whole arrays are compared, so a surplus
 * complaint fails a test just as a missing one does.
 */
import { expect, test } from "vitest";
import { wrongSettings } from "./wrongSettings";

const address = 'an address with its scheme, such as "https://house.example"';

// "Harbour.example" fails on its capital alone, and "a.example;b.example" because lists split only
// at commas and whitespace, which leaves the semicolon inside one host.
test.each([
  ["ZQ_PORTAL_DOMAIN", "https://harbour.example", 'a host alone, such as "house.example"'],
  ["ZQ_PORTAL_DOMAIN", "Harbour.example", 'a host alone, such as "house.example"'],
  ["ZQ_GMAIL_HOST", "mail.example/inbox", 'a host alone, such as "house.example"'],
  ["ZQ_HOSTED_APP_DOMAINS", "apps.example, https://x.example", 'hosts alone, such as "house.example,homes.example"'],
  ["ZQ_PROPERTY_PORTAL_DOMAINS", "a.example;b.example", 'hosts alone, such as "house.example,homes.example"'],
  ["ZQ_API_BASE_URL", "api.harbour.example/v1", `${address}, or a path, such as "/api"`],
  ["ZQ_API_BASE_URL", "//api.harbour.example", `${address}, or a path, such as "/api"`],
  ["ZQ_GATE_URL", "/gate", address],
  [
    "ZQ_STUN_SERVER",
    "stun.harbour.example:3478",
    'an address with its "stun:", such as "stun:stun.house.example:3478"',
  ],
  ["ZQ_REALTIME_PROJECT_CONFIG", "{projectId: 'harbour'}", "a record in JSON"],
])("%s can't be %s", (name, value, what) => {
  // The desk email matches no kind of ending, so it must add no second sentence.
  expect(wrongSettings({ [name]: value, ZQ_DESK_EMAIL: "desk@harbour.example" })).toEqual([`${name} must be ${what}.`]);
});

test("a misspelt setting is named, and right ones pass", () => {
  expect(wrongSettings({ ZQ_PORTAL_DOMIAN: "harbour.example" })).toEqual([
    "ZQ_PORTAL_DOMIAN is no setting of this build; the README lists them.",
  ]);
  // Values are trimmed before checking, hence the padded domain; an empty one passes whatever its
  // name's ending asks for.
  const right = {
    ZQ_PORTAL_DOMAIN: " harbour.example ",
    ZQ_API_BASE_URL: "/v1",
    ZQ_CLIENT_URL: "http://localhost:5190",
    ZQ_IOS_APP_STORE_URL: "itms-apps://apps.example/zorv",
    ZQ_ANDROID_APK_URL: "/files/zorv.apk",
    ZQ_PROPERTY_PORTAL_DOMAINS: "homes.example, keys.example",
    ZQ_REALTIME_PROJECT_CONFIG: '{"projectId":"harbour"}',
    ZQ_STUN_SERVER: "stun:stun.harbour.example:3478",
    ZQ_MAPS_SCRIPT_URL: "",
  };
  expect([wrongSettings(right), wrongSettings({})]).toEqual([[], []]);
});
