import { describe, expect, test } from "vitest";
import { disguisedHost, isPrivateOrLocalHost, safeExternalUrl } from "./externalAddress";

test.each([
  ["  HTTPS://News.Example/A?b=c#d ", "https://news.example/A?b=c#d"],
  ["http://news.example", "http://news.example/"],
  ["https://203.113.0.1/", "https://203.113.0.1/"],
  ["https://[2001:db8::1]/", "https://[2001:db8::1]/"],
])("%s may be opened", (address, expected) => {
  expect(safeExternalUrl(address)).toBe(expected);
});

test.each([
  undefined,
  { href: "https://news.example/" },
  "",
  "news.example",
  "/page",
  "javascript:alert(1)",
  "JavaScript:alert(1)",
  "data:text/html,hello",
  "blob:https://news.example/1",
  "about:blank",
  "file:///etc/hosts",
  "ftp://news.example/",
  "mailto:desk@news.example",
  "https://member@news.example/",
  "https://member:word@news.example/",
  "https://news.example/a\tb",
  "https://news.exa\nmple/",
  "https://news.example/\u0085",
  "http://2130706433/",
  "http://0x7f.1/",
  "https://LOCALHOST/",
  "https://printer.local./",
  "https://mail.corp/",
  "https://[::ffff:192.168.1.1]/",
])("%j is refused", (value) => {
  expect(safeExternalUrl(value)).toBeNull();
});

test.each([
  ["https://gate.house.example/", "https://evil.example/login", "evil.example"],
  ["Sign in at gate.house.example.", "https://evil.example/", "evil.example"],
  ["gate\u200b.house。example", "https://evil.example/", "evil.example"],
  ["gate\u0660house\u06f0example", "https://evil.example/", "evil.example"],
  ["gate\ua4f8house\u{10a50}example", "https://evil.example/", "evil.example"],
  ["https://evil.example@gate.house.example", "https://evil.example/", "evil.example"],
  ["Our report.pdf", "https://files.example/7", "files.example"],
  ["www.Shop.example", "https://shop.example/sale", ""],
  ["shop.example", "https://www.shop.example/sale", ""],
  ["https://shop.example/files/report.pdf?by=post.example", "https://shop.example/files/report.pdf", ""],
  ["https://shop.example:8443/(a)/@b,it's;c!/plan.pdf", "https://shop.example:8443/", ""],
  ["bücher.example", "https://xn--bcher-kva.example/", ""],
  ["AED 1.5 million, e.g. no.7", "https://news.example/", ""],
  ["الطابق ١٠ من ٢٠", "https://news.example/", ""],
  ["desk@house.example", "mailto:desk@house.example", ""],
])("the words %j on a link to %s are followed by %j", (words, address, host) => {
  expect(disguisedHost(words, address)).toBe(host);
});

test("an unencrypted address is refused on request", () => {
  expect(safeExternalUrl("http://news.example/", { allowHttp: false })).toBeNull();
  expect(safeExternalUrl("https://news.example/", { allowHttp: false })).toBe("https://news.example/");
});

describe("hosts", () => {
  test.each([
    ..." 0.1.2.3 10.1.2.3 100.64.0.1 100.127.255.255 127.9.9.9 169.254.1.1 172.16.0.1 172.31.0.1".split(" "),
    ..."192.0.2.9 192.168.0.1 198.51.100.1 203.0.113.200 255.255.255.255".split(" "),
    ..."::1 [::] [fe80::1] [febf:1::1] [fc00::1] [fd12::1] [ff02::1] [::c0a8:101] [::ffff:10.0.0.1]".split(" "),
  ])("%j is private or local", (host) => {
    expect(isPrivateOrLocalHost(host)).toBe(true);
  });

  test.each([
    ..."100.63.255.255 100.128.0.1 172.15.0.1 172.32.0.1 192.0.3.1 198.18.0.1 224.0.0.1 255.255.255.254".split(" "),
    ..."10.1.2 10.1.2.3.example 10.1.2.256 home.example localhost.example [2001:db8::1] [::ffff:8.8.8.8] [fec0::1]".split(
      " ",
    ),
  ])("%s is public", (host) => {
    expect(isPrivateOrLocalHost(host)).toBe(false);
  });
});
