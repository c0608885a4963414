import { expect, test } from "vitest";
import { parseShortcutLinks, readShortcutFileLinks } from "./shortcutLinks";

const DEFINITION = '<!DOCTYPE plist PUBLIC "x" "http://formats.example/DTDs/PropertyList-1.0.dtd">';

test.each<[what: string, text: string, fileName: string, links: string[]]>([
  [
    "the named link of a property list",
    `${DEFINITION}<plist><string>https://icon.example</string><key>URL</key> <string>https://a.example/?x=1&amp;y=2</string>`,
    "",
    ["https://a.example/?x=1&y=2"],
  ],
  [
    "its only link without a name",
    "<plist><string>none</string><string>https://a.example.</string>",
    "",
    ["https://a.example"],
  ],
  [
    "an entity written out",
    "<key>URL</key><string>https://a.example/?q=&amp;lt;b</string>",
    "a.webloc",
    ["https://a.example/?q=&lt;b"],
  ],
  [
    "an Internet shortcut",
    "[InternetShortcut]\r\nIconFile=https://icon.example\r\nurl = https://a.example/x\r\n",
    "",
    ["https://a.example/x"],
  ],
  ["a link that is none", "URL=https://a example", "x.url", []],
  [
    "any text",
    `${DEFINITION} https://a.example/1, https://a.example/1 https://b.example https://c.example https://d.example`,
    "",
    ["https://a.example/1", "https://b.example", "https://c.example"],
  ],
])("%s", (_what, text, fileName, links) => {
  expect(parseShortcutLinks(text, fileName)).toEqual(links);
});

test("a binary shortcut gives its link, any other file none", async () => {
  const binary = new File(["bplist00\xD1\x01\x02SURL_\x10\x14", "https://a.example/12", "\x08\x0B"], "a.webloc");
  expect(await readShortcutFileLinks(binary)).toEqual(["https://a.example/12"]);
  expect(await readShortcutFileLinks(new File(["https://a.example"], "a.txt"))).toEqual([]);
});

// The time limit of a test is far above what this takes, and far below what looking for the end at every sign would.
test.each(['"', "."])("a shortcut full of %j is read at once", { timeout: 5_000 }, (sign) => {
  expect(parseShortcutLinks(`URL=https://a.example/${sign.repeat(200_000)}x`, "a.url")).toBeDefined();
});
