/*
 * Gives `readablePage` one page that mixes words, style and a link with things that run, send or
 * redirect. The result is parsed again, so most checks look at elements and not at spelling.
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
  // Comparing whole tags shows that `rel` and `target` are gone, and that the script link keeps
  // its word but loses its `href`.
  expect(Array.from(body.querySelectorAll("a"), (link) => link.outerHTML)).toEqual([
    '<a href="https://example.com/">Offer</a>',
    "<a>Prize</a>",
  ]);
  expect(body.querySelector("script, form, iframe, [onerror]")).toBeNull();
  expect(head.querySelector("[http-equiv]")).toBeNull();
  expect(head.querySelector("base")?.target).toBe("_blank");
});
