/*
 * Checks what readablePage makes of hostile letters, in a real browser. The first three tests
 * parse the returned text with DOMParser, which runs and lays out nothing, and look at the
 * elements that remain. The last two load it into a frame through srcdoc, because computed styles,
 * the place of letters and the loading of pictures need a page that is laid out. Those two wait
 * for the frame's load event, take their measurements and remove the frame before they compare.
 */
import { expect, test } from "vitest";
import { readablePage } from "./foreignHtml";

test("a foreign page keeps its words, looks and links, and nothing that runs, sends or redirects", () => {
  const page =
    readablePage(`<html><head><style>p { color: teal }</style><meta http-equiv="refresh" content="0;url=/"></head>
    <body><p style="margin: 0">Dear Layla</p><a href="https://example.com/" rel="opener" target="_top">Offer</a>
    <a href="javascript:alert(1)">Prize</a><img src="x" onerror="alert(1)"><script>alert(1)</script>
    <form action="/"><input name="password"></form><iframe src="/"></iframe></body></html>`);
  const { body, head } = new DOMParser().parseFromString(page, "text/html");
  expect(page).toContain("color: teal");
  expect(body.querySelector("p")?.getAttribute("style")).toBe("margin: 0");
  // The first link has lost "rel" and "target", so the base element checked below decides where it
  // opens. The second loses its address but keeps its words.
  expect(Array.from(body.querySelectorAll("a"), (link) => link.outerHTML)).toEqual([
    '<a href="https://example.com/">Offer</a>',
    "<a>Prize</a>",
  ]);
  expect(body.querySelector("script, form, iframe, [onerror]")).toBeNull();
  expect(head.querySelector("[http-equiv=refresh]")).toBeNull();
  expect(head.querySelector("base")?.target).toBe("_blank");
});

test("a letter's link whose words name another host says where it leads", () => {
  const page = readablePage(
    `<a href="https://evil.example/login">https://<b>gate.house</b>.example</a> <a href="//evil.example">house.example</a>
    <a href="https://www.house.example/">house.example</a> <a href="#plan">plan.pdf</a>
    <a href="https://evil.example"><img src="https://evil.example/logo.png" alt="house.example"></a>
    <svg><a href="https://evil.example" xlink:href="https://evil.example"><text>house.example</text></a></svg>`,
  );
  const letter = new DOMParser().parseFromString(page, "text/html");
  expect(letter.querySelector("svg a")?.attributes).toHaveLength(0);
  expect(Array.from(letter.links, ({ textContent }) => textContent)).toEqual([
    "https://gate.house.example (evil.example)",
    "house.example (evil.example)",
    "house.example",
    "plan.pdf",
    " (evil.example)",
  ]);
});

test("of thousands of accents that a letter writes as codes thirty stay", () => {
  // Both codes mean U+0301, once in decimal and once in hexadecimal. The limit holds for all 2000
  // together: neither the change of spelling nor the comments in between start a new count.
  const page = readablePage(`<p>a${"&#769;".repeat(1000)}${"&#x301;<!-- -->".repeat(1000)}b</p>`);
  const words = new DOMParser().parseFromString(page, "text/html").querySelector("p")?.textContent;
  expect(words).toBe(`a${"\u0301".repeat(30)}b`);
});

test("neither a letter's words nor its styles turn or hide where a link leads", async () => {
  const frame = document.createElement("iframe");
  // U+202E turns what follows it, so that "elpmaxe.esuoh" is seen as "house.example".
  frame.srcdoc = readablePage(
    `<style>bdi { display: none; direction: rtl; unicode-bidi: bidi-override }</style>
    \u202e<a href="https://evil.example" style="font-size: 0; color: transparent">elpmaxe.esuoh</a>`,
  );
  document.body.append(frame);
  await new Promise((loaded) => frame.addEventListener("load", loaded));
  // The brackets are bare text, so the link's last element is the one that holds the host.
  const shown = frame.contentDocument?.querySelector("a")?.lastElementChild;
  const { fontSize = "", color = "" } = shown ? getComputedStyle(shown) : {};
  const host = shown?.firstChild;
  // Measures the first two letters of the host, "e" and "v". Were the line turned, the "v" would
  // stand to the left of the "e".
  const lefts = [0, 1].map((at) => {
    const letter = frame.contentDocument?.createRange();
    if (host) letter?.setStart(host, at);
    if (host) letter?.setEnd(host, at + 1);
    return letter?.getBoundingClientRect().left ?? 0;
  });
  frame.remove();
  expect(host?.textContent).toBe("evil.example");
  expect(lefts[1]).toBeGreaterThan(lefts[0] ?? 0);
  expect([fontSize, color]).toEqual(["14px", "rgb(0, 0, 0)"]);
});

test("a foreign page shows its own pictures and asks nobody for others, who would learn when it is read", async () => {
  const own = "data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=";
  const frame = document.createElement("iframe");
  frame.srcdoc = readablePage(
    `<img src="${own}"><img src="${location.origin}/web/public/brand/icons/favicon-zq-16.png">`,
  );
  document.body.append(frame);
  await new Promise((loaded) => frame.addEventListener("load", loaded));
  // The load event waits for the pictures, so a width of 0 means here that one was not loaded. The
  // page's policy admits only data addresses, and refuses even this page's own origin.
  const pictures = Array.from(frame.contentDocument?.images ?? [], ({ naturalWidth }) => naturalWidth > 0);
  frame.remove();
  expect(pictures).toEqual([true, false]);
});
